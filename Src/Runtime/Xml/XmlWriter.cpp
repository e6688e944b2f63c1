/*
 * Turns libxml2 trees into XML, as text or as bytes in a chosen encoding. The entry points at the
 * end create a MarkupWriter, whose WriteNode chooses by node type and comes back to itself through
 * WriteElement and WriteContent, while all parts append to the one buffer `Out`. The XML
 * declaration is built apart from the markup, since it names an encoding that ToBytes settles only
 * after trying it. Conversion to that encoding comes last, over declaration and markup together.
 */
#include "Runtime/Exceptions.h"
#include "Runtime/FileSystem.h"
#include "Runtime/Streams.h"
#include "Runtime/Xml/XmlTree.h"

#include <unicode/ucnv.h>

#include <memory>

// The library's own writer turns every CR into "&#13;", and so each line break of ours into garbage.

namespace Orvane {
namespace {

constexpr BytesView XmlLineBreak = "\r\n";

// Serves for one piece of markup: `Out` only grows, and the functions below move it away when they
// are done. `FTop` is the element that must carry the namespaces it inherits, or null for a whole
// document, where nothing is inherited from outside.
class MarkupWriter {
public:
  MarkupWriter(bool indent, const xmlNode* top) : FIndent(indent), FTop(top) {}
  void WriteNode(const xmlNode* node, int depth = 0);
  Bytes Out;

private:
  void WriteElement(const xmlNode* element, int depth);
  void WriteContent(const xmlNode* element, int depth);
  void WriteAttribute(const xmlAttr* attribute);
  void WriteDeclarations(const xmlNode* element);
  void WriteDeclaration(const xmlNs* declaration);
  void WriteDocumentType(const xmlNode* node);
  void WriteName(const xmlChar* name, const xmlNs* space);
  void WriteAttributeValue(BytesView value);
  void WriteText(BytesView text);
  void WriteBroken(BytesView text, BytesView forbidden, BytesView gap);
  void BreakLine(int depth) { Out.append(XmlLineBreak).append(size_t(depth), '\t'); }

