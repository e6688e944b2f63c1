#pragma once

#include "Core/Options/OptionsService.h"
#include "Core/Utils/Types.h"

namespace Orvane {

// What of a build log is shown and exported.
struct TPMLogOptions : TPMOptionsObject {
  static void Describe(ClassBuilder<TPMLogOptions>& c);
  void LoadOptions(TPMOptionsStore& reader) override;

  bool GetLiveLogging() const { return FLiveLoggingForThisRun.value_or(FLiveLogging); }
  void SetLiveLogging(bool value) {
    FLiveLogging = value;
    FLiveLoggingForThisRun.reset();
  }
  void SetLiveLoggingForThisRun(bool value) { FLiveLoggingForThisRun = value; }  // it is never saved

  bool ConfirmClearLogFile = true;
  bool ConfirmDeleteRunLog = true;
  bool IncludeActionOutput = true;
  bool OnlyIncludeErrorAction = false;
  int32_t LogHistoryCount = 25;
  TExportFormat DefExportFormat = TExportFormat::efHTML;
  TLogExportHtmlTheme DefLogExportHtmlTheme = TLogExportHtmlTheme::Unset;  // until it is loaded
  TLogExportHTMLStyle DefLogExportHtmlStyle = TLogExportHTMLStyle::Flat;
  Text DefaultHTMLExportTemplate = u"ConvertLogToHTML.xsl";
  bool IncludeActionRunTime = true;
  bool IncludeActionStartTime = true;
  bool IncludeActionEndTime = true;
  bool IncludeActionType = true;
  bool IncludeSummary = true;
  bool IncludeHeading = true;
  bool IncludeLineNumbers = true;
  bool IncludeSearch = true;
  TStrings OtherXMLOptions;
  bool AutoCollapse = true;
  bool ShowMessagesError = true;
  bool ShowMessagesInfo = true;
  bool ShowMessagesSuccess = true;
  bool ShowMessagesWarning = true;
  bool ShowMessageHierarchy = true;
  bool ShowHiddenActions = false;
  bool SwitchToLiveLoggingTabIfEnabled = true;

private:
  void AssignOtherXMLOptions(const Text& lines) { OtherXMLOptions.SetText(lines); }  // for scripts

  bool FLiveLogging = false;
  std::optional<bool> FLiveLoggingForThisRun;
};

inline Ref<TPMLogOptions> LogOptions() { return Options<TPMLogOptions>(); }  // null while it isn't registered
void RegisterLogOptions();

}  // namespace Orvane
