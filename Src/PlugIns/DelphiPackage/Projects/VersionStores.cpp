#include "PlugIns/DelphiPackage/Projects/VersionStores.h"

#include "Runtime/Exceptions.h"
#include "Runtime/Numbers.h"

namespace Orvane::Delphi {

Text TVersionStore::TextOf(bool value) const { return BoolToText(value); }

// A number may be spelled in several ways: the spelling stays when the number is right.
void TVersionStore::WriteInteger(TextView name, int32_t value) {
  if (!Values().Find(name) || Values().ReadInteger(name, ~value) != value) Write(name, IntToText(value));
}

void TVersionStore::WriteBool(TextView name, bool value) {
  if (!Values().Find(name) || Values().ReadBool(name, !value) != value) Write(name, TextOf(value));
}

static constexpr TextView KeySection = u"Version Info Keys";

void TIniVersion::ReadKeys(TStrings& keys) const { FDocument.ReadSectionValues(KeySection, keys); }

void TIniVersion::WriteKeys(const TStrings& keys) {
  TStrings old;
  FDocument.ReadSection(KeySection, old);
  for (auto& [name, object] : old)
    if (!keys.ContainsName(name)) FDocument.DeleteKey(KeySection, name);
  for (int i = 0; i < keys.GetCount(); ++i) {
    const Text name = keys.GetName(i), value = keys.GetValueFromIndex(i);
    if (name.empty()) continue;
    if (!FDocument.ValueExists(KeySection, name) || FDocument.ReadString(KeySection, name) != value)
      FDocument.WriteString(KeySection, name, value);
  }
}

void TIniVersion::Write(TextView name, const Text& value) { FDocument.WriteString(u"Version Info", name, value); }

TPersonalityVersion::TPersonalityVersion(TXmlSource& source)
    : FSource(source), FValues(PersonalityOf(source.Root()), u"VersionInfo"),
      FKeys(PersonalityOf(source.Root()), u"VersionInfoKeys") {}

void TPersonalityVersion::ReadKeys(TStrings& keys) const {
  for (const TXmlNode& key : FKeys.Elements()) keys.Add(Concat({key.GetAttribute(u"Name"), u"=", key.GetText()}));
}

void TPersonalityVersion::WriteKeys(const TStrings& keys) {
  for (int i = 0; i < keys.GetCount(); ++i)
    if (const TXmlNode key = FKeys.FindElement(keys.GetName(i))) FSource.SetText(key, keys.GetValueFromIndex(i));
}

void TPersonalityVersion::Write(TextView name, const Text& value) {
  if (const TXmlNode element = FValues.FindElement(name)) FSource.SetText(element, value);
}

TMSBuildVersion::TMSBuildVersion(TXmlSource& source, const TBuildTarget& target)
    : FSource(source), FConfigKeys(ConfigKeysOf(source.Root(), target)),
      FValues(source.Root(), FConfigKeys, u"VerInfo_") {
  if (FConfigKeys.empty()) throw Exception(NoConfiguration(target));
}

void TMSBuildVersion::ReadKeys(TStrings& keys) const {
  constexpr TextView Usual =
      u"CompanyName=;FileDescription=;FileVersion=1.0.0.0;InternalName=;LegalCopyright=;LegalTrademarks=;"
      u"OriginalFilename=;ProductName=;ProductVersion=1.0.0.0;";
  Text text = FValues.ReadText(u"Keys", Usual);
  if (text.ends_with(u';')) text.pop_back();
  keys.SetDelimitedText(text, u';', true);
}

// The IDE knows no quotes in this list.
void TMSBuildVersion::WriteKeys(const TStrings& keys) {
  std::vector<Text> lines;
  for (auto& [line, object] : keys) lines.push_back(ReplaceAll(line, u"\"", {}));
  const Text text = Join(lines, u";");
  if (!FValues.Find(u"Keys") || FValues.ReadText(u"Keys") != text) Write(u"Keys", text);
}

void TMSBuildVersion::Write(TextView name, const Text& value) {
  const Text property = u"VerInfo_" + Text(name), condition = ConditionOf(FConfigKeys.front());
  TXmlNode group;
  for (const TXmlNode& each : FSource.Root().Elements(u"PropertyGroup")) {
    if (each.GetAttribute(u"Condition") != condition) continue;
    if (const TXmlNode element = each.Child(property)) return FSource.SetText(element, value);
    if (!group) group = each;
  }
  if (!group) group = FSource.AppendWithAttribute(FSource.Root(), u"PropertyGroup", u"Condition", condition);
  FSource.Append(group, property, value);
}

}  // namespace Orvane::Delphi
