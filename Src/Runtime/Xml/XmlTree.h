#pragma once

// What the sources of Xml.h share: the tree as libxml2 has it. Nobody else includes this.

#include "Runtime/Xml.h"

#include <libxml/parser.h>
#include <libxml/tree.h>

#include <functional>
#include <unordered_set>

namespace Orvane {

// The tree of a document, which lives for as long as the document has it or a handle leads into it.
class XmlContent : public TObject {
public:
  ~XmlContent() override {
    for (xmlNode* node : Placeless) xmlFreeNode(node);
    xmlFreeDoc(FTree);
  }
  xmlDoc* Tree() const { return FTree; }
  void SetTree(xmlDoc* tree) {  // before there are handles
    xmlFreeDoc(FTree);
    FTree = tree;
  }

  std::unordered_set<xmlNode*> Placeless;  // removed, or not put in yet
  std::vector<std::pair<Text, Text>> SelectionNamespaces;

private:
  xmlDoc* FTree = xmlNewDoc(nullptr);
};

inline const xmlChar* RawXml(const Bytes& text) { return reinterpret_cast<const xmlChar*>(text.c_str()); }
inline BytesView XmlView(const xmlChar* text) {
  return text ? reinterpret_cast<const char*>(text) : BytesView();
}

// Documents and attributes begin with the same fields as xmlNode, and the library itself passes them as such.

bool IsBlankXmlText(const xmlNode* node);
bool KeepsXmlSpace(const xmlNode* element);  // says xml:space="preserve"

// The next one in the order of the document among `top` and all below it; without what is below `node` if so
// asked.
xmlNode* NextXmlNode(xmlNode* node, const xmlNode* top, bool descend = true);

// The namespace that a prefix stands for at a node; null for none.
xmlNs* FindXmlNamespace(const xmlNode* node, const xmlChar* prefix);

// Collects the first error that libxml2 reports on this thread meanwhile, in place of its writing to the
// terminal.
class XmlErrors {
public:
  XmlErrors();
  ~XmlErrors();
  XmlErrors(const XmlErrors&) = delete;

  // At the place where a parser is, or at none.
  void Add(Text reason, const xmlParserCtxt* parser);
  bool HasFailed() const { return !First.Reason.empty(); }

  TXmlError First;

private:
  xmlStructuredErrorFunc FOuterHandler;
  void* FOuterContext;
};

// Runs a parser that fetches nothing, and expands nothing but the five entities of XML itself. Null when it
// failed.
xmlDoc* ParseXml(XmlErrors& errors, const std::function<xmlDoc*(xmlParserCtxt*, int options)>& read);
xmlDoc* ParseXmlBytes(XmlErrors& errors, BytesView xml, const char* url, const char* encoding);

// A node with all below it. An element that stands alone declares every namespace that it may need.
Bytes XmlMarkup(const xmlNode* node);

}  // namespace Orvane
