/*
 * Compiles XSLT style sheets with libxslt and applies them to XML trees or files. Read builds a
 * TXsltStylesheet, whose constructor sets the library up once and compiles a copy of the sheet.
 * TransformTree and TransformFile each prepare a source tree and pass it to Apply, which returns
 * the output as bytes. The library reports through process-wide callbacks, so compiling and
 * applying first put an XsltErrors on the stack, and the callbacks add their text to the current
 * one of their thread.
 */
#include "Runtime/XmlStylesheet.h"

#include "Runtime/Exceptions.h"
#include "Runtime/NativePath.h"
#include "Runtime/Xml/XmlTree.h"

#include <libexslt/exslt.h>
#include <libxslt/documents.h>
#include <libxslt/extensions.h>
#include <libxslt/security.h>
#include <libxslt/transform.h>
#include <libxslt/variables.h>
#include <libxslt/xsltInternals.h>
#include <libxslt/xsltutils.h>

#include <cstdarg>
#include <cstdio>
#include <memory>

namespace Orvane {
namespace {

// The callbacks find their collector here. Having one per thread keeps simultaneous
// transformations from mixing their messages.
thread_local XmlErrors* currentXsltErrors = nullptr;

// Errors of libxml2 and libxslt during one piece of work.
struct XsltErrors : XmlErrors {
  // Collectors nest like a stack: each remembers the one before it and its destructor puts that
  // back, so they must end in reverse order, as locals do.
  XsltErrors() : Outer(std::exchange(currentXsltErrors, this)) {}
  ~XsltErrors() { currentXsltErrors = Outer; }
  XmlErrors* Outer;
};

// A report comes in several calls: the place first, then the reason. Both are worth telling.
void CollectXsltError(void*, const char* pattern, ...) {
  if (!currentXsltErrors) return;
  // A single piece longer than 999 characters is cut there.
  char message[1000];
  va_list arguments;
  va_start(arguments, pattern);
  std::vsnprintf(message, sizeof message, pattern, arguments);
  va_end(arguments);
  currentXsltErrors->First.Reason += FromUtf8(message);
}

// For what style sheets include or read, so that the rules for documents hold there too.
xmlDoc* LoadForXslt(const xmlChar* uri, xmlDict* names, int, void*, xsltLoadType) {
  XmlErrors errors;
  xmlDoc* document = ParseXml(errors, [&](xmlParserCtxt* parser, int options) {
    if (names) {
      // libxslt compares names by their pointers in a shared dictionary, so the parser has to use
      // the caller's. Its own is freed first, and the added reference is the one that the parser
      // gives up when it is freed itself.
      xmlDictFree(parser->dict);
      parser->dict = names;
      xmlDictReference(names);
    }
    return xmlCtxtReadFile(parser, reinterpret_cast<const char*>(uri), nullptr, options | XML_PARSE_NOCDATA);
  });
  if (!document && currentXsltErrors)
    currentXsltErrors->First.Reason += Concat({FromUtf8(XmlView(uri)), u": ", errors.First.Reason, u"\n"});
  return document;
}

bool SetUpXslt() {
  xsltInit();
  // This has to come before the lookup below, which finds "node-set" only once it is registered.
  exsltCommonRegister();
  // The function "node-set" also under the name by which style sheets for Windows know it.
  xsltRegisterExtModuleFunction(BAD_CAST "node-set", BAD_CAST "urn:schemas-microsoft-com:xslt",
                                xsltExtModuleFunctionLookup(BAD_CAST "node-set", EXSLT_COMMON_NAMESPACE));
  xsltSetGenericErrorFunc(nullptr, CollectXsltError);
  xsltSetLoaderFunc(LoadForXslt);
  xsltSecurityPrefs* preferences = xsltNewSecurityPrefs();
  // Reading local files is not among these, so a sheet can still include its neighbours.
  for (xsltSecurityOption forbidden : {XSLT_SECPREF_WRITE_FILE, XSLT_SECPREF_CREATE_DIRECTORY,
                                       XSLT_SECPREF_READ_NETWORK, XSLT_SECPREF_WRITE_NETWORK})
    xsltSetSecurityPrefs(preferences, forbidden, xsltSecurityForbid);
  // The library keeps this pointer for later use, so the preferences are not freed here.
  xsltSetDefaultSecurityPrefs(preferences);
  return true;
}

// The library changes and partly frees the trees that it works on.
xmlDoc* CopyForXslt(const xmlDoc* tree) {
  xmlDoc* copy = xmlCopyDoc(const_cast<xmlDoc*>(tree), 1);
  // Relative addresses in the tree are resolved against its URL.
  if (!copy->URL && tree->URL) copy->URL = xmlStrdup(tree->URL);
  // Numbers the elements in document order, so that XPath can compare positions without walking
  // the tree.
  xmlXPathOrderDocElems(copy);
  return copy;
}

using XmlTreeOwner = std::unique_ptr<xmlDoc, decltype(&xmlFreeDoc)>;

class TXsltStylesheet : public TXmlStylesheet {
public:
  explicit TXsltStylesheet(const xmlDoc* source);
  ~TXsltStylesheet() override { xsltFreeStylesheet(FStylesheet); }

