#pragma once

#include "Core/Actions/Action.h"
#include "Core/Utils/Files/FileReader.h"
#include "Forms/PropertyPage.h"
#include "Runtime/FileMutex.h"

namespace Orvane::Files {

enum class TPMReplaceDataType { rfVariable, rfFile };
inline void Describe(EnumBuilder<TPMReplaceDataType>& e) { e.Members(u"rfVariable rfFile"); }

// Puts the values of variables in the place of all references in a text.
class TPMReplaceVariablesAction : public TPMAction {
public:
  static void Describe(ClassBuilder<TPMReplaceVariablesAction>& c);
  Text GetFormattedDescription() const override;
  bool Execute() override;

private:
  TTextFile Load(TFileMutex& turn);
  TExpanded Replace(const Text& text) const;
  void Write(const TTextFile& source, const TExpanded& text);

  TPMReplaceDataType FSourceType = TPMReplaceDataType::rfFile, FDestType = TPMReplaceDataType::rfFile;
  Text FSourceFile, FDestFile;
  TVariableName FSourceVariable, FDestVariable;
  bool FWriteBackToSource = true, FFailOnVariableErrors = true, FWriteToLog = false;
  bool FIgnoreDollarExpressions = false, FIgnorePercentExpressions = false;
};
void ReplaceVariablesPage(PageBuilder& p);

}  // namespace Orvane::Files
