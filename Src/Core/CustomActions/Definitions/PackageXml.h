#pragma once

#include "Core/CustomActions/Definitions/PackageDef.h"
#include "Runtime/Xml.h"

namespace Orvane {

// The elements of package files. An attribute or element that isn't there leaves what the definition has;
// what isn't known is passed over. Unknown words, and numbers that are none, raise where nothing can be made
// of them.
void ReadPackage(const TXmlNode& element, TPMUserActionPackageDef& package);
void WritePackage(const TXmlNode& element, TPMUserActionPackageDef& package);

// One action as text, and back: what editors put into the clipboard.
Text ToXML(TPMUserActionDef action);
void ReadXML(TextView xml, TPMUserActionDef& action);

}  // namespace Orvane