  Bytes TransformFile(TextView fileName, const Parameters& parameters) const override;

private:
  Bytes TransformTree(const xmlDoc* document, const Parameters& parameters) const override;
  Bytes Apply(xmlDoc* source, const Parameters& parameters) const;

  xsltStylesheet* FStylesheet;
};

TXsltStylesheet::TXsltStylesheet(const xmlDoc* source) {
  static const bool ready = SetUpXslt();
  (void)ready;
  XsltErrors errors;
  XmlTreeOwner tree(CopyForXslt(source), xmlFreeDoc);
  FStylesheet = xsltParseStylesheetDoc(tree.get());
  // A sheet owns its tree from here on. Without a sheet, the tree is still ours to free.
  if (FStylesheet) tree.release();
  if (FStylesheet && FStylesheet->errors == 0) return;
  // The destructor doesn't run when a constructor throws, so a sheet that compiled with errors is
  // freed here.
  xsltFreeStylesheet(FStylesheet);
  throw Exception(Text(Trim(errors.First.Reason)));
}

Bytes TXsltStylesheet::TransformTree(const xmlDoc* document, const Parameters& parameters) const {
  XmlTreeOwner source(CopyForXslt(document), xmlFreeDoc);
  return Apply(source.get(), parameters);
}

Bytes TXsltStylesheet::TransformFile(TextView fileName, const Parameters& parameters) const {
  XmlErrors errors;
  XmlTreeOwner source(ParseXml(errors, [&](xmlParserCtxt* parser, int options) {
    return xmlCtxtReadFile(parser, ToNativePath(fileName).c_str(), nullptr, options | XML_PARSE_NOBLANKS);
  }), xmlFreeDoc);
  if (!source)
    throw Exception(
        Concat({u"Failed to load XML file  : ", Trim(errors.First.Reason), CrLf, u" File : ", fileName}));
  xmlXPathOrderDocElems(source.get());
  return Apply(source.get(), parameters);
}

Bytes TXsltStylesheet::Apply(xmlDoc* source, const Parameters& parameters) const {
  XsltErrors errors;
  std::unique_ptr<xsltTransformContext, decltype(&xsltFreeTransformContext)> context(
      xsltNewTransformContext(FStylesheet, source), xsltFreeTransformContext);
  // Quoting passes a value as plain text rather than as an XPath expression: 1+1 arrives as three
  // characters, not as 2.
  for (auto& [name, value] : parameters)
    xsltQuoteOneUserParam(context.get(), BAD_CAST ToUtf8(name).c_str(), BAD_CAST ToUtf8(value).c_str());
  XmlTreeOwner result(xsltApplyStylesheetUser(FStylesheet, source, nullptr, nullptr, nullptr, context.get()),
                      xmlFreeDoc);
  // A sheet that stops itself with xsl:message can still leave a result, so the state counts too.
  if (!result || context->state != XSLT_STATE_OK) throw Exception(Text(Trim(errors.First.Reason)));
  xmlChar* content = nullptr;
  int length = 0;
  xsltSaveResultToString(&content, &length, result.get(), FStylesheet);
  // Takes the library's buffer before the copy, which may throw.
  std::unique_ptr<xmlChar, xmlFreeFunc> owner(content, xmlFree);
  return Bytes(reinterpret_cast<char*>(content), size_t(length));
}

Ref<TXmlStylesheet> Read(const xmlDoc* source) { return Make<TXsltStylesheet>(source); }

}  // namespace
}  // namespace Orvane

extern "C" [[gnu::visibility("default")]] const Orvane::StylesheetFunctions& Stylesheets() {
  static constexpr Orvane::StylesheetFunctions functions{Orvane::Read};
  return functions;
}
