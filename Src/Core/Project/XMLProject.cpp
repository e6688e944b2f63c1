/*
 * Reads and writes projects as XML, with an element for each object and each property. TXMLReader
 * walks the tree from the project down: ReadObject sorts members into properties and children, and
 * ReadChild creates, fills and then attaches a child, calling ReadObject again. When the tree is
 * done, TReadObjects checks the project as a whole. TXMLWriter goes the same way back, properties
 * before children, and also writes what the project couldn't use when it was read. Both live for
 * one document, since they hold its state.
 */
#include "Core/Project/XMLProject.h"

#include "Core/Project/ReadObjects.h"
#include "Core/Project/StoredObjects.h"
#include "Core/Project/StoredProperties.h"
#include "Core/Serialization/CustomProperties.h"
#include "Core/Serialization/SerializationRegistry.h"
#include "Core/Utils/Xml/XmlHelper.h"
#include "Core/Utils/Xml/XmlTextWriter.h"
#include "Runtime/Numbers.h"
#include "Runtime/Path.h"

#include <list>

namespace Orvane {
namespace {

constexpr TextView XMLRootName = u"pellmar";
constexpr TextView XMLExtension = u".pmx8";

// The name of an object or a property.
Text StoredNameOf(const TXmlNode& element) {
  if (!element.IsElement())
    throw Exception(
        Concat({u"Invalid project file: \"", element.Parent().Name(), u"\" may hold elements only"}));
  return LowerAscii(UnEscapeXMLName(element.Name()));
}

bool HasElements(const TXmlNode& element) {
  for (TXmlNode child = element.FirstChild(); child; child = child.NextSibling())
    if (child.IsElement()) return true;
  return false;
}

// The blanks of a file that is indented are none, unless a section keeps them.
bool HasOwnText(const TXmlNode& element) {
  // Two blanks as plain text are no text of their own, but two blanks in a CDATA section are.
  const TXmlNode first = element.FirstChild();
  return first && (first.Type() == XmlNodeType::CData || !Trim(element.GetText()).empty());
}

class TXMLReader {
public:
  explicit TXMLReader(std::function<void(int line, const Text& text)> warn) : FWarn(std::move(warn)) {}
  Ref<TStoredProject> Deserialize(const TXmlDocument& document);

private:
  void ReadObject(TSerializableObject& object, const TXmlNode& element);
  static bool IsProperty(const TSerializableObject& object, const TXmlNode& element, const Text& name);
  void ReadChild(TSerializableObject& parent, const TXmlNode& element, const Text& name);

  const std::function<void(int line, const Text& text)> FWarn;
  // Every object gets this as its root, and setting properties asks it for the algorithm, so it
  // must be set before the first ReadObject.
  Ref<TStoredProject> FProject;
  TReadObjects FObjects;
};

Ref<TStoredProject> TXMLReader::Deserialize(const TXmlDocument& document) {
  TXmlNode element = document.Root().FirstChild();
  if (!SameText(document.Root().Name(), XMLRootName) || !element) throw Exception(u"Invalid project file");
  Text name = StoredNameOf(element);
  const ClassInfo* type = TSerializationRegistry::FindClass(name);
  if (!type) ReportClassNotFound(name, u"class not found for : " + name);
  FProject = type ? Cast<TStoredProject>(type->Create()) : nullptr;
  // The project itself can have no placeholder: when the host goes on without the class, the load
  // still ends here.
  if (!FProject) throw Exception(Concat({u"Invalid project file: \"", name, u"\" is no project"}));
  FProject->SetObjectStates({TObjectState::osReading});
  ReadObject(*FProject, element);
  FObjects.Check(*FProject, FWarn);
  return FProject;
}

void TXMLReader::ReadObject(TSerializableObject& object, const TXmlNode& element) {
  // A list, because adding to it leaves the earlier names where they are.
  std::list<Text> names;  // `read` refers to them
  TReadProperties read;
  auto setProperties = [&] { read.SetTo(object, FProject->GetCryptoAlgorithm(), FWarn); };
  for (TXmlNode member = element.FirstChild(); member; member = member.NextSibling()) {
    const Text& name = names.emplace_back(StoredNameOf(member));
    if (IsProperty(object, member, name)) {
      read.Add(member.Line(), name, UnEscapeForXML(member.GetText()));
    } else {
      // What stands before a child is set before the child is made, so the child meets a parent
      // with these values. SetTo empties the collection, so each call sets only what has come
      // since the last one.
      setProperties();
      ReadChild(object, member, name);
    }
  }
  setProperties();
  // Loaded comes after all properties and children, and while the object is still in its reading
  // state. Children have had their own call by then.
  if (element.FirstChild()) object.Loaded();  // an empty element is an object as it was made
  object.SetObjectStates({});
}

// Only the name tells whether an element is a property. An unknown name is one, unless the element looks like
// an object: a misspelt one may be called like a class.
bool TXMLReader::IsProperty(const TSerializableObject& object, const TXmlNode& element, const Text& name) {
  if (name.starts_with(CustomPropertyPrefix) || FindStoredProperty(object, name)) return true;
  const bool isObject = TSerializationRegistry::FindClass(name) || name.find(u'.') != Text::npos;
  // With names that are no known property, <foo/> is a property, <foo><bar/></foo> an object,
  // <a.b/> an object and <a.b>6</a.b> a property.
  return !HasElements(element) && (!isObject || HasOwnText(element));
}

void TXMLReader::ReadChild(TSerializableObject& parent, const TXmlNode& element, const Text& name) {
  const Text place = Concat({u"line ", IntToText(element.Line()), u": "});
  const TNamedClass named(name);
  auto child = CreateNamedObject(named, &parent, FProject, place);
  if (!named.Class) FWarn(element.Line(), UnknownClassWarning(name));
  // The child is filled before its parent gets it, so AddChildObject sees its final values.
  ReadObject(*child, element);
  FWarn(element.Line(), AddReadObject(parent, child, named));
  // This must follow AddReadObject: the list holds a reference of its own, and with it the count
  // would say that the parent had taken the child.
  FObjects.Add(child, element.Line());
}

// The base is private because custom properties call back only through the reference that
// WriteObject hands out.
class TXMLWriter : private ICustomPropertyWriter {
public:
  TXMLWriter(const TStoredProject& project, const TEncoding& encoding, bool isIndented)
      : FProject(project), FXml(encoding, isIndented) {}
  Bytes Write(const Ref<TStoredProject>& project);

private:
  void WriteObject(const Ref<TSerializableObject>& stored);
  void WriteProperty(const Text& name, TCustomPropType type, const Text& value, bool mustStore) override;
  void WriteProperty(const Property& property, TextView value);
  void WriteValue(TextView name, TextView escaped, bool asCData);

