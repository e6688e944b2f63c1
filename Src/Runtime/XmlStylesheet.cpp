/*
 * Passes style sheets and documents on as bare libxml2 trees, to the function that the module
 * provides and to the derived class.
 */
#include "Runtime/XmlStylesheet.h"

#include "Runtime/Module.h"
#include "Runtime/Xml/XmlTree.h"

namespace Orvane {

Ref<TXmlStylesheet> TXmlStylesheet::Read(const TXmlDocument& source) {
  return FunctionsOfModule<StylesheetFunctions>("Stylesheets").Read(source.FContent->Tree());
}

Bytes TXmlStylesheet::Transform(const TXmlDocument& document, const Parameters& parameters) const {
  return TransformTree(document.FContent->Tree(), parameters);
}

}  // namespace Orvane
