#pragma once

#include "Runtime/Enumeration.h"

// The enumerations that the rooms of the engine share. Files hold their members by name, so the spelling of
// each must stay as it is.
namespace Orvane {

enum class TVariableType { btVariant, btString, btInteger, btDouble, btDateTime, btBoolean, btPassword };
using TVariableTypes = TSet<TVariableType>;
inline void Describe(EnumBuilder<TVariableType>& e) {
  e.Members(u"btVariant btString btInteger btDouble btDateTime btBoolean btPassword");
}

namespace TVariableTypeHelper {
Text Name(TVariableType type);  // as users see it: "DateTime"
}

// The level of a message. Their order is that of their weight: a group closes with the heaviest in it.
enum class TStatusTag { Information, Success, Warning, Error, Debug };
inline void Describe(EnumBuilder<TStatusTag>& e) { e.Members(u"Information Success Warning Error Debug"); }

enum class TTargetState {
  asInteruptStopping, asInteruptStopped, asStopped, asStopping, asPausing, asPaused, asStepping, asRunning
};
inline void Describe(EnumBuilder<TTargetState>& e) {
  e.Members(
      u"asInteruptStopping asInteruptStopped asStopped asStopping asPausing asPaused asStepping asRunning");
}

enum class TSteppingMode { None, SteppingInto, SteppingOver };
inline void Describe(EnumBuilder<TSteppingMode>& e) { e.Members(u"None SteppingInto SteppingOver"); }

enum class TSteppingCommand { Run, StepOver, StepInto, Pause, Stop, TerminateAction, SkipPauseInterval };
inline void Describe(EnumBuilder<TSteppingCommand>& e) {
  e.Members(u"Run StepOver StepInto Pause Stop TerminateAction SkipPauseInterval");
}

enum class TExportFormat { efXML, efHTML, efText };
inline void Describe(EnumBuilder<TExportFormat>& e) { e.Members(u"efXML efHTML efText"); }

enum class TLogExportHtmlTheme { Dark, Light, Unset };
inline void Describe(EnumBuilder<TLogExportHtmlTheme>& e) { e.Members(u"Dark Light Unset"); }

enum class TLogExportHTMLStyle { Flat, Tree, Custom };
inline void Describe(EnumBuilder<TLogExportHTMLStyle>& e) { e.Members(u"Flat Tree Custom"); }

enum class TPMLogExportOption {
  eoErrorActionsOnly, eoIncludeHiddedActions, eoIncludeActionOutput, eoIncludeActionType,
  eoIncludeActionStartTime, eoIncludeActionEndTime, eoIncludeActionRunTime, eoIncludeXMLRoot, eoIncludeSummary,
  eoIncludeHeading, eoExportFromRoot, eoExportFromTarget, eoIncludeLineNumbers, eoIncludeSearch
};
using TPMLogExportOptions = TSet<TPMLogExportOption>;
inline void Describe(EnumBuilder<TPMLogExportOption>& e) {
  e.Members(
      u"eoErrorActionsOnly eoIncludeHiddedActions eoIncludeActionOutput eoIncludeActionType "
      u"eoIncludeActionStartTime eoIncludeActionEndTime eoIncludeActionRunTime eoIncludeXMLRoot eoIncludeSummary "
      u"eoIncludeHeading eoExportFromRoot eoExportFromTarget eoIncludeLineNumbers eoIncludeSearch");
}

enum class TFileSetSepType {
  spCRLF, spCR, spLF, spComma, spSpace, spTab, spColon, spSemiColon, spOther, spNone
};
inline void Describe(EnumBuilder<TFileSetSepType>& e) {
  e.Members(u"spCRLF spCR spLF spComma spSpace spTab spColon spSemiColon spOther spNone");
}

enum class TFileSetQuoteType { qtDouble, qtSingle, qtNone };
inline void Describe(EnumBuilder<TFileSetQuoteType>& e) { e.Members(u"qtDouble qtSingle qtNone"); }

enum class TProjectFileVersion { pfInvalid, pm1, pm2, pm3, pm4, pm5, pm6, pm7, pm8 };
inline void Describe(EnumBuilder<TProjectFileVersion>& e) {
  e.Members(u"pfInvalid pm1 pm2 pm3 pm4 pm5 pm6 pm7 pm8");
}
inline constexpr auto cCurrentProjectFileVersion = TProjectFileVersion::pm8;  // what the writers produce

}  // namespace Orvane
