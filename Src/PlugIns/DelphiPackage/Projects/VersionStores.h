#pragma once

#include "Core/Utils/Xml/XmlSource.h"
#include "PlugIns/DelphiPackage/Projects/ClassicValues.h"
#include "PlugIns/DelphiPackage/Projects/MSBuildProject.h"

// Where each format of settings has the version.
namespace Orvane::Delphi {

class TVersionStore {
public:
  virtual ~TVersionStore() = default;
  virtual const TSettingValues& Values() const = 0;
  virtual void ReadKeys(TStrings& keys) const = 0;  // "CompanyName=Blue Heron"

  void WriteInteger(TextView name, int32_t value);
  void WriteBool(TextView name, bool value);
  virtual void WriteKeys(const TStrings& keys) = 0;

protected:
  virtual void Write(TextView name, const Text& value) = 0;
  virtual Text TextOf(bool value) const;
};

class TIniVersion : public TVersionStore {
public:
  explicit TIniVersion(IniDocument& document) : FDocument(document), FValues(document, u"Version Info") {}
  const TSettingValues& Values() const override { return FValues; }
  void ReadKeys(TStrings& keys) const override;
  void WriteKeys(const TStrings& keys) override;

private:
  void Write(TextView name, const Text& value) override;
  Text TextOf(bool value) const override { return value ? u"1" : u"0"; }

  IniDocument& FDocument;
  const TIniValues FValues;
};

// The IDE has made all elements that it needs, so none is added.
class TPersonalityVersion : public TVersionStore {
public:
  explicit TPersonalityVersion(TXmlSource& source);
  const TSettingValues& Values() const override { return FValues; }
  void ReadKeys(TStrings& keys) const override;
  void WriteKeys(const TStrings& keys) override;

private:
  void Write(TextView name, const Text& value) override;

  TXmlSource& FSource;
  const TPersonalityValues FValues, FKeys;
};

// A value that a parent group has already isn't repeated. A configuration that the project lacks raises.
class TMSBuildVersion : public TVersionStore {
public:
  TMSBuildVersion(TXmlSource& source, const TBuildTarget& target);
  const TSettingValues& Values() const override { return FValues; }
  void ReadKeys(TStrings& keys) const override;
  void WriteKeys(const TStrings& keys) override;

private:
  void Write(TextView name, const Text& value) override;

  TXmlSource& FSource;
  const std::vector<Text> FConfigKeys;
  const TBuildProperties FValues;
};

}  // namespace Orvane::Delphi
