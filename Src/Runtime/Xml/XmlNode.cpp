/*
 * Reads and changes a libxml2 tree through light handles. A new child is made, handed to Adopt and
 * placed by Put, which checks the place, takes the node out of where it was, links it in and
 * settles its namespaces. A node taken out is kept in Placeless rather than freed, so that handles
 * to it stay good until the content ends. A node thus belongs to the document, or is in Placeless,
 * or lies below one that is; breaking this frees it twice or never.
 */
#include "Runtime/Exceptions.h"
#include "Runtime/Xml/XmlTree.h"

#include <libxml/xpath.h>
#include <libxml/xpathInternals.h>

#include <memory>

namespace Orvane {

bool IsBlankXmlText(const xmlNode* node) {
  return node->type == XML_TEXT_NODE && xmlIsBlankNode(node);
}

bool KeepsXmlSpace(const xmlNode* element) {
  if (element->type != XML_ELEMENT_NODE) return false;
  for (const xmlAttr* attribute = element->properties; attribute; attribute = attribute->next)
    if (XmlView(attribute->name) == "space" && attribute->ns && XmlView(attribute->ns->prefix) == "xml")
      return attribute->children && XmlView(attribute->children->content) == "preserve";
  return false;
}

// Goes down to the first child, else on to the next sibling, else up until an ancestor has one.
// With b and d in a, and c in b, the order is a, b, c, d: from c it climbs to b and steps to d;
// from d it climbs to a, which is `top`, and ends. `node` must be `top` or lie below it.
xmlNode* NextXmlNode(xmlNode* node, const xmlNode* top, bool descend) {
  if (descend && node->type == XML_ELEMENT_NODE && node->children) return node->children;
  while (node != top && !node->next) node = node->parent;
  return node == top ? nullptr : node->next;
}

xmlNs* FindXmlNamespace(const xmlNode* node, const xmlChar* prefix) {
  xmlNs* found = xmlSearchNs(node->doc, const_cast<xmlNode*>(node), prefix);
  return found && !XmlView(found->href).empty() ? found : nullptr;  // xmlns="" takes the default back
}

namespace {

Bytes ToXmlBytes(TextView text) { return ToUtf8(StripInvalidXML(text)); }

// A name in its two parts.
struct XmlName {
  Bytes Prefix, Local;

  explicit XmlName(TextView name) {
    Local = ToUtf8(name);
    if (xmlValidateQName(RawXml(Local), 0) != 0)
      throw EArgumentException(Concat({u"\"", name, u"\" is no name for XML"}));
    // The check above leaves at most one colon, with a name on either side. For "x:item" it is at
    // 1: the prefix becomes "x", and erasing 2 characters leaves "item".
    size_t colon = Local.find(':');
    if (colon == Bytes::npos) return;
    Prefix = Local.substr(0, colon);
    Local.erase(0, colon + 1);
  }
  // libxml2 knows the default namespace by a null prefix, not by an empty one.
  const xmlChar* RawPrefix() const { return Prefix.empty() ? nullptr : RawXml(Prefix); }

