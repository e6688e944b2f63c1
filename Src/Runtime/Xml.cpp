/*
 * Reads XML from text, bytes, streams and files into libxml2 trees, and hands out handles into
 * them. The ways of loading meet in Load, which swaps in fresh content, parses, and takes over the
 * tree and its format only when that went well. Handles made earlier share the old content, so
 * they go on leading into the tree they came from.
 */
#include "Runtime/Xml.h"

#include "Runtime/Exceptions.h"
#include "Runtime/FileSystem.h"
#include "Runtime/NativePath.h"
#include "Runtime/Streams.h"
#include "Runtime/Xml/XmlTree.h"

#include <libxml/xpath.h>

namespace Orvane {

namespace {

void DropBlankTexts(xmlDoc* document) {
  xmlNode* root = xmlDocGetRootElement(document);
  for (xmlNode *node = root, *next; node; node = next) {
    // The successor is fetched before the node may be freed. Nothing below an element with
    // xml:space="preserve" is visited, so its blanks stay, even under a nested "default".
    next = NextXmlNode(node, root, !KeepsXmlSpace(node));
    if (!IsBlankXmlText(node)) continue;
    xmlUnlinkNode(node);
    xmlFreeNode(node);
  }
}

// What the library says about the declaration in one number.
constexpr int NoXmlDeclaration = -1;
constexpr int NothingOnStandalone = -2;

TXmlFormat FormatOf(const xmlDoc* document) {
  TXmlFormat format;
  format.Declaration = document->standalone != NoXmlDeclaration;
  // A value of 1 becomes true and 0 false; -2 leaves Standalone unset.
  if (format.Declaration && document->standalone != NothingOnStandalone)
    format.Standalone = document->standalone == 1;
  format.Encoding = FromUtf8(XmlView(document->encoding));
  return format;
}

}  // namespace

TXmlDocument::TXmlDocument() : FContent(Make<XmlContent>()) {}

bool TXmlDocument::Load(BytesView xml, TextView fileName, const char* encoding) {
  Clear();  // first, so that there is room for the next
  XmlErrors errors;
  xmlDoc* tree =
      ParseXmlBytes(errors, xml, fileName.empty() ? nullptr : ToNativePath(fileName).c_str(), encoding);
  FParseError = errors.First;
  if (!tree) return false;
  FContent->SetTree(tree);
  Format = FormatOf(tree);
  if (!PreserveWhiteSpace) DropBlankTexts(tree);
  xmlXPathOrderDocElems(tree);  // else XPath walks from node to node to learn which comes first
  return true;
}

void TXmlDocument::Clear() {
  // New content rather than an emptied one, since handles may still lead into the old tree. The
  // selection namespaces move over, so they outlast a load.
  auto empty = Make<XmlContent>();
  empty->SelectionNamespaces = FContent->SelectionNamespaces;
  FContent = empty;
}

bool TXmlDocument::LoadMarked(BytesView xml, TextView fileName) {
  const TEncoding* marked = TEncoding::OfPreamble(xml);
  bool isUtf16 = marked && marked != &TEncoding::Utf8();  // which we decode much quicker than the library
  if (!(isUtf16 ? Load(ToUtf8(marked->GetString(xml)), fileName, "UTF-8") : Load(xml, fileName, nullptr)))
    return false;
  // The changes to Format follow Load because it replaces Format as a whole.
  Format.ByteOrderMark = marked;
  if (isUtf16) Format.Encoding = u"UTF-16";
  return true;
}

bool TXmlDocument::LoadText(TextView xml) { return Load(ToUtf8(xml), {}, "UTF-8"); }
bool TXmlDocument::LoadBytes(BytesView xml) { return LoadMarked(xml, {}); }
bool TXmlDocument::LoadStream(TStream& stream) { return LoadBytes(stream.ReadToEnd()); }

bool TXmlDocument::LoadFile(TextView fileName) {
  try {
    return LoadMarked(FileSystem::ReadFile(fileName), fileName);
  } catch (const EOSError& error) {
    Clear();
    FParseError = {error.Message()};
    return false;
  }
}

TXmlNode TXmlDocument::Node() const {
  return TXmlNode(FContent, reinterpret_cast<xmlNode*>(FContent->Tree()));
}
TXmlNode TXmlDocument::Root() const { return TXmlNode(FContent, xmlDocGetRootElement(FContent->Tree())); }

TXmlNode TXmlDocument::CreateRoot(TextView name, TextView namespaceUri) {
  for (const TXmlNode& node : Node().Children()) node.Remove();
  return Node().AppendElementOf(namespaceUri, name);
}

void TXmlDocument::SetSelectionNamespaces(TextView declarations) {
  // The declarations become attributes of a throwaway element, so the parser checks them. A
  // failure leaves the former ones in place.
  auto element = Make<TXmlDocument>();
  if (!element->LoadText(Concat({u"<x ", declarations, u"/>"})))
    throw EArgumentException(
        Concat({u"Invalid namespaces for selections: ", element->GetParseError().Reason}));
  FContent->SelectionNamespaces = element->Root().Declarations();
}

Text StripInvalidXML(TextView text) {
  Text valid(text);
  for (char16_t& c : valid)
    if (!IsInXML(c)) c = u' ';
  return valid;
}

}  // namespace Orvane
