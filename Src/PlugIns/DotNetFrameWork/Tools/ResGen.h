#pragma once

#include "PlugIns/DotNetFrameWork/DotNetAction.h"

namespace Orvane::DotNet {

// Compiles resource files by the tool resgen, and makes a class that gives access to them.
class TPMResGenAction : public TPMDotNetAction {
public:
  static void Describe(ClassBuilder<TPMResGenAction>& c);
  TDotNetTool GetTool() const override { return {u"resgen.exe", ttSDK}; }
  Text GetFormattedDescription() const override;

protected:
  bool GetCommandLine(TCommandLine& line) override;
  TExpanded GetStartingDir(const TExpanded& executable) override;

private:
  void AddClass(TCommandLine& line) const;
  bool KnowsSeveralFiles() const;

  TStrings FInputFiles;
  Text FOutputFile, FTypeAssemblyFileName, FWorkingDirectory;
  Text FTypeFile;  // only kept
  bool FCreateClassFile = false, FIsPublicClass = false;
  Text FClassLanguage, FNamespace, FStrongClassName, FClassFileName;
};

void ResGenPage(PageBuilder& p);
void ResGenInputPage(PageBuilder& p);

}  // namespace Orvane::DotNet
