#include "Runtime/StringsWrapper.h"

#include "Runtime/ClassInfo.h"

namespace Orvane {
namespace {

// TStrings knows only double quotes as quotes. Another quote mark changes places with them, before and after.
Text WithQuotesExchanged(Text text, char16_t mark) {
  for (char16_t& c : text)
    if (c == mark || c == u'"') c = c == mark ? u'"' : mark;
  return text;
}

}  // namespace

void TStringsWrapper::Describe(ClassBuilder<TStringsWrapper>& c) {
  using T = TStringsWrapper;
  c.Method(u"Add", +[](T& t, const Text& value) { return t.FStrings->Add(value); });
  c.Method(u"IndexOf", +[](T& t, const Text& value) { return t.FStrings->IndexOf(value); });
  c.Method(u"IndexOfName", &T::IndexOfName);
  c.Method(u"Clear", +[](T& t) { t.FStrings->Clear(); });
  c.Method(u"Delete", +[](T& t, int index) { t.FStrings->Delete(index); });
  c.Method(u"Insert", +[](T& t, int index, const Text& value) { t.FStrings->Insert(index, value); });

  c.Computed<Text>(
      u"Text", [](const T& t) { return t.FStrings->GetText(); },
      [](T& t, const Text& value) { t.FStrings->SetText(value); });
  c.Computed<Text>(
      u"CommaText", [](const T& t) { return t.FStrings->GetCommaText(); },
      [](T& t, const Text& value) { t.FStrings->SetCommaText(value); });
  c.Published(u"DelimitedText", &T::GetDelimitedText, &T::SetDelimitedText);
  c.Computed<Text>(
      u"LineBreak", [](const T& t) { return t.FStrings->GetLineBreak(); },
      [](T& t, const Text& value) { t.FStrings->SetLineBreak(value); });
  c.Published(u"Delimiter", &T::FDelimiter);
  c.Published(u"QuoteChar", &T::FQuoteChar);
  c.Published(u"NameValueSeparator", &T::FNameValueSeparator);
  c.Published(u"Count", &T::GetCount);

  c.Indexed(
      u"Strings", +[](T& t, int index) { return t.FStrings->Get(index); },
      +[](T& t, int index, const Text& value) { t.FStrings->Set(index, value); });
  c.Indexed(
      u"Values", +[](T& t, const Text& name) { return t.GetValue(name); },
      +[](T& t, const Text& name, const Text& value) { t.SetValue(name, value); });
  c.Indexed(
      u"Names", +[](T& t, int index) { return t.GetName(index); }, +[](T&, int, const Text&) {});
  c.Indexed(
      u"ValueFromIndex", +[](T& t, int index) { return t.GetValueFromIndex(index); },
      +[](T& t, int index, const Text& value) {
        t.FStrings->Set(index, t.GetName(index) + t.FNameValueSeparator + value);
      });
}

Text TStringsWrapper::GetDelimitedText() const {
  TStrings exchanged;
  for (auto& item : *FStrings) exchanged.Add(WithQuotesExchanged(item.String, FQuoteChar));
  return WithQuotesExchanged(exchanged.GetDelimitedText(FDelimiter, false), FQuoteChar);
}

void TStringsWrapper::SetDelimitedText(const Text& value) {
  TStrings exchanged;
  exchanged.SetDelimitedText(WithQuotesExchanged(value, FQuoteChar), FDelimiter, false);
  FStrings->Clear();
  for (auto& item : exchanged) FStrings->Add(WithQuotesExchanged(item.String, FQuoteChar));
}

int TStringsWrapper::IndexOfName(const Text& name) const {
  for (int i = 0; i < GetCount(); i++)
    if (FindSeparator(i) != Text::npos && SameText(GetName(i), name)) return i;
  return -1;
}

Text TStringsWrapper::GetName(int index) const {
  const size_t end = FindSeparator(index);
  return end == Text::npos ? Text() : FStrings->Get(index).substr(0, end);
}

Text TStringsWrapper::GetValueFromIndex(int index) const {
  const size_t end = FindSeparator(index);
  return end == Text::npos ? Text() : FStrings->Get(index).substr(end + 1);
}

Text TStringsWrapper::GetValue(const Text& name) const {
  const int index = IndexOfName(name);
  return index < 0 ? Text() : GetValueFromIndex(index);
}

void TStringsWrapper::SetValue(const Text& name, const Text& value) {
  const int index = IndexOfName(name);
  const Text line = name + FNameValueSeparator + value;
  if (index < 0 && !value.empty()) FStrings->Add(line);
  if (index < 0) return;
  if (value.empty()) FStrings->Delete(index);
  else FStrings->Set(index, line);
}

}  // namespace Orvane
