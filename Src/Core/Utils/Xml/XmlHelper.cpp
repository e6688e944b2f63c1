/*
 * Parses, escapes, indents and transforms XML on top of the runtime's document tree. Text on its
 * way into markup is first rid of characters that XML hasn't and then escaped; values and element
 * names have forms of their own, in which such characters survive as numbers. Both unescaping
 * functions go through their input once, from left to right, and so take back a single level. A
 * document that can't be parsed raises an exception, but a style sheet that can't is reported as a
 * text.
 */
#include "Core/Utils/Xml/XmlHelper.h"

#include "Runtime/Exceptions.h"
#include "Runtime/FileSystem.h"
#include "Runtime/Numbers.h"
#include "Runtime/Streams.h"
#include "Runtime/XmlStylesheet.h"

#include <algorithm>

namespace Orvane {
namespace {

Text EscapeForCData(TextView text) {
  Text out;
  for (char16_t c : text) {
    if (c == u'>')
      while (out.ends_with(u"]]")) out.pop_back();  // each one, or "]]]>" would leave an end behind
    out += c;
  }
  return out;
}

struct TXMLEscape {
  char16_t Character = 0;
  size_t Length = 0;  // 0: there is none
};

// The escape with which the text begins. Numbers stand only for characters that XML hasn't, and line breaks.
TXMLEscape ReadXMLEscape(TextView text) {
  // These come before the numbers, for "&#39;" looks like a number but stands for a character that
  // the last test would refuse.
  static constexpr std::pair<TextView, char16_t> named[] = {
      {u"&quot;", u'"'}, {u"&#39;", u'\''}, {u"&gt;", u'>'}, {u"&lt;", u'<'}, {u"&amp;", u'&'}};
  for (auto& [escape, character] : named)
    if (text.starts_with(escape)) return {character, escape.size()};
  const size_t end = text.substr(0, 8).find(u';');
  if (!text.starts_with(u"&#") || end == TextView::npos) return {};
  const auto number = TryInt(text.substr(2, end - 2));
  if (!number || *number < 0 || *number > 0xFFFF) return {};
  const auto character = char16_t(*number);
  // Other numbers stay as they are: "&#13;" becomes a CR, while "&#65;" remains five characters,
  // since the escaping here writes an A as itself.
  const bool isOurs = !IsInXML(character) || character == u'\r' || character == u'\n';
  return isOurs ? TXMLEscape{character, end + 1} : TXMLEscape();
}

bool IsXmlText(const TXmlNode& node) { return node.Type() == XmlNodeType::Text; }

bool IsBlankXml(const TXmlNode& node) { return IsXmlText(node) && Trim(node.GetText()).empty(); }

// Breaks may go only where they can't change a text: beside an element or CDATA section, and with
// no text there but blanks.
bool TakesLineBreaks(const std::vector<TXmlNode>& children) {
  bool hasText =
      std::ranges::any_of(children, [](auto& child) { return IsXmlText(child) && !IsBlankXml(child); });
  return !hasText && std::ranges::any_of(children, [](auto& child) {
    return child.IsElement() || child.Type() == XmlNodeType::CData;
  });
}

Text LineBreakWith(int indent) { return Concat({CrLf, Text(size_t(indent), u' ')}); }

// Only for the five characters that EscapeForXML looks for: the default case takes whatever isn't
// a double quote for an apostrophe. A quote that stays is returned as a view of `c` itself, so `c`
// must outlive the result.
TextView EscapeOf(const char16_t& c, bool escapeQuotes) {
  switch (c) {
    case u'&': return u"&amp;";
    case u'<': return u"&lt;";
    case u'>': return u"&gt;";
    default: return !escapeQuotes ? TextView(&c, 1) : c == u'"' ? u"&quot;" : u"&#39;";
  }
}

// Nearly all letters that XML allows in names; the others are escaped, which is no harm.
bool CanBeInXMLName(char16_t c, bool isFirst) {
  // The gaps at 0xD7, 0xF7 and 0x37E are characters that XML allows in no name. The colon is left
  // out too, as it would end a namespace prefix.
  static constexpr std::pair<char16_t, char16_t> letters[] = {
      {u'a', u'z'}, {u'A', u'Z'}, {u'_', u'_'}, {0xC0, 0xD6}, {0xD8, 0xF6}, {0xF8, 0x2FF}, {0x370, 0x37D},
      {0x37F, 0x1FFF}, {0x3001, 0xD7FF}};
  if (!isFirst && (IsDigit(c) || c == u'-' || c == u'.')) return true;
  return std::ranges::any_of(letters, [&](auto& range) { return c >= range.first && c <= range.second; });
}

constexpr size_t XMLNameEscapeLength = 7;  // "_x0020_"

// The character that is escaped there, if one is.
std::optional<char16_t> XMLNameEscapeAt(TextView name, size_t at) {
  TextView escape = name.substr(at, XMLNameEscapeLength);
  bool isEscape = escape.size() == XMLNameEscapeLength && escape.starts_with(u"_x") && escape.ends_with(u'_');
  auto code = isEscape ? TryHex(escape.substr(2, 4)) : std::nullopt;
  return code ? std::optional(char16_t(*code)) : std::nullopt;
}

[[noreturn]] void RaiseXMLError(const TXmlError& error) {
  throw Exception(Concat(
      {error.Reason, CrLf, u"Line : ", IntToText(error.Line), CrLf, u"Char : ", IntToText(error.Column)}));
}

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

Ref<TXmlDocument> ReadXMLDoc(TStream& stream) {
  auto document = Make<TXmlDocument>();
  if (!document->LoadStream(stream)) RaiseXMLError(document->GetParseError());
  return document;
}

Ref<TXmlDocument> ReadXMLText(TextView xml) {
  auto document = Make<TXmlDocument>();
  if (!document->LoadText(xml)) RaiseXMLError(document->GetParseError());
  return document;
}

Text EscapeForXML(TextView text, bool escapeQuotes, bool forCData) {
  // Characters that XML hasn't are lost here. EscapeValueForXML keeps them by passing only the
  // stretches between them.
  Text valid = StripInvalidXML(text);
  if (forCData) return EscapeForCData(valid);
  Text out;
  out.reserve(valid.size());
  TextView rest = valid;
  // Copies whole runs between special characters. Quotes stop the search even when they aren't to
  // be escaped; EscapeOf then hands them back unchanged.
  for (size_t at; (at = FindFirstOf<u'&', u'<', u'>', u'\'', u'"'>(rest)) != TextView::npos;) {
    out.append(rest, 0, at).append(EscapeOf(rest[at], escapeQuotes));
    rest.remove_prefix(at + 1);
  }
  out.append(rest);
  return out;
}

Text EscapeValueForXML(TextView value, TValueLineBreaks lineBreaks) {
  Text out;
  // What lies before `written` is already in `out`. The run from there to `i` is escaped in one go
  // when a number interrupts it, or at the end.
  size_t written = 0;
  for (size_t i = 0; i < value.size(); i++) {
    // A CR LF pair stays raw in both modes, as UnEscapeForXML makes the same pair of it. A lone LF
    // would come back as a pair too, so Exact writes it as "&#10;".
    const bool isPair = value.substr(i, CrLf.size()) == CrLf;
    const bool isLoneBreak = !isPair && (value[i] == u'\r' || value[i] == u'\n');
    if (isPair) i++;
    else if (IsInXML(value[i]) && !(isLoneBreak && lineBreaks == TValueLineBreaks::Exact)) continue;
    else {
      out += EscapeForXML(value.substr(written, i - written), true, false);
      out += Concat({u"&#", IntToText(value[i]), u";"});
      written = i + 1;
    }
  }
  out += EscapeForXML(value.substr(written), true, false);
  return out;
}

Text UnEscapeForXML(TextView text) {
  if (FindFirstOf<u'&', u'\n'>(text) == TextView::npos) return Text(text);  // as most are
  Text out;
  out.reserve(text.size());
  while (!text.empty()) {
    // What has been put out isn't read again, so "&amp;lt;" becomes "&lt;" and not "<". An "&"
    // that begins no known escape has length 0 and is copied as it is.
    const auto [character, length] = text[0] == u'&' ? ReadXMLEscape(text) : TXMLEscape();
    if (length > 0) out += character;
    else if (text[0] == u'\n' || text.starts_with(CrLf)) out += CrLf;
    else out += text[0];
    text.remove_prefix(length > 0 ? length : text.starts_with(CrLf) ? CrLf.size() : 1);
  }
  return out;
}

Text CDataOf(const TXmlNode& element) {
  for (const TXmlNode& child : element.Children())
    if (child.Type() == XmlNodeType::CData) return child.GetText();
  return {};
}

Text EscapeXMLName(TextView name) {
  if (name.empty()) return u"_";
  Text out;
  for (size_t i = 0; i < name.size(); i++) {
    // A "_" that begins what looks like an escape is escaped itself, or a name that already holds
    // "_x0020_" would come back with a blank. Digits depend on their place: "1a" becomes
    // "_x0031_a", but "a1" stays.
    bool canStay = CanBeInXMLName(name[i], i == 0) && !(name[i] == u'_' && XMLNameEscapeAt(name, i));
    if (canStay) out += name[i];
    else out += Concat({u"_x", HexText(name[i], 4), u"_"});
  }
  return out;
}

Text UnEscapeXMLName(TextView name) {
  if (name.find(u"_x") == TextView::npos) return Text(name);  // as most are
  Text out;
  // After an escape the index jumps over all seven characters, so the character it yields can't
  // become the start of another escape.
  for (size_t i = 0; i < name.size();) {
    auto escaped = XMLNameEscapeAt(name, i);
    out += escaped.value_or(name[i]);
    i += escaped ? XMLNameEscapeLength : 1;
  }
  return out;
}

void PrettyFormatXML(const TXmlNode& node, int indentStep, int indent) {
  std::vector<TXmlNode> children = node.Children();
  if (!TakesLineBreaks(children)) return;
  for (const TXmlNode& child : children) {
    if (IsXmlText(child)) {
      // TakesLineBreaks has made sure that this text is blank. Old indentation has to go, or it
      // would add to the new.
      child.Remove();
    } else if (child.IsElement() || child.Type() == XmlNodeType::CData) {
      // The break is created at the end of the node and then moved. With a step of 2, a child of
      // the root gets CR LF and two blanks before it, and the root's end tag a bare CR LF.
      node.AppendText(LineBreakWith(indent + indentStep)).MoveBefore(child);
      PrettyFormatXML(child, indentStep, indent + indentStep);
    }
  }
  node.AppendText(LineBreakWith(indent));
}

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
  // Names the stage under way, so that the single handler below can say which one failed. Writing
  // the file counts as transforming.
  TextView step = u"Error assigning stylesheet : ";
  try {
    auto stylesheet = TXmlStylesheet::Read(*source);
    step = u"Error transforming xml : ";
    // The transform is complete before Save begins, so its failure writes nothing.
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
