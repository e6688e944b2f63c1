/*
 * Builds the document as one growing text, without checking names or nesting. Open leaves its tag
 * unfinished, so that Close can still make it "/>"; StartLine supplies the ">" when something
 * follows. Each Open needs its Close, innermost first, as FDepth sets the indentation and marks
 * the end of the document.
 */
#include "Core/Utils/Xml/XmlTextWriter.h"

#include "Core/Utils/Xml/XmlHelper.h"

namespace Orvane {

XmlTextWriter::XmlTextWriter(const TEncoding& encoding, bool isIndented)
    : FEncoding(&encoding == &TEncoding::Utf8() ? encoding : TEncoding::Unicode()), FIsIndented(isIndented) {
  bool isUtf8 = &FEncoding == &TEncoding::Utf8();
  FText = isUtf8 ? u"<?xml version=\"1.0\" encoding=\"UTF-8\"?>"
                 : u"\uFEFF<?xml version=\"1.0\" encoding=\"UTF-16\"?>";
  if (!isIndented) FText += CrLf;
}

void XmlTextWriter::StartLine() {
  if (std::exchange(FIsTagOpen, false)) FText += u'>';
  if (FIsIndented) FText.append(CrLf).append(2 * FDepth, u' ');
}

void XmlTextWriter::Open(TextView element, const Attributes& attributes) {
  StartLine();
  FText.append(u"<").append(element);
  for (auto& [name, value] : attributes)
    FText.append(u" ").append(name).append(u"=\"").append(EscapeForXML(value, true, false)).append(u"\"");
  FIsTagOpen = true;
  FDepth++;
}

void XmlTextWriter::Close(TextView element) {
  // Lowered first, so that the end tag lines up with its start tag.
  FDepth--;
  if (std::exchange(FIsTagOpen, false)) {
    FText += u"/>";
  } else {
    StartLine();
    FText.append(u"</").append(element).append(u">");
  }
  if (FDepth == 0) FText += CrLf;
}

void XmlTextWriter::AddText(TextView element, TextView text, const Attributes& attributes) {
  Open(element, attributes);
  if (text.empty()) return Close(element);
  // Goes round StartLine, whose indentation would become part of the text. A raw CR would be read
  // as an LF, hence the number.
  FText.append(u">").append(ReplaceAll(EscapeForXML(text, false, false), u"\r", u"&#13;"));
  FText.append(u"</").append(element).append(u">");
  FIsTagOpen = false;
  FDepth--;
}

void XmlTextWriter::AddCData(TextView element, TextView text, const Attributes& attributes) {
  Open(element, attributes);
  StartLine();
  FText.append(u"<![CDATA[").append(text).append(u"]]>");
  Close(element);
}

}  // namespace Orvane
