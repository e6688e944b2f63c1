/*
 * Keeps the one list of XML object classes, found by title, and picks XML objects out of the
 * edited project.
 */
#include "Core/ProjectObjects/XMLObject.h"

#include "Core/ProjectObjects/ProjectObjectDesignService.h"

namespace Orvane {
namespace {

std::vector<const ClassInfo*>& XMLObjectClasses() {
  // Made at the first call and never destroyed, so classes can register during static
  // initialization and the list still exists while the program ends.
  static auto& classes = *new std::vector<const ClassInfo*>;
  return classes;
}

}  // namespace

void TPMXMLObject::Describe(ClassBuilder<TPMXMLObject>& c) {
  c.Base<TProjectObject>().StoredAs(u"xmldoc").Title(u"BaseXMLObject");
}

void TXMLObjectTypeRegistry::RegisterXMLObjectClass(const ClassInfo& type) {
  if (!GetClass(type.Title())) XMLObjectClasses().push_back(&type);
}

const std::vector<const ClassInfo*>& TXMLObjectTypeRegistry::GetClassList() { return XMLObjectClasses(); }

const ClassInfo* TXMLObjectTypeRegistry::GetClass(TextView typeName) {
  for (const ClassInfo* type : XMLObjectClasses())
    if (SameText(type->Title(), typeName)) return type;
  return nullptr;
}

// Without a design service the caller gets an empty list, not null.
Ref<TPMXMLObjectList> TXMLObjectDesignService::GetXMLObjectList(TextView types) {
  auto designed = PMProjectObjectDesignServices();
  if (!designed) return Make<TPMXMLObjectList>();
  return Make<TPMXMLObjectList>(designed->GetObjectList(Text(cXMLObject))->GetObjects(), types);
}

}  // namespace Orvane
