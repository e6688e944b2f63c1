#pragma once

#include "Core/Actions/Action.h"
#include "Core/Actions/TargetReference.h"
#include "Core/BuildLog/LogExport.h"

namespace Orvane {

enum class TExportFragment { expFull, expActionList, expAction };
inline void Describe(EnumBuilder<TExportFragment>& e) { e.Members(u"expFull expActionList expAction"); }

// Writes the log of the run so far into a file: all of it, or the part of one target or action.
class TExportLogAction : public TPMAction, public ITargetReference {
public:
  static void Describe(ClassBuilder<TExportLogAction>& c);
  TExportLogAction();  // its settings begin as the log options say
  Text GetFormattedDescription() const override;
  void Loaded() override;
  bool Execute() override;

  Text GetReferredTargetID() const override {
    return FExportFragment == TExportFragment::expActionList ? FActionListID : Text();
  }
  void SetReferredTargetID(const Text& targetID) override { FActionListID = targetID; }

private:
  TPMLogExportOptions GetExportOptions() const;
  void SetScope(TPMLogExport& what) const;

  Text FOutputFile, FTemplateFile;
  TExportFormat FExportFormat = TExportFormat::efHTML;
  TLogExportHTMLStyle FHTMLStyle = TLogExportHTMLStyle::Flat;
  TLogExportHtmlTheme FHTMLTheme = TLogExportHtmlTheme::Unset;
  bool FIncludeOutput = true, FErrorActionsOnly = false, FIncludeActionType = true;
  bool FIncludeActionStartTime = true, FIncludeActionEndTime = true, FIncludeActionRunTime = true;
  bool FIncludeHiddenActions = false, FIncludeSummary = true, FIncludeHeading = true;
  bool FIncludeLineNumbers = true, FIncludeSearch = true;
  TStrings FOtherParameters;
  TExportFragment FExportFragment = TExportFragment::expFull;
  Text FActionListID, FFragmentActionID;
  bool FRecursiveActions = true, FNoHeaderForFragment = false;
  bool FExportFromRoot = false, FExportFromParentTarget = false;
};

}  // namespace Orvane
