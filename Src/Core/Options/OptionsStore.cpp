#include "Core/Options/OptionsStore.h"

#include "Core/Utils/Strings/StringReplace.h"
#include "Runtime/Exceptions.h"
#include "Runtime/Numbers.h"

namespace Orvane {
namespace {

constexpr TextView LineBreakMarker = u"{[CRLF]}";

bool IsQuoted(TextView text) { return text.size() >= 2 && text.front() == u'"' && text.back() == u'"'; }

// A file loses the blanks around a value: such a value stands in quotes. All other quotes belong to the value.
bool NeedsQuotes(TextView value) {
  while (IsQuoted(value)) value = value.substr(1, value.size() - 2);
  return Trim(value).size() != value.size();
}

Text ToStoredText(TextView value) {
  Text line(value);
  for (TextView lineBreak : {CrLf, TextView(u"\n"), TextView(u"\r")})
    line = ReplaceAll(line, lineBreak, LineBreakMarker);
  return NeedsQuotes(line) ? Concat({u"\"", line, u"\""}) : line;
}

Text FromStoredText(TextView line) {
  if (IsQuoted(line) && NeedsQuotes(line)) line = line.substr(1, line.size() - 2);
  return FastReplace(line, LineBreakMarker, CrLf);
}

}  // namespace

void TPMOptionsStore::BeforeDestruction() {
  if (!FModified) return;
  try {
    Commit();
  } catch (const std::exception&) {
    // There is nobody left to hear of the error. The next commit of these settings tries again.
  }
}

void TPMOptionsStore::SetKey(TextView key, bool erase) {
  FSection = key;
  if (erase) FFile.Change([&](IniDocument& settings) { settings.EraseSection(key); });
}

void TPMOptionsStore::PushKey(TextView key, bool erase) {
  if (FSection.empty()) return SetKey(key, erase);
  FKeyStack.push_back(FSection);
  SetKey(Concat({FSection, u"_", key}), erase);
}

void TPMOptionsStore::PopKey() {
  FSection.clear();
  if (FKeyStack.empty()) return;
  FSection = std::move(FKeyStack.back());
  FKeyStack.pop_back();
}

const Text& TPMOptionsStore::Section() const {
  if (FSection.empty()) throw Exception(u"Key Name not set!");
  return FSection;
}

bool TPMOptionsStore::HasKey(TextView key) const {
  return FFile.Read([&](const IniDocument& settings) { return settings.SectionExists(key); });
}

void TPMOptionsStore::GetSectionNames(TStrings& names) const {
  FFile.Read([&](const IniDocument& settings) { settings.ReadSections(names); });
}

void TPMOptionsStore::ReadCurrentSectionNames(TStrings& names) const {
  FFile.Read(
      [&, &section = Section()](const IniDocument& settings) { settings.ReadSection(section, names); });
}

bool TPMOptionsStore::ValueExists(TextView name) const {
  return FFile.Read([&, &section = Section()](const IniDocument& settings) {
    return !name.empty() && settings.ValueExists(section, name);
  });
}

Text TPMOptionsStore::ReadString(TextView name, TextView fallback) const {
  return FFile.Read([&, &section = Section()](const IniDocument& settings) {
    return settings.ValueExists(section, name) ? FromStoredText(settings.ReadWritten(section, name))
                                               : Text(fallback);
  });
}

template <class T>
T TPMOptionsStore::Checked(TextView name, const std::optional<T>& value, T fallback) const {
  if (!value && !ReadString(name, {}).empty()) Refuse(name);
  return value.value_or(fallback);
}

int64_t TPMOptionsStore::ReadInteger(TextView name, int64_t fallback) const {
  const auto number = FFile.Read([&, &section = Section()](const IniDocument& settings) {
    return settings.FindInteger(section, name);
  });
  return Checked(name, number, fallback);
}

bool TPMOptionsStore::ReadBool(TextView name, bool fallback) const {
  const auto named = TryBool(ReadString(name, {}));
  return named ? *named : ReadInteger(name, fallback) != 0;
}

double TPMOptionsStore::ReadFloat(TextView name, double fallback) const {
  return Checked(name, TryDouble(ReadString(name, {})), fallback);
}

TDateTime TPMOptionsStore::ReadDateTime(TextView name, TDateTime fallback) const {
  return Checked(name, TryDateTime(ReadString(name, {})), fallback);
}

Variant TPMOptionsStore::ReadValue(TextView name, const Variant& fallback) const {
  if (fallback.Type() == VariantType::Boolean) return ReadBool(name, fallback.ToBool());
  if (fallback.Type() == VariantType::Date) return ReadDateTime(name, fallback.ToDateTime());
  if (fallback.IsInteger()) return ReadInteger(name, fallback.ToInt());
  if (fallback.IsFloat()) return ReadFloat(name, fallback.ToDouble());
  return ReadString(name, fallback.ToText());
}

void TPMOptionsStore::WriteString(TextView name, TextView value) {
  const Text& section = Section();
  if (name.empty()) return;
  FFile.Change([&](IniDocument& settings) { settings.WriteString(section, name, ToStoredText(value)); });
  FModified = true;
}

void TPMOptionsStore::WriteInteger(TextView name, int64_t value) { WriteString(name, IntToText(value)); }
void TPMOptionsStore::WriteFloat(TextView name, double value) { WriteString(name, DoubleToText(value)); }
void TPMOptionsStore::WriteDateTime(TextView name, TDateTime value) {
  WriteString(name, DateTimeToText(value));
}

void TPMOptionsStore::WriteValue(TextView name, const Variant& value) {
  if (value.Type() == VariantType::Boolean) WriteBool(name, value.ToBool());
  else WriteString(name, value.ToText());
}

void TPMOptionsStore::Commit() {
  FFile.Commit();
  FModified = false;
}

}  // namespace Orvane
