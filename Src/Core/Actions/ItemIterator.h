#pragma once

#include "Core/Actions/BaseIterator.h"
#include "Core/Actions/Complaints.h"

namespace Orvane {

// The base of loops over paths or other texts that are all known before the first pass.
class TItemIterator : public TPMBaseIterator {
public:
  static void Describe(ClassBuilder<TItemIterator>& c) {
    c.Base<TPMBaseIterator>().Method(u"Reset", &TPMBaseIterator::Reset);
  }

protected:
  void SetItems(std::vector<Text> items) {
    FItems = std::move(items);
    SetIterationCount(int32_t(FItems.size()));
  }
  const Text& CurrentItem() const { return FItems.at(size_t(GetCurrentIteration() - 1)); }
  Variant GetCurrentValue() override { return CurrentItem(); }
  void AfterLastIteration() override { FItems.clear(); }

  // Runs a part of the loop's work. An error ends the loop, and is logged behind the complaint.
  template <class Work> static auto TryOrEndLoop(TextView complaint, Work work) {
    try {
      return work();
    } catch (const EIteratorException&) {
      throw;
    } catch (const EFailAction& failure) {
      throw EIteratorException(failure.Message());
    } catch (const Exception& error) {
      throw EIteratorException(Concat({complaint, ReasonOf(error)}));
    }
  }
  // For work with a path that the complaint doesn't name.
  template <class Work> static auto TryOrEndLoop(TextView complaint, const TExpanded& path, Work work) {
    return TryOrEndLoop(complaint, [&] { return TryOrRaise({}, path, work); });
  }

  std::vector<Text> FItems;
};

}  // namespace Orvane
