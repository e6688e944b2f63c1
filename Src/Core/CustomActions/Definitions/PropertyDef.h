#pragma once

#include "Core/CustomActions/Definitions/PropertyPageDef.h"

namespace Orvane {

// A property of an action, a property set or the options of a package. The engine needs what TPropertyDef
// has; the rest is for designers.
struct TPMUserActionPropertyDef : TPropertyDef {
  static constexpr TextView Kind = u"Property";
  TPMStringPropertySubtype StringPropertySubtype = TPMStringPropertySubtype::stDefault;
  bool IsRequired = false;
  bool IsHidden = false;
  bool IsReadOnly = false;  // at design time
  Text Description, Category, Alias;
  Text FileFilter;  // of a file path

  void Validate(std::vector<Text>& messages) const;
};

// A type of property sets.
struct TPMUserPropertySetDef {
  Text Name = u"New Property Set - Rename Me!";
  Text ID;
  Text Description;
  std::vector<TPMUserActionPropertyDef> Properties;

  TPMUserPropertySetDef();
  void Validate(std::vector<Text>& messages) const;
};

// The options of a package, for all its actions.
struct TPMUserOptionsDef {
  Text OptionGUID;
  Text OptionTitle = u"Options Title";
  Text Category, OptionsKeyName, SearchKeyWords;
  Text IconString;  // see TBitmapUtils
  TPMOptionsSaveLocation OptionsLocation = TPMOptionsSaveLocation::olMachine;
  int32_t OptionsFrameHelpTopic = 0;
  std::vector<TPMUserActionPropertyDef> Properties;
  std::vector<TPMUserActionPropertyPageDef> OptionPages;

  TPMUserOptionsDef();
  void Validate(std::vector<Text>& messages) const;
};

}  // namespace Orvane
