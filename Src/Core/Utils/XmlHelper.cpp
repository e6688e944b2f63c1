/*
 * Creates, escapes, indents, transforms and writes XML through the runtime's document tree. The
 * functions keep no state between calls. Escaping drops characters that XML hasn't before it
 * replaces the special ones, and indenting changes the given tree itself. A failed transform is
 * reported by a result and a text, while a missing document or stream raises an exception.
 */
#include "Core/Utils/XmlHelper.h"

#include "Runtime/Exceptions.h"
#include "Runtime/FileSystem.h"
#include "Runtime/Streams.h"
#include "Runtime/XmlStylesheet.h"

#include <algorithm>

namespace Orvane {
namespace {

// Only brackets right before a ">" are dropped: "a]]>b" becomes "a]>b", while "]]" with no ">"
// behind it stays.
Text EscapeForCData(TextView text) {
  Text out;
  for (char16_t c : text) {
    if (c == u'>')
      while (out.ends_with(u"]]")) out.pop_back();  // each one, or "]]]>" would leave an end behind
    out += c;
  }
  return out;
}

bool IsXmlText(const TXmlNode& node) { return node.Type() == XmlNodeType::Text; }

bool IsBlankXml(const TXmlNode& node) { return IsXmlText(node) && Trim(node.GetText()).empty(); }

// False for an element that is empty or has text other than blanks, where a line break would alter
// the content.
bool TakesLineBreaks(const std::vector<TXmlNode>& children) {
  bool hasText =
      std::ranges::any_of(children, [](auto& child) { return IsXmlText(child) && !IsBlankXml(child); });
  return !hasText && std::ranges::any_of(children, [](auto& child) {
    return child.IsElement() || child.Type() == XmlNodeType::CData;
  });
}

Text LineBreakWith(int indent) { return Concat({CrLf, Text(size_t(indent), u' ')}); }

TXmlFormat StandaloneFormat(TextView encoding, bool writeBOM) {
  return {.Encoding = Text(encoding),
          .Declaration = true,
          .Standalone = true,
          .ByteOrderMark = writeBOM,
          .Indent = true};
}

}  // namespace

Ref<TXmlDocument> GetEmptyXMLDoc() {
  auto document = Make<TXmlDocument>();
  document->Format.Declaration = true;
  document->Format.Encoding = u"UTF-8";
  return document;
}

Text EscapeForXML(TextView text, bool escapeQuotes, bool forCData) {
  Text valid = StripInvalidXML(text);
  if (forCData) return EscapeForCData(valid);
  Text out;
  for (char16_t c : valid) {
    if (c == u'&') out += u"&amp;";
    else if (c == u'<') out += u"&lt;";
    else if (c == u'>') out += u"&gt;";
    else if (c == u'\'' && escapeQuotes) out += u"&#39;";
    else if (c == u'"' && escapeQuotes) out += u"&quot;";
    else out += c;
  }
  return out;
}

Text UnEscapeForXML(TextView text) {
  Text out(text);
  // The order matters. "&amp;" comes after the other escapes, so that "&amp;lt;" ends as "&lt;"
  // and isn't taken back twice. Pairs of CR LF are reduced to LF before each LF becomes a pair, or
  // a pair would end up with two CRs.
  static constexpr std::pair<TextView, TextView> steps[] = {
      {u"&quot;", u"\""}, {u"&#39;", u"'"}, {u"&gt;", u">"}, {u"&lt;", u"<"},
      {u"&amp;", u"&"},   {CrLf, u"\n"},    {u"\n", CrLf}};
  for (auto& [from, to] : steps) out = ReplaceAll(out, from, to);
  return out;
}

void PrettyFormatXML(const TXmlNode& node, int indentStep, int indent) {
  std::vector<TXmlNode> children = node.Children();
  if (!TakesLineBreaks(children)) return;
  // Walks a list taken beforehand, as the loop removes text nodes and adds others. The text it
  // meets is blank, for TakesLineBreaks has ruled out the rest.
  for (const TXmlNode& child : children) {
    if (IsXmlText(child)) {
      child.Remove();
    } else if (child.IsElement() || child.Type() == XmlNodeType::CData) {
      // The new text starts out as the last child and is then moved before the element it indents.
      node.AppendText(LineBreakWith(indent + indentStep)).MoveBefore(child);
      PrettyFormatXML(child, indentStep, indent + indentStep);
    }
  }
  node.AppendText(LineBreakWith(indent));
}

// Each declaration ends in a blank, so that several can follow one another. A default namespace
// urn:x with the prefix d gives xmlns:d="urn:x".
Text GetNamespacesFromDocumentRootNode(const TXmlDocument& document, TextView prefix) {
  Text declarations;
  for (auto& [declared, uri] : document.Root().Declarations())
    declarations += Concat(
        {u"xmlns:", declared.empty() ? prefix : declared, u"=\"", EscapeForXML(uri, true, false), u"\" "});
  return declarations;
}

bool TransformXMLtoHTML(TextView outputFileName, TextView xsltFileName, const TXmlDocument& document,
                        Text& errorText) {
  errorText.clear();
  auto source = Make<TXmlDocument>();
  if (!source->LoadFile(xsltFileName)) {
    const TXmlError& error = source->GetParseError();
    errorText = Concat({u"Error parsing xslt file - reason: ", error.Reason, u", source text: ",
                        error.SourceLine, CrLf, u"XSLT file: ", xsltFileName});
    return false;
  }
  // Tells the handler which stage failed: it changes once the style sheet has been accepted, and
  // from then on also covers deleting and writing the file.
  TextView step = u"Error assigning stylesheet : ";
  try {
    auto stylesheet = Make<TXmlStylesheet>(*source);
    step = u"Error transforming xml : ";
    // The old file goes before the transform runs, so that a failure there doesn't leave an
    // earlier result that looks like a new one.
    if (FileSystem::FileExists(outputFileName)) FileSystem::DeleteFile(outputFileName);
    FileSystem::Save(outputFileName, stylesheet->Transform(document));
    return true;
  } catch (const Exception& error) {
    errorText = Concat({step, error.Message()});
    return false;
  }
}

void TXMLHelper::WriteDocumentToStream(const Ref<TXmlDocument>& document, const Ref<TStream>& stream,
                                       TextView encoding, bool writeBOM) {
  if (!document) throw Exception(u"TXMLHelper.WriteDocument: Document60 cannot be nil");
  if (!stream) throw Exception(u"TXMLHelper.WriteDocument: stream cannot be nil");
  stream->WriteAll(document->ToBytes(StandaloneFormat(encoding, writeBOM)));
}

Text TXMLHelper::WriteDocumentToString(const Ref<TXmlDocument>& document) {
  if (!document) throw Exception(u"TXMLHelper.WriteDocument: Document60 cannot be nil");
  return document->ToText(StandaloneFormat({}, false));
}

}  // namespace Orvane
