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
  struct TField {
    Text Name, Variable, Value = {};
  };
  std::vector<TField> GetFields() const;
  TVersionRec GetVersion(const Text& file);
  void ReadFields(std::vector<TField>& fields, const Text& file, const TVersionRec& version);

  Text FFileName;
  TStrings FVerInfoList;  // "ProductName=Variable"
  bool FIgnoreIfNotFound = true, FIgnoreVerBlockMissing = false;
};
void FileVersionPage(PageBuilder& p);

}  // namespace Orvane::Files