  // What the prefix stands for there.
  xmlNs* NamespaceAt(const xmlNode* place) const {
    xmlNs* found = FindXmlNamespace(place, RawPrefix());
    if (!found && !Prefix.empty())
      throw EArgumentException(Concat({u"The namespace prefix \"", FromUtf8(Prefix), u"\" is not declared"}));
    return found;
  }
};

xmlNode* AsNode(xmlAttr* attribute) { return reinterpret_cast<xmlNode*>(attribute); }

const xmlNs* NamespaceOf(const xmlNode* node) {
  // Other kinds, such as documents, have different fields where `ns` lies, so the type is tested
  // before the read.
  bool canHave = node && (node->type == XML_ELEMENT_NODE || node->type == XML_ATTRIBUTE_NODE);
  return canHave ? node->ns : nullptr;
}

BytesView PrefixOf(const xmlNode* node) {
  const xmlNs* space = NamespaceOf(node);
  return space ? XmlView(space->prefix) : BytesView();
}

bool IsNamed(const xmlNode* node, BytesView name) {
  BytesView prefix = PrefixOf(node);
  // Prefixes are compared as written, not by their namespaces. For "x:item" and the prefix "x",
  // name[1] must be the colon and the rest from 2 on must equal the local name.
  if (prefix.empty()) return XmlView(node->name) == name;
  return name.size() > prefix.size() && name.starts_with(prefix) && name[prefix.size()] == ':' &&
         name.substr(prefix.size() + 1) == XmlView(node->name);
}

xmlAttr* FindAttribute(const xmlNode* node, TextView name) {
  if (!node || node->type != XML_ELEMENT_NODE) return nullptr;
  Bytes wanted = ToUtf8(name);
  xmlAttr* attribute = node->properties;
  while (attribute && !IsNamed(AsNode(attribute), wanted)) attribute = attribute->next;
  return attribute;
}

// For "xmlns" the empty prefix, for "xmlns:x" the prefix x, else nothing.
std::optional<Bytes> DeclaredPrefix(TextView name) {
  if (name == u"xmlns") return Bytes();
  if (name.starts_with(u"xmlns:")) return ToUtf8(name.substr(6));
  return std::nullopt;
}

xmlNs* FindDeclaration(const xmlNode* node, BytesView prefix) {
  xmlNs* declaration = node && node->type == XML_ELEMENT_NODE ? node->nsDef : nullptr;
  while (declaration && XmlView(declaration->prefix) != prefix) declaration = declaration->next;
  return declaration;
}

// Unlike the library's own functions this never joins texts, which would free the node behind a handle.
void LinkXmlNode(xmlNode* node, xmlNode* parent, xmlNode* next) {
  // The node must be unlinked by now. A null `next` puts it at the end. `prev` has to be taken
  // from `next` before the last step makes `next` point back to the node.
  node->parent = parent;
  node->next = next;
  node->prev = next ? next->prev : parent->last;
  (node->prev ? node->prev->next : parent->children) = node;
  (next ? next->prev : parent->last) = node;
}

// Gives a node that came from elsewhere the namespace that it had, declared here where it isn't yet.
template <class Node>
void KeepNamespace(Node* node, xmlNode* element) {
  if (!node->ns || XmlView(node->ns->prefix) == "xml") return;
  // The old pointer may lead to a declaration on a former ancestor, which is no longer above the
  // node. If x stood for urn:one there and stands for urn:two here, the element gets an xmlns:x of
  // its own with urn:one.
  xmlNs* here = FindXmlNamespace(element, node->ns->prefix);
  bool same = here && xmlStrEqual(here->href, node->ns->href);
  node->ns = same ? here : xmlNewNs(element, node->ns->href, node->ns->prefix);
}

void SettleXmlElements(xmlNode* top) {
  for (xmlNode* node = top; node; node = NextXmlNode(node, top)) {
    if (node->type != XML_ELEMENT_NODE) continue;
    // XPath sorts elements by these numbers, so one from the old place would sort it wrongly.
    // Without a number libxml2 compares by walking the tree.
    node->content = nullptr;  // its number in the document's order
    // An element without a namespace is written without a prefix, so it takes the default of its
    // new place. Parents come before their children in this walk, so what they declare is there to
    // be found below.
    if (!node->ns) node->ns = FindXmlNamespace(node, nullptr);
    KeepNamespace(node, node);
    for (xmlAttr* attribute = node->properties; attribute; attribute = attribute->next)
      KeepNamespace(attribute, node);
  }
}

void CheckPlace(const xmlNode* node, const xmlNode* parent) {
  bool inDocument = parent->type == XML_DOCUMENT_NODE;
  bool isElement = node->type == XML_ELEMENT_NODE;
  bool isRemark = node->type == XML_COMMENT_NODE || node->type == XML_PI_NODE;
  bool isText = node->type == XML_TEXT_NODE || node->type == XML_CDATA_SECTION_NODE;
  if (!(isElement || isRemark || (isText && !inDocument)) ||
      !(inDocument || parent->type == XML_ELEMENT_NODE))
    throw EArgumentException(u"An XML node can't be put there");
  // The root itself may move within its document; only a second element is refused.
  if (xmlNode* root = inDocument && isElement ? xmlDocGetRootElement(parent->doc) : nullptr;
      root && root != node)
    throw EArgumentException(u"An XML document has one root element");
  // This starts with `parent` itself. A node below itself would be cut off from the tree, and
  // climbing through its parents would never end.
  for (; parent; parent = parent->parent)
    if (parent == node) throw EArgumentException(u"An XML node can't be put into itself");
}

}  // namespace

TXmlNode::TXmlNode(const Ref<XmlContent>& content, _xmlNode* node) : FNode(node) {
  // A handle to nothing holds no content, so it keeps no tree alive.
  if (node) FContent = content;
}

XmlNodeType TXmlNode::Type() const {
  if (!FNode) return XmlNodeType::Nothing;
  switch (FNode->type) {
    case XML_DOCUMENT_NODE: return XmlNodeType::Document;
    case XML_DTD_NODE: return XmlNodeType::DocType;
    case XML_ATTRIBUTE_NODE: return XmlNodeType::Attribute;
    case XML_TEXT_NODE: return XmlNodeType::Text;
    case XML_CDATA_SECTION_NODE: return XmlNodeType::CData;
    case XML_COMMENT_NODE: return XmlNodeType::Comment;
    case XML_PI_NODE: return XmlNodeType::Instruction;
    default: return XmlNodeType::Element;
  }
}

Text TXmlNode::LocalName() const { return FNode ? FromUtf8(XmlView(FNode->name)) : Text(); }

Text TXmlNode::Name() const {
  BytesView prefix = PrefixOf(FNode);
  return prefix.empty() ? LocalName() : Concat({FromUtf8(prefix), u":", LocalName()});
}

int TXmlNode::Line() const { return FNode ? int(xmlGetLineNo(FNode)) : 0; }

Text TXmlNode::NamespaceUri() const {
  const xmlNs* space = NamespaceOf(FNode);
  return space ? FromUtf8(XmlView(space->href)) : Text();
}

Text TXmlNode::GetText() const {
  // Most elements have one text: that needs no copy by the library.
  const xmlNode* first = FNode && FNode->type == XML_ELEMENT_NODE ? FNode->children : nullptr;
  const bool isText = first && (first->type == XML_TEXT_NODE || first->type == XML_CDATA_SECTION_NODE);
  if (isText && !first->next) return FromUtf8(XmlView(first->content));
  std::unique_ptr<xmlChar, xmlFreeFunc> content(FNode ? xmlNodeGetContent(FNode) : nullptr, xmlFree);
  return FromUtf8(XmlView(content.get()));
}

Text TXmlNode::Xml() const { return FNode ? FromUtf8(XmlMarkup(FNode)) : Text(); }

TXmlNode TXmlNode::Parent() const { return At(FNode ? FNode->parent : nullptr); }
TXmlNode TXmlNode::NextSibling() const { return At(FNode ? FNode->next : nullptr); }

TXmlNode TXmlNode::FirstChild() const {
  // libxml2 keeps an attribute's value in child nodes. They are held back here because SetText
  // frees them, which would leave a handle to one dangling.
  bool hasNodes = FNode && (FNode->type == XML_ELEMENT_NODE || FNode->type == XML_DOCUMENT_NODE);
  return At(hasNodes ? FNode->children : nullptr);
}

std::vector<TXmlNode> TXmlNode::Children() const {
  // The list is complete before the caller sees it, so nodes may be removed while going through
  // it.
  std::vector<TXmlNode> nodes;
  for (xmlNode* node = FirstChild().FNode; node; node = node->next) nodes.push_back(At(node));
  return nodes;
}

std::vector<TXmlNode> TXmlNode::Elements(TextView name) const {
  std::vector<TXmlNode> elements;
  Bytes wanted = ToUtf8(name);
  for (xmlNode* node = FirstChild().FNode; node; node = node->next)
    if (node->type == XML_ELEMENT_NODE && (wanted.empty() || IsNamed(node, wanted)))
      elements.push_back(At(node));
  return elements;
}

TXmlNode TXmlNode::Child(TextView name) const {
  Bytes wanted = ToUtf8(name);
  xmlNode* node = FirstChild().FNode;
  while (node && !(node->type == XML_ELEMENT_NODE && IsNamed(node, wanted))) node = node->next;
  return At(node);
}

Text TXmlNode::ChildText(TextView name, TextView otherwise) const {
  // `otherwise` stands in for a missing element only; one that is there but empty gives an empty
  // text.
  TXmlNode child = Child(name);
  return child ? child.GetText() : Text(otherwise);
}

bool TXmlNode::HasAttribute(TextView name) const {
  if (auto prefix = DeclaredPrefix(name)) return FindDeclaration(FNode, *prefix);
  return FindAttribute(FNode, name);
}

Text TXmlNode::GetAttribute(TextView name, TextView otherwise) const {
  if (auto prefix = DeclaredPrefix(name)) {
    xmlNs* declaration = FindDeclaration(FNode, *prefix);
    return declaration ? FromUtf8(XmlView(declaration->href)) : Text(otherwise);
  }
  xmlAttr* attribute = FindAttribute(FNode, name);
  return attribute ? At(AsNode(attribute)).GetText() : Text(otherwise);
}

std::vector<TXmlNode> TXmlNode::Attributes() const {
  std::vector<TXmlNode> attributes;
  xmlAttr* attribute = IsElement() ? FNode->properties : nullptr;
  for (; attribute; attribute = attribute->next)
    attributes.push_back(At(AsNode(attribute)));
  return attributes;
}

std::vector<std::pair<Text, Text>> TXmlNode::Declarations() const {
  std::vector<std::pair<Text, Text>> declarations;
  for (xmlNs* declaration = IsElement() ? FNode->nsDef : nullptr; declaration;
       declaration = declaration->next)
    declarations.emplace_back(FromUtf8(XmlView(declaration->prefix)), FromUtf8(XmlView(declaration->href)));
  return declarations;
}

std::vector<TXmlNode> TXmlNode::SelectNodes(TextView xpath) const {
  if (!FNode) return {};
  XmlErrors errors;
  std::unique_ptr<xmlXPathContext, decltype(&xmlXPathFreeContext)> context(xmlXPathNewContext(FNode->doc),
                                                                           xmlXPathFreeContext);
  for (auto& [prefix, uri] : FContent->SelectionNamespaces)
    xmlXPathRegisterNs(context.get(), RawXml(ToUtf8(prefix)), RawXml(ToUtf8(uri)));
  context->node = FNode;
  std::unique_ptr<xmlXPathObject, decltype(&xmlXPathFreeObject)> result(
      xmlXPathEval(RawXml(ToUtf8(xpath)), context.get()), xmlXPathFreeObject);
  // An expression such as count(item) is valid but gives a number. Add keeps the first error, so
  // one that libxml2 reported is not overwritten.
  if (result && result->type != XPATH_NODESET) errors.Add(u"it selects no nodes", nullptr);
  if (!result || errors.HasFailed())
    throw Exception(Concat({u"Invalid XPath expression \"", xpath, u"\": ", errors.First.Reason}));

  std::vector<TXmlNode> nodes;
  for (int i = 0; i < xmlXPathNodeSetGetLength(result->nodesetval); i++) {
    xmlNode* node = result->nodesetval->nodeTab[i];
    // Namespace nodes are made for the result and freed with it, so a handle to one would dangle.
    bool isCopyOfResult = node->type == XML_NAMESPACE_DECL;
    if (!isCopyOfResult) nodes.push_back(At(node));
  }
  return nodes;
}

TXmlNode TXmlNode::SelectSingleNode(TextView xpath) const {
  std::vector<TXmlNode> nodes = SelectNodes(xpath);
  return nodes.empty() ? TXmlNode() : nodes.front();
}

_xmlNode* TXmlNode::Changeable() const {
  if (!FNode) RaiseNullReference(typeid(TXmlNode));
  return FNode;
}

TXmlNode TXmlNode::Adopt(_xmlNode* made) const {
  // The content owns the node from here on: if Put then refuses it, it is still freed in the end.
  FContent->Placeless.insert(made);
  return At(made);
}

void TXmlNode::SetAttribute(TextView name, TextView value) const {
  xmlNode* element = Changeable();
  if (auto prefix = DeclaredPrefix(name)) return Declare(*prefix, value);
  if (xmlAttr* attribute = FindAttribute(element, name))
    return At(AsNode(attribute)).SetText(value);
  if (element->type != XML_ELEMENT_NODE) throw EArgumentException(u"Only an XML element has attributes");
  XmlName parts(name);
  // An unprefixed attribute has no namespace, even where a default is declared, whereas an
  // unprefixed element takes the default.
  xmlNs* space = parts.Prefix.empty() ? nullptr : parts.NamespaceAt(element);
  xmlNewNsProp(element, space, RawXml(parts.Local), RawXml(ToXmlBytes(value)));
}

void TXmlNode::Declare(const Bytes& prefix, TextView uri) const {
  const xmlChar* rawPrefix = prefix.empty() ? nullptr : RawXml(prefix);
  xmlNs* declaration = FindDeclaration(FNode, prefix);
  if (declaration) {
    // Nodes point to the declaration itself, so it stays and only its string is replaced.
    xmlFree(const_cast<xmlChar*>(declaration->href));
    declaration->href = xmlStrdup(RawXml(ToXmlBytes(uri)));
  } else if (!xmlNewNs(FNode, RawXml(ToXmlBytes(uri)), rawPrefix)) {
    throw EArgumentException(
        Concat({u"\"", FromUtf8(prefix), u"\" can't be declared as a namespace prefix"}));
  }
  // The names below the node now mean what they would mean in a file.
  for (xmlNode* node = FNode; node; node = NextXmlNode(node, FNode)) {
    if (node->type != XML_ELEMENT_NODE) continue;
    // Looked up anew from each element, so a nearer declaration of the same prefix still wins.
    // After xmlns="" the lookup gives null, and unprefixed elements lose their namespace.
    if (prefix == PrefixOf(node)) node->ns = FindXmlNamespace(node, rawPrefix);
    for (xmlAttr* attribute = node->properties; attribute; attribute = attribute->next)
      if (attribute->ns && prefix == XmlView(attribute->ns->prefix))
        attribute->ns = FindXmlNamespace(node, rawPrefix);
  }
}

void TXmlNode::RemoveAttribute(TextView name) const {
  Changeable();
  if (xmlAttr* attribute = FindAttribute(FNode, name)) At(AsNode(attribute)).Remove();
}

void TXmlNode::SetText(TextView text) const {
  xmlNode* node = Changeable();
  Bytes content = ToXmlBytes(text);
  if (node->type == XML_ELEMENT_NODE) {
    xmlNode* only = node->children == node->last ? node->children : nullptr;
    // A lone text is changed in place, so handles to it see the new one. An empty text goes on to
    // the removal and leaves the element without children.
    if (only && only->type == XML_TEXT_NODE && !content.empty()) return At(only).SetText(text);
    for (const TXmlNode& child : Children()) child.Remove();
    if (!content.empty()) AppendText(text);
  } else if (node->type == XML_ATTRIBUTE_NODE) {
    xmlFreeNodeList(node->children);
    node->children = node->last = xmlNewDocText(node->doc, RawXml(content));
    node->children->parent = node;
  } else if (node->type != XML_DOCUMENT_NODE && node->type != XML_DTD_NODE) {
    // For these types libxml2 takes the bytes as they are. In an element it would read entity
    // references, so elements get a text node instead.
    xmlNodeSetContentLen(node, RawXml(content), int(content.size()));
  } else {
    throw EArgumentException(u"An XML document has no text outside its root element");
  }
}

TXmlNode TXmlNode::AppendElement(TextView name, TextView text) const {
  XmlName parts(name);
  // Resolved at the parent before anything is made, so an undeclared prefix raises and leaves no
  // node behind.
  xmlNs* space = parts.NamespaceAt(Changeable());
  TXmlNode element = Append(Adopt(xmlNewDocRawNode(FNode->doc, space, RawXml(parts.Local), nullptr)));
  if (!text.empty()) element.AppendText(text);
  return element;
}

TXmlNode TXmlNode::AppendElementOf(TextView namespaceUri, TextView name) const {
  XmlName parts(name);
  xmlNode* made = xmlNewDocRawNode(Changeable()->doc, nullptr, RawXml(parts.Local), nullptr);
  // Declared on the element itself, so the prefix needs no meaning at the parent. Without a uri
  // the element takes the default namespace of its place when Put settles it.
  if (!namespaceUri.empty()) made->ns = xmlNewNs(made, RawXml(ToXmlBytes(namespaceUri)), parts.RawPrefix());
  return Append(Adopt(made));
}

TXmlNode TXmlNode::AppendText(TextView text) const {
  return Append(Adopt(xmlNewDocText(Changeable()->doc, RawXml(ToXmlBytes(text)))));
}

TXmlNode TXmlNode::AppendCData(TextView text) const {
  Bytes content = ToXmlBytes(text);
  return Append(Adopt(xmlNewCDataBlock(Changeable()->doc, RawXml(content), int(content.size()))));
}

TXmlNode TXmlNode::AppendComment(TextView text) const {
  return Append(Adopt(xmlNewDocComment(Changeable()->doc, RawXml(ToXmlBytes(text)))));
}

TXmlNode TXmlNode::Put(const TXmlNode& node, _xmlNode* next) const {
  // Comes before any change, so a refusal leaves the trees as they were.
  CheckPlace(node.Changeable(), Changeable());
  // Names may be stored in a dictionary of their document, so a node can't simply change over. The
  // copy belongs to this document, which lets the second call go on; the given node stays where it
  // was.
  if (node.FNode->doc != FNode->doc) return Put(Adopt(xmlDocCopyNode(node.FNode, FNode->doc, 1)), next);
  node.Remove();
  // Remove has just put the node into this set. Once linked it is freed with its parent, so
  // leaving it here would free it twice.
  FContent->Placeless.erase(node.FNode);
  LinkXmlNode(node.FNode, FNode, next);
  // Must follow the linking, because the search for namespaces climbs through the parents.
  SettleXmlElements(node.FNode);
  return node;
}

TXmlNode TXmlNode::Append(const TXmlNode& node) const { return Put(node, nullptr); }

TXmlNode TXmlNode::MoveBefore(const TXmlNode& sibling) const {
  // Put takes the node out first, so a node given as its own `next` would be linked to itself. A
  // sibling without a parent raises, since Parent then gives nothing to put into.
  return *this == sibling ? sibling : sibling.Parent().Put(*this, sibling.FNode);
}

TXmlNode TXmlNode::Copy() const {
  if (Type() == XmlNodeType::Document) throw EArgumentException(u"An XML document can't be copied as a node");
  return Adopt(xmlDocCopyNode(Changeable(), FNode->doc, 1));
}

void TXmlNode::Remove() const {
  if (Type() == XmlNodeType::Document)
    throw EArgumentException(u"An XML document can't be removed from itself");
  // Does no harm to a node that is already out: there is nothing to unlink, and the set holds it
  // once. Put relies on this for new nodes. Namespaces declared on former ancestors can still be
  // read, as those live on in the same content.
  xmlUnlinkNode(Changeable());
  FContent->Placeless.insert(FNode);
}

}  // namespace Orvane
