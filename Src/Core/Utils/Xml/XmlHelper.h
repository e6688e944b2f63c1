#pragma once

#include "Runtime/Xml.h"

namespace Orvane {

// A document that is written as UTF-8 and says so.
Ref<TXmlDocument> GetEmptyXMLDoc();
// These raise for what is no XML, and say in which line.
Ref<TXmlDocument> ReadXMLDoc(TStream& stream);
Ref<TXmlDocument> ReadXMLText(TextView xml);  // whatever encoding it claims to have

// For text between tags, in an attribute (with its quotes) or in a CDATA section, where "]]>" becomes "]>".
Text EscapeForXML(TextView text, bool escapeQuotes, bool forCData);
// For a value that a file keeps: characters that XML hasn't are written by their numbers, in place of blanks.
// The result is escaped once more on its way into the file.
enum class TValueLineBreaks { AreCrLf, Exact };
Text EscapeValueForXML(TextView value, TValueLineBreaks lineBreaks = TValueLineBreaks::AreCrLf);
// Takes one level of escaping back. Line breaks become CR LF, unless they were written by their numbers.
Text UnEscapeForXML(TextView text);

// The text of the first CDATA section that is directly in an element; empty when there is none.
Text CDataOf(const TXmlNode& element);

// For elements that are named by data: "my var" is "my_x0020_var".
Text EscapeXMLName(TextView name);
Text UnEscapeXMLName(TextView name);

// Puts every element and CDATA section below a node on a line of its own. An element that has text beside
// elements stays as it is, for line breaks would become part of the text.
void PrettyFormatXML(const TXmlNode& node, int indentStep, int indent = 0);

// What the root declares, for TXmlDocument::SetSelectionNamespaces; the default namespace under `prefix`.
Text GetNamespacesFromDocumentRootNode(const TXmlDocument& document, TextView prefix);

// Writes what a style sheet makes of a document into a file. When it fails there is no file, but a reason.
bool TransformXMLtoHTML(TextView outputFileName, TextView xsltFileName, const TXmlDocument& document,
                        Text& errorText);

// Documents with indentation and a declaration that says "standalone".
struct TXMLHelper {
  // An empty encoding is UTF-8.
  static void WriteDocumentToStream(const Ref<TXmlDocument>& document, const Ref<TStream>& stream,
                                    TextView encoding, bool writeBOM);
  static Text WriteDocumentToString(const Ref<TXmlDocument>& document);
};

}  // namespace Orvane
