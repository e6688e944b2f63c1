#pragma once

#include "Core/Utils/Xml/XmlTextWriter.h"
#include "Runtime/Xml.h"

namespace Orvane {

// What the files beside a project file share: they are read and written under their lock. White space counts.
// `kind` names the file in errors.
Ref<TXmlDocument> LoadSideFile(TextView path, TextView kind);
void SaveSideFile(TextView path, TextView kind, const XmlTextWriter& content);

// The value in the first CDATA section of an element; nothing when it has none.
std::optional<Text> ReadXMLSection(const TXmlNode& element);

}  // namespace Orvane
