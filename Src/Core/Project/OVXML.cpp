#include "Core/Project/OVXML.h"

#include "Core/Project/StoredObjects.h"
#include "Core/Project/StoredProperties.h"
#include "Core/Serialization/SerializationRegistry.h"
#include "Core/Utils/Xml/XmlHelper.h"
#include "Runtime/NameSearch.h"
#include "Runtime/Numbers.h"

#include <algorithm>

namespace Orvane {
namespace {

constexpr TextView OVXMLRootName = u"OVXML";

// Whether texts of a type that a file names suit a property of today.
bool IsCompatible(TextView stored, const TypeInfo& declared) {
  static const std::vector<TextView> families[] = {
      {u"string", u"UTF8String", u"WideString", u"UnicodeString", u"AnsiString", u"ShortString", u"TStrings",
       u"TVariableName", u"TScriptProperty"},
      {u"Boolean", u"WordBool"},
      {u"Integer", u"Cardinal", u"Int64"},
      {u"Integer", u"TBuildVariableType"}};
  bool isText = declared.Kind == TypeKind::String || declared.Kind == TypeKind::Class;
  TextView type = isText ? TextView(u"string") : declared.Name;
  if (SameText(stored, declared.Name)) return true;
  return std::ranges::any_of(families, [&](auto& family) {
    return IsOneOf(stored, family) && IsOneOf(type, family);
  });
}

// Null for an object of an unknown class.
Ref<TSerializableObject> CreateOVXMLObject(const TXmlNode& element, const Ref<TSerializableObject>& parent,
                                           const Ref<TSerializableObject>& root) {
  const Text className = element.GetAttribute(u"Class");
  if (const ClassInfo* type = TSerializationRegistry::FindClassByClassName(className))
    return CreateStoredObject(*type, parent, root, className);
  ReportClassNotFound(className, Concat({u"class : ", className, u" not registered"}));
  return nullptr;
}

void ReadOVXMLProperty(TSerializableObject& object, const TXmlNode& element, const TOVXMLReader::TWarn& warn) {
  const Text name = object.GetRenamedProperty(element.GetAttribute(u"name"));
  const Property* property = FindStoredProperty(object, name);
  Text value = UnEscapeForXML(element.GetText());
  if (!property) {  // which known classes have lost on purpose
    if (IsOfUnknownClass(object)) KeepUnknownProperty(object, name, value);
    return;
  }
  Text type = element.GetAttribute(u"type");
  if (!IsCompatible(type, property->Type())) {
    auto convert = TSerializationRegistry::GetTypeConvertor(type, property->Type().Name);
    if (!convert) return;
    value = convert(value);
  }
  warn(element.Line(), SetStoredText(object, *property, value));
}

void ReadOVXMLObject(TSerializableObject& object, const TXmlNode& element,
                     const Ref<TSerializableObject>& root, const TOVXMLReader::TWarn& warn);

// What nobody knows is kept for the next save, as readers of present formats keep it.
void ReadOVXMLChild(TSerializableObject& parent, const TXmlNode& element,
                    const Ref<TSerializableObject>& root, const TOVXMLReader::TWarn& warn) {
  if (auto child = CreateOVXMLObject(element, &parent, root)) {
    ReadOVXMLObject(*child, element, root, warn);
    return parent.AddChildObject(child);
  }
  const Text className = element.GetAttribute(u"Class");
  warn(element.Line(), UnknownClassWarning(className));
  const Text name = TSerializationRegistry::NameOfOldClass(className);
  auto placeholder = CreatePlaceholder(name, &parent, root);
  ReadOVXMLObject(*placeholder, element, root, warn);
  AddReadObject(parent, placeholder, TNamedClass(name));
}

void ReadOVXMLObject(TSerializableObject& object, const TXmlNode& element,
                     const Ref<TSerializableObject>& root, const TOVXMLReader::TWarn& warn) {
  for (TXmlNode member = element.FirstChild(); member; member = member.NextSibling()) {
    if (!member.IsElement()) throw Exception(u"An \"Object\" may hold elements only");
    Text kind = member.Name();
    if (kind == u"Property") {
      ReadOVXMLProperty(object, member, warn);
    } else if (kind == u"CustomProperty") {
      warn(member.Line(),
           SetCustomText(object, member.GetAttribute(u"name"), UnEscapeForXML(member.GetText())));
    } else if (kind == u"Object") {
      ReadOVXMLChild(object, member, root, warn);
    }
  }
  if (element.HasAttribute(u"XMLID")) object.SetObjectID(element.GetAttribute(u"XMLID"));
  object.Loaded();
  object.SetObjectStates({});
}

}  // namespace

Ref<TSerializableObject> TOVXMLReader::ReadObject(const Ref<TSerializableObject>& root,
                                                  const Ref<TSerializableObject>& instance) {
  TXmlNode element = std::exchange(FNext, FNext.NextSibling());
  if (element.Name() != u"Object") return nullptr;
  Ref<TSerializableObject> object = instance;
  if (!instance) object = CreateOVXMLObject(element, nullptr, root);
  else if (element.GetAttribute(u"Class") != instance->GetClass().Name()) return nullptr;
  if (!object) return nullptr;
  object->SetObjectStates({TObjectState::osReading});
  object->SetRootObject(root);
  ReadOVXMLObject(*object, element, root ? root : object, FWarn);
  return object;
}

TOVXMLWriter::TOVXMLWriter(const TEncoding& encoding, bool isIndented) : FXml(encoding, isIndented) {
  FXml.Open(OVXMLRootName);
}

Bytes TOVXMLWriter::Finish() {
  FXml.Close(OVXMLRootName);
  return FXml.ToBytes();
}

void TOVXMLWriter::WriteObject(const Ref<TSerializableObject>& stored) {
  Ref<TSerializableObject> object = stored->GetImplementation();
  WritingScope writing(*object);
  if (object->GetObjectID().empty()) object->SetObjectID(NewGUIDString());
  const ClassInfo& type = object->GetClass();
  FXml.Open(u"Object", {{u"Class", type.Name()}, {u"XMLID", object->GetObjectID()}});
  for (const Property* property : type.Properties()) {
    bool isForced = property->IsStoredIfForced() && property->CanWrite();
    if (isForced || property->MustStore(*object))
      WriteValue(u"Property", property->Name(), property->Type().Name, property->Kind() == TypeKind::String,
                 GetPlainText(*object, *property));
  }
  if (auto* custom = dynamic_cast<const ICustomPropertyObject*>(object.Get())) custom->WriteProperties(*this);
  object->GetChildren([this](const Ref<TSerializableObject>& child) { WriteObject(child); });
  FXml.Close(u"Object");
}

void TOVXMLWriter::WriteProperty(const Text& name, TCustomPropType type, const Text& value, bool) {
  bool isText = type == TCustomPropType::ptString || type == TCustomPropType::ptStrings;
  WriteValue(u"CustomProperty", name, EnumInfo::Of<TCustomPropType>().NameOf(int64_t(type)), isText, value);
}

void TOVXMLWriter::WriteValue(TextView element, TextView name, TextView type, bool isText, TextView value) {
  Text escaped = EscapeValueForXML(value);
  bool hasBlanks = FindFirstOf<u' ', u'\t', u'\r', u'\n'>(escaped) != Text::npos;
  XmlTextWriter::Attributes attributes{{u"name", name}, {u"type", type}};
  if (isText) attributes.emplace_back(u"MultiValue", hasBlanks ? u"1" : u"0");
  if (hasBlanks) FXml.AddCData(element, escaped, attributes);
  else FXml.AddText(element, escaped, attributes);
}

bool TOVXMLProjectWriter::WriteToStream(const Ref<TStoredProject>& project, TStream& stream,
                                        const TEncoding& encoding, bool prettyFormat) {
  return WriteIfWhole(stream, [&] {
    TOVXMLWriter writer(encoding, prettyFormat);
    writer.WriteObject(project);
    return writer.Finish();
  });
}

}  // namespace Orvane
