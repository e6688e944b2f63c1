#pragma once

#include "PlugIns/DelphiPackage/Projects/SettingValues.h"
#include "Runtime/IniDocument.h"
#include "Runtime/Xml.h"

// Settings that stand in sections, with short names: in an ini file first, and then in XML.
namespace Orvane::Delphi {

class TIniValues : public TSettingValues {
public:
  TIniValues(const IniDocument& document, TextView section) : FDocument(document), FSection(section) {}
  std::optional<Text> Find(TextView name) const override {
    if (!FDocument.ValueExists(FSection, name)) return {};
    return FDocument.ReadString(FSection, name);
  }
  bool ReadBool(TextView name, bool fallback) const override {
    return FDocument.ReadBool(FSection, name, fallback);
  }
  int32_t ReadInteger(TextView name, int32_t fallback) const override {
    return int32_t(FDocument.ReadInteger(FSection, name, fallback));
  }

private:
  const IniDocument& FDocument;
  const Text FSection;
};

// Where an XML file keeps them, be it a ".bdsproj" or the ".dproj" of a Delphi before XE2.
inline TXmlNode PersonalityOf(const TXmlNode& root) {
  TXmlNode project = root;
  if (root.LocalName() != u"BorlandProject") project = root.Child(u"ProjectExtensions").Child(u"BorlandProject");
  // Delphi 2007 has one in the other.
  if (const TXmlNode inner = project.Child(u"BorlandProject")) project = inner;
  return project.Child(u"Delphi.Personality");
}

// <Linker><Linker Name="MapFile">0</Linker></Linker>
class TPersonalityValues : public TSettingValues {
public:
  TPersonalityValues(const TXmlNode& personality, TextView section)
      : FElements(personality.Child(section).Elements(section)) {}
  const std::vector<TXmlNode>& Elements() const { return FElements; }
  TXmlNode FindElement(TextView name) const {
    for (const TXmlNode& each : FElements)
      if (each.GetAttribute(u"Name") == name) return each;
    return {};
  }
  std::optional<Text> Find(TextView name) const override {
    const TXmlNode element = FindElement(name);
    return element ? std::optional(element.GetText()) : std::nullopt;
  }

private:
  const std::vector<TXmlNode> FElements;
};

}  // namespace Orvane::Delphi
