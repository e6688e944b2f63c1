#pragma once

#include "Runtime/Enumeration.h"
#include "Runtime/Exceptions.h"

#include <concepts>
#include <functional>

namespace Orvane {

// "Yes", "On", "+" and the like, and nothing at all: an option that just stands there is switched on.
bool StringToBoolean(TextView text);
bool IsBoolean(TextView text);

// How the text of a command line becomes a value. These raise when it can't.
void SetOptionValue(bool& value, const Text& text);
void SetOptionValue(int& value, const Text& text);
void SetOptionValue(int64_t& value, const Text& text);
void SetOptionValue(double& value, const Text& text);
void SetOptionValue(Text& value, const Text& text);

template <class E> requires std::is_enum_v<E>
void SetOptionValue(E& value, const Text& text) {
  const auto found = EnumInfo::Of<E>().Find(text);
  if (!found) throw EConvertError(Concat({u"'", text, u"' is not a valid ", EnumInfo::Of<E>().Name()}));
  value = E(*found);
}

template <class T>
void SetOptionValue(std::optional<T>& value, const Text& text) {
  SetOptionValue(value.emplace(), text);
}

template <class T>
void SetOptionValue(std::vector<T>& values, const Text& text) {  // each use of the option adds a value
  T value{};
  SetOptionValue(value, text);
  values.push_back(std::move(value));
}

// Where an option puts what was given for it: a variable, which has to live as long as command lines are read, or
// a function that does something with the text.
class TOptionTarget {
public:
  template <class T> requires (!std::invocable<T, const Text&>)
  TOptionTarget(T& variable)
      : FSet([&variable](const Text& text) { SetOptionValue(variable, text); }),
        FNeedsValue(!std::same_as<T, bool>) {}
  template <std::invocable<const Text&> Work>
  TOptionTarget(Work work) : FSet(std::move(work)), FNeedsValue(true) {}

  void Set(const Text& text) const { FSet(text); }
  bool NeedsValue() const { return FNeedsValue; }

private:
  std::function<void(const Text&)> FSet;
  bool FNeedsValue;
};

}  // namespace Orvane
