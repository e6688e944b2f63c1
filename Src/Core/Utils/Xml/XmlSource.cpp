/*
 * Edits an XML file by patching its source bytes in step with a parsed tree. The tree answers
 * queries and the bytes are what gets saved; the two are tied together by order alone, as the nth
 * element of the tree is the nth start tag in the source. Each edit therefore has to change both,
 * the source first. Places are offsets that the next edit makes stale, so they are looked up anew
 * for each one. Save puts back the byte-order mark and encoding that the constructor took off.
 */
#include "Core/Utils/Xml/XmlSource.h"

#include "Core/Utils/Xml/XmlHelper.h"
#include "Runtime/Exceptions.h"
#include "Runtime/FileSystem.h"

#include <algorithm>

namespace Orvane {
namespace {

// A missing mark gives the end of the source, so that a scan stops there instead of starting over.
size_t Behind(BytesView source, BytesView mark, size_t from) {
  const size_t found = source.find(mark, from);
  return found == BytesView::npos ? source.size() : found + mark.size();
}

// A ">" within quotes doesn't end a tag, and an apostrophe within double quotes doesn't end the
// value.
size_t EndOfTag(BytesView source, size_t at) {
  char quote = 0;
  for (; at < source.size(); ++at) {
    const char c = source[at];
    if (quote) quote = c == quote ? 0 : quote;
    else if (c == '"' || c == '\'') quote = c;
    else if (c == '>') return at + 1;
  }
  return at;
}

// The end of the markup at `at`, such as a comment; 0 for a tag.
size_t EndOfOtherMarkup(BytesView source, size_t at) {
  const BytesView rest = source.substr(at);
  if (rest.starts_with("<!--")) return Behind(source, "-->", at + 4);
  if (rest.starts_with("<![CDATA[")) return Behind(source, "]]>", at);
  if (rest.starts_with("<?")) return Behind(source, "?>", at);
  if (!rest.starts_with("<!")) return 0;
  // A document type may hold declarations in brackets, each with a ">" of its own. If "[" comes
  // before the first ">", the search for the end starts behind the "]".
  const bool hasDeclarations = source[std::min(source.find_first_of("[>", at), source.size() - 1)] == '[';
  return Behind(source, ">", hasDeclarations ? Behind(source, "]", at) : at);
}

Bytes Quoted(const Bytes& value) {
  Bytes quoted = "\"";
  for (const char c : value) quoted += c == '"' ? "&quot;" : Bytes(1, c);
  return quoted + '"';
}

struct TAttributePlace {
  size_t Start, End;  // its value, with the quotes
};
// The place of an attribute in a start tag. The place of a missing attribute is at the end of the tag, and
// has no length.
TAttributePlace FindAttribute(BytesView source, size_t tagStart, BytesView name) {
  constexpr BytesView blanks = " \t\r\n";
  // From the end of the tag's name the loop goes from value to value, so a "/" or ">" within
  // quotes isn't seen. `end` stays right behind the last value, or the name: a new attribute goes
  // in there, and a blank before "/>" stays where it is. Needs a well-formed tag, as no search is
  // checked for failure.
  size_t at = source.find_first_of(" \t\r\n/>", tagStart);
  for (size_t end = at;;) {
    at = source.find_first_not_of(blanks, end);
    if (source[at] == '/' || source[at] == '>') return {end, end};
    const BytesView found = source.substr(at, source.find_first_of(" \t\r\n=", at) - at);
    const size_t start = source.find_first_of("\"'", at);
    end = source.find(source[start], start + 1) + 1;
    if (found == name) return {start, end};
  }
}

}  // namespace

TXmlSource::TXmlSource(Text fileName) : FFileName(std::move(fileName)) {
  const Bytes content = FileSystem::ReadFile(FFileName);
  FDocument->PreserveWhiteSpace = true;
  if (!FDocument->LoadBytes(content)) throw Exception(FDocument->GetParseError().Reason);
  FMarked = TEncoding::OfPreamble(content);
  const Text& declared = FDocument->Format.Encoding;
  // This is about FSource, not the file: with a byte-order mark the source is converted to UTF-8
  // on the next line, whatever the declaration says. Without one the bytes are kept as they are.
  FIsUtf8 = FMarked || declared.empty() || SameText(declared, u"UTF-8");
  FSource = FMarked ? ToUtf8(FMarked->GetString(BytesView(content).substr(FMarked->Preamble().size()))) : content;
}

// The source is known to be well formed, and so its tags come in the order of the elements.
std::vector<TXmlSource::TPlace> TXmlSource::FindElements(BytesView source) {
  std::vector<TPlace> places;
  // Indices of the elements whose end tag is still to come, the innermost last. For an element b,
  // closed in itself, within a, as in "<a><b/></a>", a gets the offsets 0, 3, 7, 11 and b gets 3,
  // 7, 7, 7.
  std::vector<size_t> open;
  for (size_t at = source.find('<'); at < source.size(); at = source.find('<', at)) {
    if (const size_t end = EndOfOtherMarkup(source, at)) {
      at = end;
      continue;
    }
    const size_t start = at;
    at = EndOfTag(source, at);
    if (source[start + 1] == '/') {
      places[open.back()].ContentEnd = start;
      places[open.back()].End = at;
      open.pop_back();
    } else {
      places.push_back({start, at, at, at});
      if (!places.back().IsClosed(source)) open.push_back(places.size() - 1);
    }
  }
  return places;
}

TXmlSource::TPlace TXmlSource::PlaceOf(const TXmlNode& element) const {
  const std::vector<TXmlNode> elements = FDocument->Node().SelectNodes(u"//*");
  return FindElements(FSource).at(size_t(std::ranges::find(elements, element) - elements.begin()));
}

// The line break and blanks before an element; empty when something else stands before it on its line.
Bytes TXmlSource::LeadOf(const TXmlNode& element) const {
  const size_t start = PlaceOf(element).Start;
  const size_t before = FSource.find_last_not_of(" \t\r\n", start ? start - 1 : 0);
  if (before == Bytes::npos || start == 0) return {};
  const Bytes blanks = FSource.substr(before + 1, start - before - 1);
  // Only the last line break counts, so blank lines above an element aren't repeated before a new
  // one.
  const size_t lastLine = blanks.rfind('\n');
  if (lastLine == Bytes::npos) return {};
  return blanks.substr(lastLine > 0 && blanks[lastLine - 1] == '\r' ? lastLine - 1 : lastLine);
}

// Characters that the file's encoding may lack are written by their numbers.
Bytes TXmlSource::Encode(TextView text) const {
  const Text escaped = EscapeForXML(text, false, false);
  if (FIsUtf8) return ToUtf8(escaped);
  Bytes encoded;
  for (size_t i = 0; i < escaped.size(); ++i) {
    uint32_t c = escaped[i];
    // Both halves of a surrogate pair make one number: 0xD83D and 0xDE00 give 0x1F600, written as
    // "&#128512;".
    if (IsHighSurrogate(escaped[i])) c = 0x10000 + ((c & 0x3FF) << 10) + (escaped[++i] & 0x3FF);
    encoded += c < 0x80 ? Bytes(1, char(c)) : "&#" + std::to_string(c) + ";";
  }
  return encoded;
}

void TXmlSource::SetContent(const TPlace& place, TextView name, const Bytes& content) {
  FIsChanged = true;
  if (!place.IsClosed(FSource)) {
    FSource.replace(place.TagEnd, place.ContentEnd - place.TagEnd, content);
    return;
  }
  size_t tagEnd = place.TagEnd - 2;  // "<name />" loses the blank as well
  while (FSource[tagEnd - 1] == ' ') --tagEnd;
  FSource.replace(tagEnd, place.TagEnd - tagEnd, ">" + content + "</" + ToUtf8(name) + ">");
}

void TXmlSource::SetText(const TXmlNode& element, TextView text) {
  if (element.GetText() == text) return;
  SetContent(PlaceOf(element), element.Name(), Encode(text));
  element.SetText(text);
}

void TXmlSource::SetAttribute(const TXmlNode& element, TextView name, TextView value) {
  if (element.HasAttribute(name) && element.GetAttribute(name) == value) return;
  const Bytes attribute = ToUtf8(name);
  const auto [start, end] = FindAttribute(FSource, PlaceOf(element).Start, attribute);
  const Bytes quoted = Quoted(Encode(value));
  // An old value is replaced together with its quotes, because Quoted escapes only double ones. A
  // missing attribute has an empty place and gets its name and a blank as well.
  FSource.replace(start, end - start, start == end ? " " + attribute + "=" + quoted : quoted);
  FIsChanged = true;
  element.SetAttribute(name, value);
}

void TXmlSource::InsertAtEnd(const TXmlNode& parent, const Bytes& markup) {
  const std::vector<TXmlNode> siblings = parent.Elements();
  if (!siblings.empty()) {
    FSource.insert(PlaceOf(siblings.back()).End, LeadOf(siblings.back()) + markup);
    FIsChanged = true;
    return;
  }
  const Bytes lead = LeadOf(parent);
  const Bytes firstLead = LeadOf(Root().Elements().front());
  // One step of indentation, taken from the root's first child without its line break. If that is
  // two blanks and the parent is indented by four, the new element gets six, and the parent's end
  // tag goes on a line with four.
  const Bytes step = firstLead.substr(std::min(firstLead.size(), firstLead.find('\n') + 1));
  SetContent(PlaceOf(parent), parent.Name(), (lead.empty() ? lead : lead + step) + markup + lead);
}

TXmlNode TXmlSource::Append(const TXmlNode& parent, TextView name, TextView text) {
  const Bytes tag = ToUtf8(name);
  // The source comes first. Were the new element already in the tree, InsertAtEnd would take it
  // for the last sibling and look for a place that the source doesn't have yet.
  InsertAtEnd(parent, "<" + tag + ">" + Encode(text) + "</" + tag + ">");
  return parent.AppendElement(name, text);
}

TXmlNode TXmlSource::AppendWithAttribute(const TXmlNode& parent, TextView name, TextView attribute,
                                         TextView value) {
  InsertAtEnd(parent, "<" + ToUtf8(name) + " " + ToUtf8(attribute) + "=" + Quoted(Encode(value)) + "/>");
  const TXmlNode added = parent.AppendElement(name);
  added.SetAttribute(attribute, value);
  return added;
}

void TXmlSource::Save() {
  if (!FIsChanged) return;
  const Bytes content = FMarked ? Bytes(FMarked->Preamble()) + FMarked->GetBytes(FromUtf8(FSource)) : FSource;
  FileSystem::Save(FFileName, content);
  // Reset only after the write, so a Save that raised can be called again.
  FIsChanged = false;
}

}  // namespace Orvane
