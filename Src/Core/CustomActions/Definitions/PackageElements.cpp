#include "Core/CustomActions/Definitions/PackageElements.h"

#include "Core/Utils/Xml/XmlHelper.h"
#include "Runtime/Numbers.h"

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

void TElementReader::Escaped(TextView name, Text& value) const {
  if (FElement.HasAttribute(name)) value = UnEscapeForXML(FElement.GetAttribute(name));
}

void TElementReader::Number(TextView name, int32_t& value) const {
  value = TryInt32(FElement.GetAttribute(name)).value_or(value);
}

void TElementReader::StrictNumber(TextView name, int32_t& value) const {
  if (FElement.HasAttribute(name)) value = TextToInt32(FElement.GetAttribute(name));
}

void TElementReader::TrueOnly(TextView name, bool& value) const {
  value = TryBool(FElement.GetAttribute(name)).value_or(value);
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
