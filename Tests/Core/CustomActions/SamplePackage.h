#pragma once

#include <gmock/gmock.h>

#include "Core/CustomActions/Definitions/NamedDefinitions.h"
#include "Core/CustomActions/Definitions/PackageDef.h"
#include "Support.h"

namespace Orvane {

MATCHER_P(Has, part, "") { return TextView(arg).find(part) != TextView::npos; }

inline TPMUserActionDef& AddScripted(TPMUserActionPackageDef& package, TextView name, TextView id) {
  TPMUserActionDef& action = package.AddAction(name);
  action.ActionID = id;
  action.SerializeAs = Concat({u"custom.", LowerAscii(name)});
  action.Category = u"Mine";
  action.ChangeImplType(TPMUserActionImplType::atScript);
  action.ResetScripts();
  return action;
}

// A package with something of every kind.
inline Ref<TPMUserActionPackageDef> SamplePackage() {
  auto package = Make<TPMUserActionPackageDef>(u"Tools & \"more\"");
  package->Description = u"For <all>\r\nof 'us' &amp; them ]]>";
  package->Author = u"Ada";
  package->SetCommonScript(u"VBScript", u"Dim shared");
  package->SetCommonScript(u"JavaScript", u"function both(a, b) { return a && b; }");

  auto& shared =
      AddNamed(package->SharedPages, u"Login", TPMUserActionPropertyPageDef(TPMPropertyPageKind::pkShared));
  shared.ControlsXMLSource = u"<controls><edit name=\"User\"/></controls>";
  shared.ControlEvents.push_back({u"OnChange", u"User", {u"Sender", u"Value"}});
  shared.ControlEvents[0].Code.SetText(u"User.Changed = true;");
  shared.ReadDataScript.Code.SetText(u"User.Text = Properties.User;");

  auto& action = AddScripted(*package, u"Zip", u"{A}");
  action.ChangeBaseType(TPMUserActionBaseType::ExecuteProgramAction);
  action.DescriptionFormat = u"{Action Name} {Source}";
  action.CodePage = 65001;
  AddNamed(action.Properties, u"Source").StringPropertySubtype = TPMStringPropertySubtype::stFilePath;
  action.Properties[0].FileFilter = u"All|*.*";
  auto& password = AddNamed(action.Properties, u"Password");
  password.IsEncrypted = password.IsRequired = true;
  action.Events.push_back({u"OnFound", u"For each", {{u"File & folder", TPMEventParamType::ptInOut}}});
  action.PropertyPages.emplace_back(TPMPropertyPageKind::pkProxy, u"Login");
  AddNamed(action.PropertyPages, u"Files");
  action.PutScript(u"MyHelper", TPMScriptType::stStandalone, u"var level = 9;");

  auto& set = AddNamed(package->PropertySets, u"My Build.Info");
  set.ID = u"{S}";
  AddNamed(set.Properties, u"Number").Type = TPMUserActionPropertyType::ptInteger;

  package->Options.OptionGUID = u"{O}";
  package->Options.OptionTitle = u"Zip options";
  package->Options.Category = u"Tools";
  package->Options.OptionsKeyName = u"Zip";
  package->Options.OptionsLocation = TPMOptionsSaveLocation::olUser;
  AddNamed(package->Options.Properties, u"Level").DefaultValue = u"9";
  AddNamed(package->Options.OptionPages, u"Zip",
           TPMUserActionPropertyPageDef(TPMPropertyPageKind::pkOptions));
  return package;
}

}  // namespace Orvane
