#pragma once

#include "Core/Project/ProjectFormats.h"
#include "Core/Serialization/CustomProperties.h"
#include "Core/Utils/Xml/XmlTextWriter.h"
#include "Runtime/Xml.h"

namespace Orvane {

// The XML of objects, in which projects were kept up to version 7 and can still be exported. It names classes
// and types, so that values can be converted when the type of a property has changed since:
//
//   <OVXML>
//     <Object Class="TTarget" XMLID="{…}">
//       <Property name="Name" type="string" MultiValue="0">Build</Property>
//       <CustomProperty name="Level" type="ptInteger">6</CustomProperty>
//       <Object …>                              a child
//     </Object>
//   </OVXML>
//
// Nothing is enciphered here.

// Reads the objects of a document one after the other.
class TOVXMLReader {
public:
  using TWarn = std::function<void(int line, const Text& text)>;  // told of what the document says in vain
  explicit TOVXMLReader(const TXmlDocument& document, TWarn warn = [](int, const Text&) {})
      : FNext(document.Root().FirstChild()), FWarn(std::move(warn)) {}

  // Null behind the last object, and for an object of an unknown class. Without a root, the object is its own
  // root. A given instance is filled if it is of the next object's class.
  Ref<TSerializableObject> ReadObject(const Ref<TSerializableObject>& root = nullptr,
                                      const Ref<TSerializableObject>& instance = nullptr);

private:
  TXmlNode FNext;
  const TWarn FWarn;
};

// Writes objects one after the other.
class TOVXMLWriter : private ICustomPropertyWriter {
public:
  TOVXMLWriter(const TEncoding& encoding, bool isIndented);
  void WriteObject(const Ref<TSerializableObject>& object);
  Bytes Finish();  // the document

private:
  void WriteProperty(const Text& name, TCustomPropType type, const Text& value, bool mustStore) override;
  void WriteValue(TextView element, TextView name, TextView type, bool isText, TextView value);

  XmlTextWriter FXml;
};

class TOVXMLProjectWriter : public IProjectWriter {
public:
  bool WriteToStream(const Ref<TStoredProject>& project, TStream& stream, const TEncoding& encoding,
                     bool prettyFormat) override;
};

}  // namespace Orvane
