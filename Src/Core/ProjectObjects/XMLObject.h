#pragma once

#include "Core/ProjectObjects/ObjectsOfKind.h"
#include "Runtime/Xml.h"

namespace Orvane {

inline constexpr TextView cXMLObject = u"XMLObject";  // the category

// An XML document that actions and scripts of a project share. Files hold its name alone.
class TPMXMLObject : public TProjectObject {
public:
  static void Describe(ClassBuilder<TPMXMLObject>& c);

  Text GetCategory() const override { return Text(cXMLObject); }
  Text TypeName() const { return GetClass().Title(); }

  const Ref<TXmlDocument>& GetXMLObject() const { return FXMLObject; }  // null until one is set
  void SetXMLObject(Ref<TXmlDocument> document) { FXMLObject = std::move(document); }
  const Text& GetSourceFile() const { return FSourceFile; }
  void SetSourceFile(const Text& fileName) { FSourceFile = fileName; }

private:
  Ref<TXmlDocument> FXMLObject;
  Text FSourceFile;
};

using TPMXMLObjectList = TObjectsOfKind<TPMXMLObject>;

// The classes of XML objects, by the names of their types. Of two with one name the first counts.
struct TXMLObjectTypeRegistry {
  static void RegisterXMLObjectClass(const ClassInfo& type);
  static const std::vector<const ClassInfo*>& GetClassList();
  static const ClassInfo* GetClass(TextView typeName);  // null: there is none
};

struct TXMLObjectDesignService {
  // Those of the project that is being edited; see TObjectsOfKind for the types.
  static Ref<TPMXMLObjectList> GetXMLObjectList(TextView types);
};

}  // namespace Orvane
