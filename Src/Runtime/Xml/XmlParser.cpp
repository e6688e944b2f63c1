#include "Runtime/Xml/XmlTree.h"

#include <libxml/SAX2.h>
#include <libxml/parserInternals.h>

#include <algorithm>
#include <climits>

namespace Orvane {
namespace {

// Documents that are nested deeper are attacks on the stack of whoever walks through them.
constexpr int DeepestElement = 1000;

void CollectXmlError(void* scope, xmlError* error) {
  bool isOnlyUnusual = error->code == XML_WAR_NS_URI;  // a namespace may well be no URI
  if (error->level < XML_ERR_ERROR || isOnlyUnusual) return;
  Text reason(Trim(FromUtf8(error->message ? error->message : "unknown error")));
  static_cast<XmlErrors*>(scope)->Add(std::move(reason), static_cast<xmlParserCtxt*>(error->ctxt));
}

// The line around the parser's place, as far as the parser still has it.
Text SourceLineAt(const xmlParserInput& input) {
  auto breaks = [](xmlChar c) { return c == '\n' || c == '\r'; };
  const xmlChar* start = input.cur;
  while (start > input.base && !breaks(start[-1])) start--;
  const xmlChar* end = std::find_if(input.cur, input.end, breaks);
  return FromUtf8(BytesView(reinterpret_cast<const char*>(start), size_t(end - start)));
}

void StopXmlParser(xmlParserCtxt* parser, Text reason) {
  static_cast<XmlErrors*>(parser->_private)->Add(std::move(reason), parser);
  xmlStopParser(parser);
}

// The library's own limits also refuse texts of 10 MB. They hold for the DTD, where entities may still refer
// to each other; from the first element on there are none, and no limit is needed but that on depth.
void StartXmlElement(void* context, const xmlChar* name, const xmlChar* prefix, const xmlChar* uri,
                     int namespaceCount, const xmlChar** namespaces, int attributeCount, int defaultedCount,
                     const xmlChar** attributes) {
  auto* parser = static_cast<xmlParserCtxt*>(context);
  if (parser->nodeNr == 0) {
    parser->options |= XML_PARSE_HUGE;
    xmlDictSetLimit(parser->dict, 0);
  }
  if (parser->nodeNr >= DeepestElement) return StopXmlParser(parser, u"The elements are nested too deeply");
  xmlSAX2StartElementNs(context, name, prefix, uri, namespaceCount, namespaces, attributeCount,
                        defaultedCount, attributes);
}

xmlEntity* RefuseXmlEntity(void* context, const xmlChar* name) {
  auto* parser = static_cast<xmlParserCtxt*>(context);
  if (parser->inSubset) return xmlSAX2GetEntity(context, name);
  StopXmlParser(parser, Concat({u"The entity \"", FromUtf8(XmlView(name)), u"\" is not expanded"}));
  return nullptr;
}

// Parameter entities could bring in files, and declarations by the million.
xmlEntity* IgnoreParameterEntity(void*, const xmlChar*) { return nullptr; }

}  // namespace

XmlErrors::XmlErrors() {
  static const bool isReady = (xmlInitParser(), true);  // not safe on several threads at once
  (void)isReady;
  FOuterHandler = xmlStructuredError;
  FOuterContext = xmlStructuredErrorContext;
  xmlSetStructuredErrorFunc(this, CollectXmlError);
}

XmlErrors::~XmlErrors() { xmlSetStructuredErrorFunc(FOuterContext, FOuterHandler); }

void XmlErrors::Add(Text reason, const xmlParserCtxt* parser) {
  if (HasFailed()) return;
  First.Reason = std::move(reason);
  if (!parser || !parser->input) return;
  First.Line = parser->input->line;
  First.Column = parser->input->col;
  First.SourceLine = SourceLineAt(*parser->input);
}

xmlDoc* ParseXml(XmlErrors& errors, const std::function<xmlDoc*(xmlParserCtxt*, int options)>& read) {
  xmlParserCtxt* parser = xmlNewParserCtxt();
  parser->_private = &errors;
  parser->sax->startElementNs = StartXmlElement;
  parser->sax->getEntity = RefuseXmlEntity;
  parser->sax->getParameterEntity = IgnoreParameterEntity;
  xmlDoc* document = read(parser, XML_PARSE_NONET | XML_PARSE_COMPACT | XML_PARSE_NOENT);
  xmlFreeParserCtxt(parser);
  if (!document) errors.Add(u"The document can't be read", nullptr);
  if (!errors.HasFailed()) return document;
  xmlFreeDoc(document);
  return nullptr;
}

xmlDoc* ParseXmlBytes(XmlErrors& errors, BytesView xml, const char* url, const char* encoding) {
  if (xml.size() > INT_MAX) return errors.Add(u"The document is larger than 2 GB", nullptr), nullptr;
  return ParseXml(errors, [&](xmlParserCtxt* parser, int options) {
    return xmlCtxtReadMemory(parser, xml.data(), int(xml.size()), url, encoding,
                             options | (encoding ? XML_PARSE_IGNORE_ENC : 0));
  });
}

}  // namespace Orvane
