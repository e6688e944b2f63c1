#include "Core/Project/DSLWriter.h"

#include "Core/Project/DSLLexer.h"
#include "Core/Project/StoredObjects.h"
#include "Core/Project/StoredProperties.h"
#include "Core/Serialization/SerializationRegistry.h"
#include "Core/Utils/Strings/StringLines.h"

namespace Orvane {
namespace {

// Whether the reader would take a word of the script for its end.
bool HoldsScriptEnd(TextView script) {
  using enum TDSLTokenKind;
  if (!PosText(u"endscript", script)) return false;
  Text text = Concat({u"beginscript ", script});
  TTextReader reader(text);
  TDSLLexer lexer(reader);
  for (;;) {
    TDSLTokenKind kind = lexer.Next().GetTokenKind();
    if (kind == tkEndScript || kind == tkEOF) return kind == tkEndScript;
  }
}

}  // namespace

Text TDSLWriter::Write(const Ref<TStoredProject>& project) {
  TDSLWriter writer(*project);
  writer.WriteObject(project);
  writer.FText.resize(writer.FText.size() - CrLf.size());  // the last line ends with the file
  writer.FText += project->TextBehindEnd;
  return std::move(writer.FText);
}

void TDSLWriter::WriteObject(const Ref<TSerializableObject>& stored) {
  Ref<TSerializableObject> object = stored->GetImplementation();
  WritingScope writing(*object);
  Text typeName = GetSerializeName(*object);
  if (typeName.empty()) throw Exception(Concat({u"No serializationType for ", object->GetClass().Name()}));
  try {
    WriteLine({typeName});
    WriteLine({u"begin"});
    FIndent += IndentStep;
    WriteProperties(*object);
    object->GetChildren([this](const Ref<TSerializableObject>& child) { WriteObject(child); });
    for (auto& unused : object->GetUnusedContent().Objects) WriteObject(unused);
    FIndent -= IndentStep;
    WriteLine({u"end"});
  } catch (const Exception& error) {
    throw Exception(Concat({typeName, u": ", error.Message()}));
  }
}

void TDSLWriter::WriteProperties(const TSerializableObject& object) {
  for (const Property* property : object.GetClass().Properties()) {
    std::optional<Text> value = GetStoredText(object, *property, FProject);
    if (!value) continue;
    std::erase(*value, u'\0');  // would end the whole text for its reader
    bool isScript = property->Type().Name == u"TScriptProperty" && !value->empty();
    if (isScript && !HoldsScriptEnd(Trim(*value))) WriteScript(property->Name(), *value);
    else WriteValue(property->Name(), *value);
  }
  ForEachUnknownProperty(object, [this](const Text& name, const Text& text) { WriteValue(name, text); });
  if (auto* custom = dynamic_cast<const ICustomPropertyObject*>(&object)) custom->WriteProperties(*this);
}

void TDSLWriter::WriteProperty(const Text& name, TCustomPropType, const Text& value, bool mustStore) {
  Text text = value;
  std::erase(text, u'\0');
  if (mustStore) WriteValue(Concat({CustomPropertyPrefix, name}), text);
}

// name = word, or a quoted text for each line:
//
//   name = "first line" +
//          "second line"
void TDSLWriter::WriteValue(TextView name, TextView value) {
  Text start = LowerAscii(name) + u" = ", text = EscapeString(value);
  bool hasLines = FindFirstOf<u'\r', u'\n'>(text) != Text::npos;
  bool isWord = !text.empty() && !hasLines && FindFirstOf<u' ', u'\t'>(text) == Text::npos &&
                GetKeyword(text, true) == TDSLTokenKind::tkText;
  if (isWord) return WriteLine({start, text});
  bool isFirst = true;
  SplitStr(text, [&](TextView line, bool isLast) {
    // The first line has its "+" even if a lone line break is all that follows it.
    bool goesOn = !isLast || (isFirst && hasLines);
    WriteLine({start, u"\"", line, u"\"", goesOn ? u" +" : u""});
    if (isFirst) start.assign(start.size(), u' ');
    isFirst = false;
  });
}

void TDSLWriter::WriteScript(TextView name, TextView script) {
  WriteLine({LowerAscii(name), u" >"});
  WriteLine({u"beginscript"});
  FIndent += IndentStep;
  SplitStr(Trim(script), [this](TextView line) { WriteLine({line}); });
  FIndent -= IndentStep;
  WriteLine({u"endscript"});
}

void TDSLWriter::WriteLine(std::initializer_list<TextView> parts) {
  FText.append(FIndent, u' ');
  for (TextView part : parts) FText += part;
  FText += CrLf;
}

}  // namespace Orvane
