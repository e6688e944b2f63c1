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

protected:
  TextView GetDefaultMember() const override { return u"Strings"; }

private:
  // The texts on one line.
  Text GetDelimitedText() const;
  void SetDelimitedText(const Text& value);

  // Lines "name=value", with the separator that the script has chosen.
  size_t FindSeparator(int index) const { return FStrings->Get(index).find(FNameValueSeparator); }
  int IndexOfName(const Text& name) const;
  Text GetName(int index) const;
  Text GetValueFromIndex(int index) const;
  Text GetValue(const Text& name) const;
  void SetValue(const Text& name, const Text& value);  // an empty value removes the line

  const Ref<TStrings> FStrings;
  char16_t FDelimiter = u',', FQuoteChar = u'"', FNameValueSeparator = u'=';
};

}  // namespace Orvane
