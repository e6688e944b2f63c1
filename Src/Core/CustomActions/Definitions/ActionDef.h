#pragma once

#include "Core/CustomActions/Definitions/PropertyDef.h"

namespace Orvane {

class TPMUserActionPackageDef;

// An event that an action declares for those who use it.
struct TPMUserActionEventDef {
  static constexpr TextView Kind = u"Event";
  Text Name, Description;
  std::vector<TPMUserActionScriptParamDef> Parameters;

  void Validate(std::vector<Text>& messages) const;
};

// A type of actions that a package defines.
struct TPMUserActionDef {
  TPMUserActionDef() { ResetScripts(); }

  Text Name;
  Text ActionID;     // what projects know the type by
  Text SerializeAs;  // under which files have its actions
  Text Category, Description, SearchKeyWords, Author, Copyright;
  int32_t ActionVersion = 0;
  bool AutoIncVer = false;  // with every saving of the package
  bool Enabled = true;
  Text DescriptionFormat = u"{Action Name}";
  Text IconString;  // see TBitmapUtils
  Text QuickHelpFilename;
  int32_t HelpTopicID = 0;
  int32_t CodePage = 1;  // of a program's output; 1 is the system's own
  Text ProgID;           // or the name of the .NET class
  Text Assembly;
  Text PropertyPageFactory;  // a .NET class that has the pages

  std::vector<TPMUserActionPropertyDef> Properties;
  std::vector<TPMUserActionEventDef> Events;
  std::vector<TPMUserActionPropertyPageDef> PropertyPages;

  // An editor changes these two by the functions below, which bring the scripts along.
  TPMUserActionImplType ActionImplType = TPMUserActionImplType::atDotNet;
  TPMUserActionBaseType BaseType = TPMUserActionBaseType::StandardAction;
  void ChangeImplType(TPMUserActionImplType value);
  void ChangeBaseType(TPMUserActionBaseType value);

  Text ScriptLanguage = u"JavaScript";
  Text UIScriptLanguage;  // of the pages, where the action itself isn't a script
  const Text& GetUIScriptLanguage() const;
  void SetUIScriptLanguage(const Text& value);

  std::vector<TPMUserScriptDef> Scripts;
  void ResetScripts();  // to those that actions of this kind begin with
  // Takes the text of a script. One that actions of this kind don't have is added.
  void PutScript(TextView name, TPMScriptType type, TextView text);
  Text GetCommonScriptText() const;  // of the scripts that stand alone

  // The line that designers show, with the default values of the properties.
  Text GetDescriptionText() const;
  // The pages as designers show them: the shared ones in the places of their proxies.
  std::vector<const TPMUserActionPropertyPageDef*> ResolveSharedPages(
      const TPMUserActionPackageDef& package) const;
  void Validate(std::vector<Text>& messages) const;

private:
  void ValidateDescriptionFormat(std::vector<Text>& messages) const;
};

}  // namespace Orvane