  bool FIndent;
  const xmlNode* FTop;
};

// Elements, document types and attributes must be dealt with before `content` is read: xmlAttr and
// xmlDtd share only their first fields with xmlNode, and `content` isn't among them.
void MarkupWriter::WriteNode(const xmlNode* node, int depth) {
  if (node->type == XML_ELEMENT_NODE) return WriteElement(node, depth);
  if (node->type == XML_DTD_NODE) return WriteDocumentType(node);
  if (node->type == XML_ATTRIBUTE_NODE) return WriteAttribute(reinterpret_cast<const xmlAttr*>(node));
  BytesView content = XmlView(node->content);
  switch (node->type) {
    case XML_TEXT_NODE: return WriteText(content);
    case XML_CDATA_SECTION_NODE:
      Out += "<![CDATA[";
      // The text survives the split: `a]]>b` becomes `<![CDATA[a]]]]><![CDATA[>b]]>`, which reads
      // as two sections that together hold the same characters.
      WriteBroken(content, "]]>", "]]><![CDATA[");
      Out += "]]>";
      return;
    case XML_COMMENT_NODE:
      Out += "<!--";
      WriteBroken(content, "--", " ");
      // A hyphen at the end would form `--->`, which isn't allowed, so a blank parts it from the
      // closing sign.
      Out += content.ends_with('-') ? " -->" : "-->";
      return;
    case XML_PI_NODE:
      Out.append("<?").append(XmlView(node->name));
      if (!content.empty()) Out += ' ';
      WriteBroken(content, "?>", " ");
      Out += "?>";
      return;
    default: return;
  }
}

// An element without child nodes gets the short form, `<a/>`. One that holds only blank text does
// have a child and keeps both of its tags.
void MarkupWriter::WriteElement(const xmlNode* element, int depth) {
  Out += '<';
  WriteName(element->name, element->ns);
  WriteDeclarations(element);
  for (const xmlAttr* attribute = element->properties; attribute; attribute = attribute->next) {
    Out += ' ';
    WriteAttribute(attribute);
  }
  if (!element->children) {
    Out += "/>";
    return;
  }
  Out += '>';
  WriteContent(element, depth);
  Out += "</";
  WriteName(element->name, element->ns);
  Out += '>';
}

// Lines are only broken where no text is, for there a line break would become part of it.
bool CanBreakLines(const xmlNode* element) {
  if (KeepsXmlSpace(element)) return false;
  bool hasNodes = false;
  for (const xmlNode* child = element->children; child; child = child->next) {
    // Blank text doesn't stand in the way of line breaks, as WriteContent leaves it out when it
    // breaks lines.
    if (IsBlankXmlText(child)) continue;
    if (child->type == XML_TEXT_NODE || child->type == XML_CDATA_SECTION_NODE) return false;
    hasNodes = true;
  }
  // False for an element with nothing but blank text, which is its whole content and would
  // otherwise be dropped.
  return hasNodes;
}

// The choice is made once for all children, so `<p>a<b/></p>` stays on one line, though the
// content of `b` is judged anew. Old indentation is skipped lest it add to the new. At depth 0
// each child gets a line with one tab, and the end tag a line without any.
void MarkupWriter::WriteContent(const xmlNode* element, int depth) {
  bool breakLines = FIndent && CanBreakLines(element);
  for (const xmlNode* child = element->children; child; child = child->next) {
    if (breakLines && IsBlankXmlText(child)) continue;
    if (breakLines) BreakLine(depth + 1);
    WriteNode(child, depth + 1);
  }
  if (breakLines) BreakLine(depth);
}

// Writes no blank in front, since XmlMarkup may be asked for an attribute alone; WriteElement puts
// it there. Without a value node the result is `name=""`.
void MarkupWriter::WriteAttribute(const xmlAttr* attribute) {
  WriteName(attribute->name, attribute->ns);
  WriteAttributeValue(attribute->children ? XmlView(attribute->children->content) : BytesView());
}

void MarkupWriter::WriteDeclarations(const xmlNode* element) {
  if (element == FTop) {  // what was declared further up is needed here
    // The list is an array that ends with a null pointer, or null when there are no namespaces.
    // Only the array is freed here; the declarations in it belong to the tree.
    std::unique_ptr<xmlNs*, xmlFreeFunc> all(xmlGetNsList(element->doc, element), xmlFree);
    for (xmlNs** each = all.get(); each && *each; each++) WriteDeclaration(*each);
    return;
  }
  for (const xmlNs* declaration = element->nsDef; declaration; declaration = declaration->next) {
    // Nodes that came from elsewhere often declare again what the nodes around them do.
    const xmlNs* outer = element->parent ? FindXmlNamespace(element->parent, declaration->prefix) : nullptr;
    // The prefix alone doesn't decide: when `a` means something else outside, the declaration is
    // needed, or the names in this element would change their namespace.
    if (!outer || !xmlStrEqual(outer->href, declaration->href)) WriteDeclaration(declaration);
  }
}

// A null prefix stands for the default namespace, written as `xmlns="..."`.
void MarkupWriter::WriteDeclaration(const xmlNs* declaration) {
  Out += declaration->prefix ? " xmlns:" : " xmlns";
  Out += XmlView(declaration->prefix);
  WriteAttributeValue(XmlView(declaration->href));
}

// The library writes this node itself, with the declarations inside it, so none of the escapes
// below are applied here.
void MarkupWriter::WriteDocumentType(const xmlNode* node) {
  std::unique_ptr<xmlBuffer, decltype(&xmlBufferFree)> buffer(xmlBufferCreate(), xmlBufferFree);
  xmlNodeDump(buffer.get(), node->doc, const_cast<xmlNode*>(node), 0, 0);
  Out += XmlView(xmlBufferContent(buffer.get()));
}

void MarkupWriter::WriteName(const xmlChar* name, const xmlNs* space) {
  if (space && space->prefix) Out.append(XmlView(space->prefix)) += ':';
  Out += XmlView(name);
}

// Line breaks and tabs would be read as blanks.
void MarkupWriter::WriteAttributeValue(BytesView value) {
  Out += "=\"";
  // Going byte by byte is enough for UTF-8, because all bytes of its longer characters lie above
  // those tested here. Each character is replaced once, so the `&` of an escape isn't escaped
  // again.
  for (char c : value) {
    switch (c) {
      case '&': Out += "&amp;"; break;
      case '<': Out += "&lt;"; break;
      case '>': Out += "&gt;"; break;
      case '"': Out += "&quot;"; break;
      case '\t': Out += "&#9;"; break;
      case '\n': Out += "&#10;"; break;
      case '\r': Out += "&#13;"; break;
      default: Out += c;
    }
  }
  Out += '"';
}

// Readers turn CR LF into LF, which is meant, and a single CR too, which isn't: so a single CR is escaped.
void MarkupWriter::WriteText(BytesView text) {
  for (size_t i = 0; i < text.size(); i++) {
    switch (char c = text[i]) {
      case '&': Out += "&amp;"; break;
      case '<': Out += "&lt;"; break;
      case '>': Out += "&gt;"; break;
      // `a\r\nb\rc` becomes `a\r\nb&#13;c`. For a CR at the very end `i + 1` equals the size,
      // which substr allows: it gives an empty view, and the CR is escaped.
      case '\r': Out += text.substr(i + 1, 1) == "\n" ? "\r" : "&#13;"; break;
      default: Out += c;
    }
  }
}

// Writes a comment, a CDATA section or an instruction. `forbidden` would end it, so `gap` is put before its last
// character.
void MarkupWriter::WriteBroken(BytesView text, BytesView forbidden, BytesView gap) {
  size_t from = 0;
  for (size_t at; (at = text.find(forbidden, from)) != BytesView::npos;) {
    size_t end = at + forbidden.size() - 1;
    Out.append(text.substr(from, end - from)).append(gap);
    // The search goes on at the character behind the gap, since that may begin the next match:
    // with `--` and a blank, `---` becomes `- - -`.
    from = end;
  }
  Out += text.substr(from);
}

// Nothing when the encoding isn't known or lacks a character.
std::optional<Bytes> EncodeAs(const Bytes& encoding, TextView text) {
  UErrorCode error = U_ZERO_ERROR;
  std::unique_ptr<UConverter, decltype(&ucnv_close)> converter(ucnv_open(encoding.c_str(), &error),
                                                               ucnv_close);
  if (U_FAILURE(error)) return std::nullopt;
  // By default ICU puts a substitute for a character that the encoding lacks and reports no
  // failure. Stopping makes it an error, on which ToBytes relies to turn to UTF-8.
  ucnv_setFromUCallBack(converter.get(), UCNV_FROM_U_CALLBACK_STOP, nullptr, nullptr, nullptr, &error);
  // Room for the worst case, so that one call is enough; the surplus is cut off below.
  Bytes bytes(size_t(UCNV_GET_MAX_BYTES_FOR_STRING(text.size(), ucnv_getMaxCharSize(converter.get()))), '\0');
  int32_t length = ucnv_fromUChars(converter.get(), bytes.data(), int32_t(bytes.size()), text.data(),
                                   int32_t(text.size()), &error);
  if (U_FAILURE(error)) return std::nullopt;
  bytes.resize(size_t(length));
  return bytes;
}

// An empty `encoding` leaves that part out, and `Standalone` has three states: unset writes
// nothing, otherwise yes or no. The order of version, encoding and standalone is fixed by XML.
Bytes XmlDeclaration(const xmlDoc* document, const TXmlFormat& format, BytesView encoding) {
  if (!format.Declaration) return {};
  Bytes declaration =
      "<?xml version=\"" + Bytes(document->version ? XmlView(document->version) : "1.0") + '"';
  if (!encoding.empty()) declaration.append(" encoding=\"").append(encoding) += '"';
  if (format.Standalone) declaration += *format.Standalone ? " standalone=\"yes\"" : " standalone=\"no\"";
  return declaration.append("?>").append(XmlLineBreak);
}

// Every node at the top ends with a line break, whether or not `indent` is set.
Bytes MarkupOfDocument(const xmlDoc* document, bool indent) {
  MarkupWriter writer(indent, nullptr);
  for (const xmlNode* node = document->children; node; node = node->next) {
    writer.WriteNode(node);
    writer.Out += XmlLineBreak;
  }
  return std::move(writer.Out);
}

}  // namespace

Bytes XmlMarkup(const xmlNode* node) {
  if (node->type == XML_DOCUMENT_NODE) return MarkupOfDocument(node->doc, false);
  // The node is its own top, so the markup of a part can be read without the elements around it.
  MarkupWriter writer(false, node);
  writer.WriteNode(node);
  return std::move(writer.Out);
}

// A text in memory has no encoding yet, so the declaration names none.
Text TXmlDocument::ToText(const TXmlFormat& format) const {
  return FromUtf8(XmlDeclaration(FContent->Tree(), format, {}) +
                  MarkupOfDocument(FContent->Tree(), format.Indent));
}

Bytes TXmlDocument::ToBytes(const TXmlFormat& format) const {
  // ToText isn't used here, because the declaration depends on which of the encodings below
  // succeeds.
  Bytes markup = MarkupOfDocument(FContent->Tree(), format.Indent);
  Bytes encoding = ToUtf8(UpperAscii(format.Encoding));
  if (encoding == "UTF-16") {
    const TEncoding& unicode = TEncoding::Unicode();
    bool mark = format.ByteOrderMark || !format.Declaration;  // one of them must tell readers
    return Bytes(mark ? unicode.Preamble() : BytesView()) +
           unicode.GetBytes(FromUtf8(XmlDeclaration(FContent->Tree(), format, encoding) + markup));
  }
  // Without a declaration readers couldn't learn of another encoding, so UTF-8 is used then. It is
  // also what remains when EncodeAs gives nothing: a euro sign under ISO-8859-1 leads to UTF-8
  // bytes, and the declaration below says UTF-8 too.
  if (format.Declaration && !encoding.empty() && encoding != "UTF-8")
    if (auto encoded = EncodeAs(
            encoding, FromUtf8(XmlDeclaration(FContent->Tree(), format, ToUtf8(format.Encoding)) + markup)))
      return *encoded;
  Bytes mark(format.ByteOrderMark ? TEncoding::Utf8().Preamble() : BytesView());
  return mark + XmlDeclaration(FContent->Tree(), format, encoding.empty() ? "" : "UTF-8") + markup;
}

void TXmlDocument::SaveFile(TextView fileName) const { FileSystem::Save(fileName, ToBytes()); }

}  // namespace Orvane
