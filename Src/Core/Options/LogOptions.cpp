#include "Core/Options/LogOptions.h"

namespace Orvane {
namespace {

// The theme that the designer has.
TLogExportHtmlTheme DesignersTheme() {
  Ref<TPMOptionsStore> reader = NewOptionsReader(TPMOptionType::ktUser);
  reader->SetKey(u"IDEDesignTime");
  return reader->ReadInteger(u"Theme", 1) == 1 ? TLogExportHtmlTheme::Light : TLogExportHtmlTheme::Dark;
}

}  // namespace

void TPMLogOptions::Describe(ClassBuilder<TPMLogOptions>& c) {
  using T = TPMLogOptions;
  c.Base<TPMOptionsObject>().Title(u"Logging").StoredAs(u"Pellmar\\Logging");
  c.Published(u"ConfirmClearLogFile", &T::ConfirmClearLogFile);
  c.Published(u"ConfirmDeleteRunLog", &T::ConfirmDeleteRunLog);
  c.Published(u"IncludeActionOutput", &T::IncludeActionOutput);
  c.Published(u"OnlyIncludeErrorAction", &T::OnlyIncludeErrorAction);
  c.Published(u"LogHistoryCount", &T::LogHistoryCount);
  c.Published(u"DefExportFormat", &T::DefExportFormat);
  c.Published(u"DefExportHtmlTheme", &T::DefLogExportHtmlTheme);
  c.Published(u"DefExportHtmlStyle", &T::DefLogExportHtmlStyle);
  c.Published(u"DefaultHTMLExportTemplate", &T::DefaultHTMLExportTemplate);
  c.Published(u"IncludeActionRunTime", &T::IncludeActionRunTime);
  c.Published(u"IncludeActionStartTime", &T::IncludeActionStartTime);
  c.Published(u"IncludeActionEndTime", &T::IncludeActionEndTime);
  c.Published(u"IncludeActionType", &T::IncludeActionType);
  c.Published(u"IncludeSummary", &T::IncludeSummary);
  c.Published(u"IncludeHeading", &T::IncludeHeading);
  c.Published(u"IncludeLineNumbers", &T::IncludeLineNumbers);
  c.Published(u"IncludeSearch", &T::IncludeSearch);
  c.Computed<Text>(
      u"IncludeOtherXMLOptions",
      [](const T& options) { return options.OtherXMLOptions.GetDelimitedText(u'\t', false); },
      [](T& options, const Text& value) { options.OtherXMLOptions.SetDelimitedText(value, u'\t', false); });
  c.Published(u"AutoCollapse", &T::AutoCollapse);
  c.Published(u"LiveLogging", &T::FLiveLogging, &T::SetLiveLogging);
  c.Published(u"ShowMessagesError", &T::ShowMessagesError);
  c.Published(u"ShowMessagesInfo", &T::ShowMessagesInfo);
  c.Published(u"ShowMessagesSuccess", &T::ShowMessagesSuccess);
  c.Published(u"ShowMessagesWarning", &T::ShowMessagesWarning);
  c.Published(u"ShowMessageHierarchy", &T::ShowMessageHierarchy);
  c.Published(u"ShowHiddenActions", &T::ShowHiddenActions);
  c.Published(u"SwitchToLiveLoggingTabIfEnabled", &T::SwitchToLiveLoggingTabIfEnabled);
  c.Method(u"AssignOtherXMLOptions", &T::AssignOtherXMLOptions);
  c.Help({u"DefExportHtmlTheme=Unset stands for Light",
          u"ConfirmClearLogFile=In designers: asks before a log is emptied",
          u"ConfirmDeleteRunLog=In designers: asks before a run is deleted from the log",
          u"LogHistoryCount=How many runs the log of a project keeps",
          u"IncludeActionOutput=This and those up to IncludeOtherXMLOptions count in Export Log actions that "
          u"don't say anything else",
          u"DefaultHTMLExportTemplate=The style sheet of exported pages",
          u"AutoCollapse=This and the following: how designers show the log"});
}

void TPMLogOptions::LoadOptions(TPMOptionsStore& reader) {
  TPMOptionsObject::LoadOptions(reader);
  if (DefLogExportHtmlTheme == TLogExportHtmlTheme::Unset) DefLogExportHtmlTheme = DesignersTheme();
  const Text& style = DefaultHTMLExportTemplate;
  bool isOurs = style.empty() || SameText(style, u"ConvertLogToHTML.xsl");
  auto fitting = isOurs ? TLogExportHTMLStyle::Flat : TLogExportHTMLStyle::Custom;
  if (!reader.ValueExists(u"DefExportHtmlStyle")) DefLogExportHtmlStyle = fitting;
}

void RegisterLogOptions() {
  OptionsService()->RegisterOption<TPMLogOptions>({.Category = u"Pellmar", .Icon = u"LOGOPT"});
}

}  // namespace Orvane
