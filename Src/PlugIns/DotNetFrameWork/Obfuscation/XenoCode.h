#pragma once

#include "Core/Actions/ExecuteAction.h"
#include "Core/Options/OptionsService.h"
#include "Forms/PropertyPage.h"

#include <array>

// Hides the names in assemblies by the tool XenoCode, as a project file says that was made with it.
namespace Orvane::DotNet {

enum class TXenoCodeVersion { XenoCode2004, XenoCode2005, XenoCode2006, XenoCode2007, XenoCode2008 };
inline void Describe(EnumBuilder<TXenoCodeVersion>& e) {
  e.Members(u"XenoCode2004 XenoCode2005 XenoCode2006 XenoCode2007 XenoCode2008");
}

struct TPMXenoCodeOptions : TPMOptionsObject {
  static void Describe(ClassBuilder<TPMXenoCodeOptions>& c);
  void LoadOptions(TPMOptionsStore& reader) override;
  void SaveOptions(TPMOptionsStore& writer) const override;

  std::array<Text, 5> Locations;  // by version
  TXenoCodeVersion XenoCodeVersion = TXenoCodeVersion::XenoCode2007;  // of new actions
};

enum class TXenoCodePreset { xcpUseDefault, xcpAgressive, xcpConservative, xcpNull, xpcSize, xpcMeta };
inline void Describe(EnumBuilder<TXenoCodePreset>& e) {
  e.Members(u"xcpUseDefault xcpAgressive xcpConservative xcpNull xpcSize xpcMeta");
}

class TPMXenoCodeAction : public TPMExecuteAbstractAction {
public:
  static void Describe(ClassBuilder<TPMXenoCodeAction>& c);
  Text GetCopyRight() const override;

protected:
  Text GetExecutable() override;
  TExpanded GetStartingDir(const TExpanded& executable) override;
  bool GetCommandLine(TCommandLine& line) override;
  bool InterpretResult(uint32_t exitCode) override;

private:
  const Text& GetLocation() const { return Options<TPMXenoCodeOptions>()->Locations[size_t(FXenoCodeVersion)]; }
  void AddOutputFolder(TCommandLine& line);
  void AddPreset(TCommandLine& line) const;
  void AddPathMap(TCommandLine& line) const;

  Text FConfigFile, FOutputFolder, FMapFile, FMSIPath;
  TStrings FWatermarks;
  TXenoCodePreset FPreset = TXenoCodePreset::xcpUseDefault;
  Text FPassPhrase;
  bool FEncryptStrings = false, FSuppressMarker = false;
  TXenoCodeVersion FXenoCodeVersion = Options<TPMXenoCodeOptions>()->XenoCodeVersion;
  Text FPathPrefix, FPathReplacement;
};

void XenoCodePage(PageBuilder& p);
void XenoCodeSettingsPage(PageBuilder& p);
void XenoCodeOptionsPage(PageBuilder& p);

}  // namespace Orvane::DotNet
