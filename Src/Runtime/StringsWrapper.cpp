#include "Runtime/StringsWrapper.h"

#include "Runtime/ClassInfo.h"

namespace Orvane {

void TStringsWrapper::Describe(ClassBuilder<TStringsWrapper>& c) {
  using T = TStringsWrapper;
  c.Method(u"Add", +[](T& t, const Text& value) { return t.FStrings->Add(value); });
  c.Method(u"IndexOf", +[](T& t, const Text& value) { return t.FStrings->IndexOf(value); });
  c.Method(u"IndexOfName", +[](T& t, const Text& name) { return t.FStrings->IndexOfName(name); });
  c.Method(u"Clear", +[](T& t) { t.FStrings->Clear(); });
  c.Method(u"Delete", +[](T& t, int index) { t.FStrings->Delete(index); });
  c.Method(u"Insert", +[](T& t, int index, const Text& value) { t.FStrings->Insert(index, value); });

  c.Computed<Text>(
      u"Text", [](const T& t) { return t.FStrings->GetText(); },
      [](T& t, const Text& value) { t.FStrings->SetText(value); });
  c.Computed<Text>(
      u"CommaText", [](const T& t) { return t.FStrings->GetCommaText(); },
      [](T& t, const Text& value) { t.FStrings->SetCommaText(value); });
  c.Computed<Text>(
      u"DelimitedText", [](const T& t) { return t.FStrings->GetDelimitedText(t.FDelimiter, false); },
      [](T& t, const Text& value) { t.FStrings->SetDelimitedText(value, t.FDelimiter, false); });
  c.Computed<Text>(
      u"LineBreak", [](const T& t) { return t.FStrings->GetLineBreak(); },
      [](T& t, const Text& value) { t.FStrings->SetLineBreak(value); });
  c.Published(u"Delimiter", &T::FDelimiter);
  c.Published(u"Count", &T::GetCount);

  c.Indexed(
      u"Strings", +[](T& t, int index) { return t.FStrings->Get(index); },
      +[](T& t, int index, const Text& value) { t.FStrings->Set(index, value); });
  c.Indexed(
      u"Values", +[](T& t, const Text& name) { return t.FStrings->GetValue(name); },
      +[](T& t, const Text& name, const Text& value) { t.FStrings->SetValue(name, value); });
  c.Indexed(
      u"Names", +[](T& t, int index) { return t.FStrings->GetName(index); }, +[](T&, int, const Text&) {});
  c.Indexed(
      u"ValueFromIndex", +[](T& t, int index) { return t.FStrings->GetValueFromIndex(index); },
      +[](T& t, int index, const Text& value) {
        t.FStrings->Set(index, Concat({t.FStrings->GetName(index), u"=", value}));
      });
}

int TStringsWrapper::GetIDOfName(TextView name) {
  return TPMInterfacedDispatchWrapper::GetIDOfName(name.empty() ? u"Strings" : name);
}

}  // namespace Orvane
