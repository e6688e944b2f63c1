#include "Core/BuiltInActions/Host/ExportLogAction.h"

#include "Core/Actions/ActionContext.h"
#include "Core/Actions/Complaints.h"
#include "Core/Options/LogOptions.h"
#include "Core/Project/Project.h"
#include "Core/Stepping/ApplicationInstance.h"
#include "Core/Targets/TargetCollection.h"

namespace Orvane {
namespace {

constexpr TextView ExportFormatNames[] = {u"XML", u"HTML", u"Text"};

}  // namespace

void TExportLogAction::Describe(ClassBuilder<TExportLogAction>& c) {
  using T = TExportLogAction;
  c.Base<TPMAction>().StoredAs(u"action.log.export").Title(u"Export Log to File").Keywords(u"Report");
  c.HelpPage(1340, u"ExportLog.html");
  // Settings that begin with the machine's options are always stored.
  c.Published(u"OutputFile", &T::FOutputFile);
  c.Published(u"ExportFormat", &T::FExportFormat);
  c.Published(u"IncludeOutput", &T::FIncludeOutput);
  c.Published(u"ErrorActionsOnly", &T::FErrorActionsOnly);
  c.Published(u"IncludeActionType", &T::FIncludeActionType);
  c.Published(u"IncludeActionStartTime", &T::FIncludeActionStartTime);
  c.Published(u"IncludeActionEndTime", &T::FIncludeActionEndTime);
  c.Published(u"IncludeActionRunTime", &T::FIncludeActionRunTime);
  c.Published(u"IncludeHiddenActions", &T::FIncludeHiddenActions).Default();
  c.Published(u"IncludeSummary", &T::FIncludeSummary);
  c.Published(u"IncludeHeading", &T::FIncludeHeading);
  c.Published(u"IncludeLineNumbers", &T::FIncludeLineNumbers);
  c.Published(u"IncludeSearch", &T::FIncludeSearch);
  c.Published(u"OtherParameters", &T::FOtherParameters);
  c.Published(u"TemplateFile", &T::FTemplateFile);
  c.Published(u"ExportFragment", &T::FExportFragment).Default();
  c.Published(u"ActionListID", &T::FActionListID);
  c.Published(u"FragmentActionID", &T::FFragmentActionID);
  c.Published(u"ActionID", &T::FFragmentActionID).NotStored();  // as older projects say it
  c.Published(u"RecursiveActions", &T::FRecursiveActions).Default();
  c.Published(u"NoHeaderForFragment", &T::FNoHeaderForFragment).Default();
  c.Published(u"ExportFromRoot", &T::FExportFromRoot).Default();
  c.Published(u"ExportFromParentTarget", &T::FExportFromParentTarget).Default();
  c.Published(u"HTMLStyle", &T::FHTMLStyle);
  c.Published(u"HTMLTheme", &T::FHTMLTheme);
  c.Required(u"Output File", u"An output file has not been specified", &T::FOutputFile);
  c.Hide({u"ActionListID", u"ActionID"});
  c.Captions({u"[Export Log]", u"OutputFile=Output File", u"ExportFormat=Export Format",
              u"IncludeOutput=Include Output", u"ErrorActionsOnly=Error Actions Only",
              u"IncludeActionType=Include Action Name", u"IncludeActionStartTime=Include Action Start Time",
              u"IncludeActionEndTime=Include Action End Time", u"IncludeActionRunTime=Include Action Run Time",
              u"IncludeHiddenActions=Include Hidden Actions", u"IncludeSummary=Include Summary",
              u"IncludeHeading=Include Heading", u"IncludeIncludeLineNumbers=Include Line Numbers",
              u"IncludeSearch=Include Search", u"OtherParameters=Other Parameters", u"TemplateFile=Template File",
              u"ExportFragment=Export Log Fragment", u"RecursiveActionLists=Targets Recursive",
              u"RecursiveActions=Actions Recursive", u"NoHeaderForFragment=No header for fragments"});
  c.Help({u"ActionListID=With expActionList: the TargetID of the target",
          u"FragmentActionID=With expAction: the id of the action",
          u"IncludeLineNumbers=With HTML: include line numbers",
          u"IncludeSearch=With HTML: a field to search the page with",
          u"ExportFromRoot=In an included project: exports the log of the whole run",
          u"ExportFromParentTarget=In an included project: exports the log of the target that has called "
          u"it",
          u"HTMLStyle=With efHTML: a list, a tree that opens and closes, or the page of TemplateFile",
          u"HTMLTheme=With efHTML: the colours",
          u"OutputFile=The path/filename of the log file to create",
          u"ExportFormat=Choose the export format (either XML, HTML or Text)",
          u"IncludeOutput=Include action output messages in log",
          u"ErrorActionsOnly=Only failed actions will be included in the log",
          u"IncludeActionType=Include the kind of each action (doesn't apply to text format)",
          u"IncludeActionStartTime=Include the start time of each action (doesn't apply to text format)",
          u"IncludeActionEndTime=Include the end time of each action (doesn't apply to text format)",
          u"IncludeActionRunTime=Include how long each action took (doesn't apply to text format)",
          u"IncludeSummary=With HTML: include run summary information at top of log",
          u"IncludeHeading=With HTML: include heading at top of log",
          u"OtherParameters=XSL parameters to pass to custom XSLT stylesheet",
          u"TemplateFile=Use a custom XSLT stylesheet",
          u"ExportFragment=Export either the entire log, or a portion (either an ActionList or Action)",
          u"RecursiveActionLists=Recursively export ActionLists if Export Fragment is set to export an ActionList",
          u"RecursiveActions=Recursively export Actions if Export Fragment is set to export an Action",
          u"NoHeaderForFragment=Don't output the top XML element for exported log fragments (other Output Options "
          u"don't take effect)"});
}

TExportLogAction::TExportLogAction() {
  const auto options = LogOptions();
  if (!options) return;
  FExportFormat = options->DefExportFormat;
  FHTMLStyle = options->DefLogExportHtmlStyle;
  FHTMLTheme = options->DefLogExportHtmlTheme;
  FIncludeOutput = options->IncludeActionOutput;
  FErrorActionsOnly = options->OnlyIncludeErrorAction;
  FIncludeActionType = options->IncludeActionType;
  FIncludeActionStartTime = options->IncludeActionStartTime;
  FIncludeActionEndTime = options->IncludeActionEndTime;
  FIncludeActionRunTime = options->IncludeActionRunTime;
  FIncludeSummary = options->IncludeSummary;
  FIncludeHeading = options->IncludeHeading;
  FIncludeLineNumbers = options->IncludeLineNumbers;
  FIncludeSearch = options->IncludeSearch;
}

Text TExportLogAction::GetFormattedDescription() const {
  return Concat({u"Export log as ", ExportFormatNames[size_t(FExportFormat)], u" to file: ", FOutputFile});
}

// Older projects named the style by its file.
void TExportLogAction::Loaded() {
  TPMAction::Loaded();
  if (FTemplateFile.empty()) return;
  const bool isOwn = FTemplateFile == u"ConvertLogToHTML.xsl";
  FHTMLStyle = isOwn ? TLogExportHTMLStyle::Flat : TLogExportHTMLStyle::Custom;
  if (isOwn) FTemplateFile.clear();
}

TPMLogExportOptions TExportLogAction::GetExportOptions() const {
  using enum TPMLogExportOption;
  const std::pair<bool, TPMLogExportOption> choices[] = {
      {FErrorActionsOnly, eoErrorActionsOnly},
      {FIncludeHiddenActions, eoIncludeHiddedActions},
      {FIncludeOutput, eoIncludeActionOutput},
      {FIncludeActionType, eoIncludeActionType},
      {FIncludeActionStartTime, eoIncludeActionStartTime},
      {FIncludeActionEndTime, eoIncludeActionEndTime},
      {FIncludeActionRunTime, eoIncludeActionRunTime},
      {FIncludeSummary, eoIncludeSummary},
      {FIncludeHeading, eoIncludeHeading},
      {FExportFromRoot, eoExportFromRoot},
      {FExportFromParentTarget, eoExportFromTarget},
      {FIncludeLineNumbers, eoIncludeLineNumbers},
      {FIncludeSearch, eoIncludeSearch},
      {FExportFragment == TExportFragment::expFull || FExportFormat != TExportFormat::efXML ||
           !FNoHeaderForFragment,
       eoIncludeXMLRoot}};
  TPMLogExportOptions options;
  for (auto& [isChosen, option] : choices)
    if (isChosen) options = options + TPMLogExportOptions{option};
  return options;
}

void TExportLogAction::SetScope(TPMLogExport& what) const {
  auto project = Cast<TPMProject>(GetActionContext()->GetProject());
  auto exportTarget = [&](const Ref<TTarget>& target) {
    if (!target) Fail(u"Error Exporting Log : There is no such target");
    what.Scope = TLogExportScope::Target;
    what.ScopeID = target->GetTargetID();
  };
  switch (FExportFragment) {
    case TExportFragment::expActionList:
      return exportTarget(project->GetActionLists()->GetListByTargetID(FActionListID));
    case TExportFragment::expAction: {
      if (FFragmentActionID.empty()) Fail(u"Error Exporting Log : FragmentActionID must be the id of an action");
      auto action = project->FindActionByOriginalID(FFragmentActionID);
      what.Scope = TLogExportScope::Action;
      what.ScopeID = action ? action->GetObjectID() : FFragmentActionID;
      what.MustExist = !action;  // it may be one of another project
      what.IsRecursive = FRecursiveActions;
      return;
    }
    case TExportFragment::expFull: break;
  }
  // An included project tells of its own part, or of that of the target which has called it.
  if (!project->GetIsIncluded() || FExportFromRoot) return;
  if (!FExportFromParentTarget) return exportTarget(project->GetActionLists()->GetStartActionList());
  what.Scope = TLogExportScope::Target;
  what.ScopeID = ExpandExpression(u"%PMCALLINGTARGETID%");
}

bool TExportLogAction::Execute() {
  const TExpanded file = ExpandRequired(u"Output File", FOutputFile);
  RefuseLineBreaks(u"Output File", FOutputFile, file);
  LogInfo(u"Exporting log to file: ", file);
  const TExpanded style = Expand(u"Template File", FTemplateFile);
  if (!style.empty()) LogInfo(u"Using alternative template file: ", style);

  TPMLogExport what{.FileName = file.Value, .Format = FExportFormat, .Options = GetExportOptions()};
  what.HTMLStyle = FHTMLStyle;
  what.HTMLTheme = FHTMLTheme;
  what.TemplateFile = style.Value;
  for (auto& line : FOtherParameters) what.OtherXMLParameters.push_back(ExpandString(line.String, false));
  SetScope(what);
  GetActionContext()->SendExportLogMessage(*this);
  TryOrFail(u"Error Exporting Log : ", file,
            [&] { GetActionContext()->GetApplicationInstance()->ExportLog(what); });
  LogSuccess(u"Success");
  return true;
}

}  // namespace Orvane
