#include "Core/CustomActions/Definitions/PropertyDef.h"

#include "Core/CustomActions/Definitions/DefinitionChecks.h"
#include "Runtime/Guid.h"

namespace Orvane {

void TPMUserActionPropertyDef::Validate(std::vector<Text>& messages) const {
  CheckScriptName(Name, Kind, messages);
}

TPMUserPropertySetDef::TPMUserPropertySetDef() : ID(NewGUIDString()) {}

void TPMUserPropertySetDef::Validate(std::vector<Text>& messages) const {
  if (Trim(Name).empty()) messages.push_back(u"Action name is blank");
  if (ID.empty()) messages.push_back(u"PropertySet ID is blank");
  ValidateParts(Properties, u"property", messages);
}

TPMUserOptionsDef::TPMUserOptionsDef() : OptionGUID(NewGUIDString()) {}

void TPMUserOptionsDef::Validate(std::vector<Text>& messages) const {
  ValidateParts(OptionPages, u"option page", messages, TextView());
  ValidateParts(Properties, u"option property", messages);
  if (OptionPages.empty()) return;
  if (Trim(OptionTitle).empty()) messages.push_back(u"Options title is blank");
  if (Trim(Category).empty()) messages.push_back(u"Options category is blank");
  if (Trim(OptionsKeyName).empty()) messages.push_back(u"Options Key Name is blank");
}

}  // namespace Orvane
