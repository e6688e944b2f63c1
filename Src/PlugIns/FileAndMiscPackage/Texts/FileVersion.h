#pragma once

#include "Core/Actions/Action.h"
#include "Core/Actions/ActionEditing.h"
#include "Core/ProjectObjects/VersionInfo.h"
#include "Forms/PropertyPage.h"

namespace Orvane::Files {

// Puts what a program says of its version into variables.
class TPMExtractFileVerInfoAction : public TPMAction, public IActionRenameVariableReferences {
public:
  static void Describe(ClassBuilder<TPMExtractFileVerInfoAction>& c);
  Text GetFormattedDescription() const override { return Concat({GetActionName(), u" [", FFileName, u"]"}); }
  void RenameVariableReference(const TStrings& newNames) override;
  bool Execute() override;

private:
  TVersionRec GetVersion(const Text& file);
  std::vector<Text> GetValues(const Text& file, const TVersionRec& version);
  void SetVariables(const std::vector<Text>& values);

  Text FFileName;
  TStrings FVerInfoList;  // "ProductName=Variable"
  bool FIgnoreIfNotFound = true, FIgnoreVerBlockMissing = false;
};
void FileVersionPage(PageBuilder& p);

}  // namespace Orvane::Files
