#pragma once

#include "Core/CustomActions/Definitions/ScriptDef.h"

namespace Orvane {

// What runs at an event of a control of a page.
struct TPMUserActionControlEventDef {
  Text Name, ControlName;
  std::vector<Text> Parameters;
  TPMScriptCode Code = {};

  void Validate(TextView language, std::vector<Text>& messages) const;
};

enum class TPMPropertyPageKind {
  pkAction,   // of one action: its scripts are in the language that the action has for them
  pkOptions,  // of the options of a package
  pkShared,   // of a package, for several of its actions
  pkProxy     // in an action: stands for the shared page of the same name, and has nothing else
};

// A page on which designers show properties. Its controls are kept as they come, as XML.
struct TPMUserActionPropertyPageDef {
  explicit TPMUserActionPropertyPageDef(TPMPropertyPageKind kind = TPMPropertyPageKind::pkAction,
                                        Text name = {});

  TPMPropertyPageKind Kind;
  Text Name;
  Text ScriptLanguage = u"JavaScript";
  Text ControlsXMLSource = u"<controls/>";
  std::vector<TPMUserActionControlEventDef> ControlEvents;
  TPMUserScriptDef ReadDataScript, WriteDataScript, ValidateScript;

  bool IsProxy() const { return Kind == TPMPropertyPageKind::pkProxy; }
  void RenameControls(const std::vector<std::pair<Text, Text>>& newNames);  // letter case counts
  void Validate(TextView actionLanguage, std::vector<Text>& messages) const;
};

}  // namespace Orvane