  const TStoredProject& FProject;
  XmlTextWriter FXml;
};

Bytes TXMLWriter::Write(const Ref<TStoredProject>& project) {
  FXml.Open(XMLRootName);
  WriteObject(project);
  FXml.Close(XMLRootName);
  return FXml.ToBytes();
}

void TXMLWriter::WriteObject(const Ref<TSerializableObject>& stored) {
  Ref<TSerializableObject> object = stored->GetImplementation();
  // The scope ends the writing state on an exception, too, so a failed save doesn't leave the
  // object in it.
  WritingScope writing(*object);
  Text name = GetSerializeName(*object);
  if (name.empty()) throw Exception(u"No SerializeName for " + object->GetClass().Name());
  name = EscapeXMLName(name);
  FXml.Open(name);
  // Properties go before the children, so that the reader can set them all in one go before it
  // makes the first child.
  for (const Property* property : object->GetClass().Properties())
    if (auto value = GetStoredText(*object, *property, FProject)) WriteProperty(*property, *value);
  // A section makes HasOwnText true, so a text under a name that looks like an object, such as
  // a.b, is read as a property again. It also keeps blanks.
  ForEachUnknownProperty(*object, [this](const Text& name, const Text& text) {
    WriteValue(name, EscapeValueForXML(text), true);
  });
  if (auto* custom = dynamic_cast<const ICustomPropertyObject*>(object.Get())) custom->WriteProperties(*this);
  object->GetChildren([this](const Ref<TSerializableObject>& child) { WriteObject(child); });
  // Objects that their parent had no use for follow its children, wherever they stood in the file.
  for (auto& unused : object->GetUnusedContent().Objects) WriteObject(unused);
  FXml.Close(name);
}

void TXMLWriter::WriteProperty(const Property& property, TextView value) {
  // The value is escaped even where it goes into a section, because the reader unescapes the text
  // of every property.
  Text escaped = EscapeValueForXML(value);
  bool hasBlanks = FindFirstOf<u' ', u'\t', u'\r', u'\n'>(escaped) != Text::npos;
  // "Build" is written as plain text, "Build all" as a section. Scripts get a section whatever
  // they hold.
  WriteValue(property.Name(), escaped, hasBlanks || property.Type().Name == u"TScriptProperty");
}

void TXMLWriter::WriteProperty(const Text& name, TCustomPropType type, const Text& value, bool mustStore) {
  // Only texts may be left out; a custom property of another type is written even when it needn't
  // be.
  if (type == TCustomPropType::ptString && !mustStore) return;
  Text escaped = EscapeValueForXML(value);
  bool isBlank = !escaped.empty() && Trim(escaped).empty();  // which only a section keeps
  // Unlike declared properties, "a b" stays plain text here; a value of blanks alone or one with a
  // line break gets a section.
  WriteValue(Concat({CustomPropertyPrefix, name}), escaped,
             isBlank || FindFirstOf<u'\r', u'\n'>(escaped) != Text::npos);
}

void TXMLWriter::WriteValue(TextView name, TextView escaped, bool asCData) {
  // Lower case comes first, so that it can't touch what the escaping adds. StoredNameOf undoes the
  // escaping before it lowers the name.
  Text element = EscapeXMLName(LowerAscii(name));
  if (asCData) FXml.AddCData(element, escaped);
  else FXml.AddText(element, escaped);
}

}  // namespace

Ref<TStoredProject> TXMLProjectReader::LoadFromStream(TStream& stream) {
  auto warn = [this](int line, const Text& text) { Warn(line, text); };
  return TXMLReader(warn).Deserialize(*ReadXMLDoc(stream));
}

bool TXMLProjectWriter::WriteToFile(const Ref<TStoredProject>& project, TextView fileName,
                                    const TEncoding& encoding) {
  // "build.xml" becomes "build.pmx8", while "build.PMX8" keeps its spelling.
  bool isNamedSo = SameText(Path::Extension(fileName), XMLExtension);
  return IProjectWriter::WriteToFile(
      project, isNamedSo ? Text(fileName) : Path::ChangeExtension(fileName, XMLExtension), encoding);
}

bool TXMLProjectWriter::WriteToStream(const Ref<TStoredProject>& project, TStream& stream,
                                      const TEncoding& encoding, bool prettyFormat) {
  // An object without a stored name makes the writer throw: the answer is then false, and the
  // stream has got nothing.
  return WriteIfWhole(stream, [&] {
    return TXMLWriter(*project, encoding, prettyFormat).Write(project);
  });
}

}  // namespace Orvane
