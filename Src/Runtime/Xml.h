#pragma once

#include "Runtime/Object.h"
#include "Runtime/Text.h"

#include <optional>

struct _xmlNode;

namespace Orvane {

class TStream;
class XmlContent;

enum class XmlNodeType { Nothing, Document, DocType, Element, Attribute, Text, CData, Comment, Instruction };

// A place in an XML document: a light handle that is copied freely and keeps the tree alive. A node that was
// removed can still be read, and put in again.
//
// Reading from "nothing" gives nothing: empty texts, no children. So a way down a tree needs no test at every
// step: root.Child(u"paths").ChildText(u"output"). Changing nothing raises.
//
// A name has its prefix, if any: "x:item". A new element or attribute means what its name would mean if it
// were written at that place of a file. Characters that XML can't carry become blanks.
class TXmlNode {
public:
  TXmlNode() = default;
  explicit operator bool() const { return FNode != nullptr; }
  bool operator==(const TXmlNode& other) const { return FNode == other.FNode; }

  XmlNodeType Type() const;
  bool IsElement() const { return Type() == XmlNodeType::Element; }
  Text Name() const;       // with its prefix
  Text LocalName() const;  // without
  Text NamespaceUri() const;
  Text GetText() const;  // its own, and that of all nodes below it
  Text Xml() const;      // as markup, in one line
  int Line() const;      // of the text that was read, from 1

  TXmlNode Parent() const;
  TXmlNode FirstChild() const;
  TXmlNode NextSibling() const;
  std::vector<TXmlNode> Children() const;                    // of every type
  std::vector<TXmlNode> Elements(TextView name = {}) const;  // those of a name, or all
  TXmlNode Child(TextView name) const;                       // the first element of that name
  Text ChildText(TextView name, TextView otherwise = {}) const;

  // Namespace declarations ("xmlns", "xmlns:x") are read and set as attributes too, but neither listed nor
  // removed.
  bool HasAttribute(TextView name) const;
  Text GetAttribute(TextView name, TextView otherwise = {}) const;
  std::vector<TXmlNode> Attributes() const;
  std::vector<std::pair<Text, Text>> Declarations() const;  // prefix (empty for the default) and namespace
  void SetAttribute(TextView name, TextView value) const;
  void RemoveAttribute(TextView name) const;

  // XPath, with the prefixes of TXmlDocument::SetSelectionNamespaces. Raises for an invalid expression.
  std::vector<TXmlNode> SelectNodes(TextView xpath) const;
  TXmlNode SelectSingleNode(TextView xpath) const;

  void SetText(TextView text) const;  // in place of all that was in it
  TXmlNode AppendElement(TextView name, TextView text = {}) const;
  // Declares the namespace where it must.
  TXmlNode AppendElementOf(TextView namespaceUri, TextView name) const;
  TXmlNode AppendText(TextView text) const;
  TXmlNode AppendCData(TextView text) const;
  TXmlNode AppendComment(TextView text) const;

  // These give the node in its new place. It moves within its document; another document gets a copy.
  TXmlNode Append(const TXmlNode& node) const;
  TXmlNode MoveBefore(const TXmlNode& sibling) const;
  TXmlNode Copy() const;  // with all below it, and in no place yet
  void Remove() const;

private:
  friend class TXmlDocument;
  TXmlNode(const Ref<XmlContent>& content, _xmlNode* node);
  TXmlNode At(_xmlNode* node) const { return TXmlNode(FContent, node); }
  _xmlNode* Changeable() const;
  TXmlNode Adopt(_xmlNode* made) const;
  TXmlNode Put(const TXmlNode& node, _xmlNode* next) const;
  void Declare(const Bytes& prefix, TextView uri) const;

  Ref<XmlContent> FContent;
  _xmlNode* FNode = nullptr;
};

// Why a document could not be read.
struct TXmlError {
  Text Reason;
  int Line = 0, Column = 0;  // from 1
  Text SourceLine;
};

// How a document is written.
struct TXmlFormat {
  // Named in the declaration; empty is UTF-8, unnamed. A document that doesn't fit into its encoding is
  // written in UTF-8.
  Text Encoding;
  bool Declaration = false;
  std::optional<bool> Standalone;
  bool ByteOrderMark = false;
  bool Indent = false;  // each element on a line of its own
};

// An XML document. It may pass from thread to thread, and be read by several at once, but not while one
// changes it.
//
// Reading never leaves the given bytes: no DTD is loaded, and a reference to an entity of the document's own
// is an error.
class TXmlDocument : public TObject {
public:
  TXmlDocument();

  // Whether text of nothing but white space counts when a document is loaded.
  bool PreserveWhiteSpace = false;
  // As the loaded document had it; indentation is never recognised.
  TXmlFormat Format;

  // False when it can't be read: then GetParseError says why, and the document is empty.
  bool LoadText(TextView xml);  // whatever encoding it claims to have
  bool LoadBytes(BytesView xml);
  bool LoadStream(TStream& stream);
  bool LoadFile(TextView fileName);
  const TXmlError& GetParseError() const { return FParseError; }

  Text ToText() const { return ToText(Format); }
  Text ToText(const TXmlFormat& format) const;  // names no encoding
  Bytes ToBytes() const { return ToBytes(Format); }
  Bytes ToBytes(const TXmlFormat& format) const;
  void SaveFile(TextView fileName) const;

  TXmlNode Node() const;  // the document itself, which also has the comments around the root
  TXmlNode Root() const;
  TXmlNode CreateRoot(TextView name, TextView namespaceUri = {});  // in place of all there was

  // The prefixes that XPath expressions use: xmlns:a="urn:one" xmlns:b="urn:two"
  void SetSelectionNamespaces(TextView declarations);

private:
  friend class TXmlStylesheet;
  bool LoadMarked(BytesView xml, TextView fileName);
  bool Load(BytesView xml, TextView fileName, const char* encoding);
  void Clear();

  Ref<XmlContent> FContent;
  TXmlError FParseError;
};

constexpr bool IsInXML(char16_t c) {
  return c >= u' ' ? c <= 0xFFFD : c == u'\t' || c == u'\n' || c == u'\r';
}
// The same text, with a blank for every character that XML hasn't.
Text StripInvalidXML(TextView text);

}  // namespace Orvane
