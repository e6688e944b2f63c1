#include "Core/CustomActions/Definitions/PackageElements.h"

#include "Core/Utils/Xml/XmlHelper.h"
#include "Runtime/Numbers.h"

#include <algorithm>

namespace Orvane::ActionPackageXml {

// ---- Writing ----

void TElementWriter::Escaped(TextView name, Text& value) {
  FElement.SetAttribute(name, EscapeValueForXML(value));
}

void TElementWriter::Number(TextView name, int32_t& value) { FElement.SetAttribute(name, IntToText(value)); }

void TElementWriter::Section(TextView name, Text& value) {
  if (!value.empty()) FElement.AppendElement(name).AppendCData(EscapeValueForXML(value));
}

void TElementWriter::RawSection(TextView name, Text& value) {
  if (!value.empty()) FElement.AppendElement(name).AppendCData(value);
}

// ---- Reading ----

std::optional<Text> TElementReader::Attribute(TextView name) const {
  FAsked.emplace_back(name);
  return FElement.HasAttribute(name) ? std::optional(FElement.GetAttribute(name)) : std::nullopt;
}

void TElementReader::TellUnknownAttributes() const {
  if (!FMistakes) return;
  for (const TXmlNode& attribute : FElement.Attributes())
    if (const Text name = attribute.Name(); std::ranges::find(FAsked, name) == FAsked.end())
      FMistakes->push_back(Concat({u"line ", IntToText(FElement.Line()), u": a <", FElement.Name(),
                                   u"> has no attribute ", name}));
}

void TElementReader::Escaped(TextView name, Text& value) const {
  if (const auto text = Attribute(name)) value = UnEscapeForXML(*text);
}

void TElementReader::Number(TextView name, int32_t& value) const {
  value = TryInt32(Attribute(name).value_or(Text())).value_or(value);
}

void TElementReader::StrictNumber(TextView name, int32_t& value) const {
  if (const auto number = Attribute(name)) value = TextToInt32(*number);
}

void TElementReader::TrueOnly(TextView name, bool& value) const {
  value = TryBool(Attribute(name).value_or(Text())).value_or(value);
}

// People also write the text without a CDATA section.
static Text SectionOf(const TXmlNode& element) {
  const bool isPlain = element.Children().size() == 1 && element.FirstChild().Type() == XmlNodeType::Text;
  return isPlain ? Text(Trim(element.GetText())) : CDataOf(element);
}

void TElementReader::Section(TextView name, Text& value) const {
  if (auto element = FElement.Child(name)) value = UnEscapeForXML(SectionOf(element));
}

void TElementReader::RawSection(TextView name, Text& value) const {
  if (auto element = FElement.Child(name)) value = SectionOf(element);
}

}  // namespace Orvane::ActionPackageXml
