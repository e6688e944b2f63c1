#pragma once

#include "Runtime/DispatchWrapper.h"
#include "Runtime/Strings.h"

namespace Orvane {

template <class T> class ClassBuilder;

// A list of texts as scripts use it: list.Add("x"), list.Strings(0) or list(0), list.Values("name") = "value".
class TStringsWrapper : public TPMInterfacedDispatchWrapper {
public:
  static void Describe(ClassBuilder<TStringsWrapper>& c);
  explicit TStringsWrapper(Ref<TStrings> strings) : FStrings(std::move(strings)) {}

  int GetCount() const { return FStrings->GetCount(); }
  int GetIDOfName(TextView name) override;

private:
  const Ref<TStrings> FStrings;
  char16_t FDelimiter = u',';
};

}  // namespace Orvane
