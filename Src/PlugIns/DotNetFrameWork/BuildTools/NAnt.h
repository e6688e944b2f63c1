#pragma once

#include "Core/Actions/ExecuteAction.h"
#include "Core/Actions/PathOfTool.h"
#include "Core/Options/OptionsService.h"
#include "Forms/PropertyPage.h"

namespace Orvane::DotNet {

struct TPMNAntOptions : TPMOptionsObject {
  static void Describe(ClassBuilder<TPMNAntOptions>& c);
  Text NAntLocation;
};
void NAntOptionsPage(PageBuilder& p);

enum class TNAntLogLevel { llQuiet, llNormal, llVerbose, llDebug };
inline void Describe(EnumBuilder<TNAntLogLevel>& e) { e.Members(u"llQuiet llNormal llVerbose llDebug"); }
enum class TNAntIndent { iDefault, i0, i1, i2, i3, i4, i5, i6 };
inline void Describe(EnumBuilder<TNAntIndent>& e) { e.Members(u"iDefault i0 i1 i2 i3 i4 i5 i6"); }

// Builds a project by NAnt.
class TNAntAction : public TPMExecuteAbstractAction {
public:
  static void Describe(ClassBuilder<TNAntAction>& c);

protected:
  Text GetExecutable() override { return PathOfTool<TPMNAntOptions>(u"NAntLocation"); }
  TExpanded GetStartingDir(const TExpanded& executable) override;
  bool GetCommandLine(TCommandLine& line) override;

private:
  void AddProperties(TCommandLine& line);

  Text FBuildFile;
  TStrings FProperties;
  Text FPropFile;  // only stored
  TNAntLogLevel FLogLevel = TNAntLogLevel::llNormal;
  bool FOutputToLog = false;
  Text FLogFile, FTargets;
  TNAntIndent FIndentLevel = TNAntIndent::iDefault;
  bool FNoLogo = false;
  Text FFramework;
};
void NAntPage(PageBuilder& p);

}  // namespace Orvane::DotNet
