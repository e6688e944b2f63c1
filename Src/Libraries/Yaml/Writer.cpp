/*
 * Writes a value or a document as YAML text with the layout that the options choose. WriteTo sets
 * the target, the Write overloads collect text in FText, and full lines go on to the target in
 * large pieces. Block layout goes from WriteBlock to its children and back through WriteChild,
 * until UsesFlow says that a collection goes on one line; AppendFlow then writes all below it.
 * FText and FWriter belong to the run in progress, so one object can't serve two runs at once.
 */
#include "Libraries/Yaml/Writer.h"

#include "Libraries/Yaml/CharUtils.h"
#include "Runtime/Exceptions.h"
#include "Runtime/Numbers.h"

#include <algorithm>

namespace Orvane {

template <class Item>
void TYAMLBaseWriter::WriteTo(TYAMLWriter& writer, Item& item) {
  FWriter = &writer;
  // An earlier run that raised may have left text behind.
  FText.clear();
  Write(item);
  // Hands over the rest, which is shorter than the threshold in EndLine; with nothing left it does
  // nothing.
  PassOn(1);
  // Flushing here lets a failing stream raise to the caller. The destructor of the stream writer
  // would swallow that.
  writer.Flush();
}

Text TYAMLBaseWriter::WriteToString(const Ref<TYAMLValue>& value) {
  TYAMLStringWriter writer;
  WriteTo(writer, *value);
  return writer.ToString();
}

Text TYAMLBaseWriter::WriteToString(const Ref<TYAMLDocument>& document) {
  TYAMLStringWriter writer;
  WriteTo(writer, *document);
  return writer.ToString();
}

void TYAMLBaseWriter::WriteToStream(const Ref<TYAMLValue>& value, TStream& stream) {
  // The byte order mark is written only at position 0 of the stream. If writing raises halfway,
  // text already passed on may still reach the stream.
  TYAMLStreamWriter writer(stream, 8192, FOptions->GetEncoding(), FOptions->GetWriteBOM());
  WriteTo(writer, *value);
}

void TYAMLBaseWriter::WriteToStream(const Ref<TYAMLDocument>& document, TStream& stream) {
  TYAMLStreamWriter writer(stream, 8192, FOptions->GetEncoding(), FOptions->GetWriteBOM());
  WriteTo(writer, *document);
}

void TYAMLBaseWriter::PassOn(size_t atLeast) {
  if (FText.size() < atLeast) return;
  FWriter->Write(FText);
  FText.clear();
}

// Collections can hold each other in a circle, and what is deeper than this could not be read again.
void TYAMLBaseWriter::CheckDepth(int depth) {
  if (depth >= YAMLMaximumDepth) throw Exception(u"Maximum nesting depth exceeded");
}

Text TYAMLBaseWriter::PlainNumber(TYAMLValue& value) {
  const Text& raw = value.GetRawValue();
  const bool isJSON = TYAMLScalars::IsJSONNumber(raw);
  if (value.IsInteger()) return isJSON ? raw : IntToText(value.AsInteger());
  Text text = isJSON ? raw : TYAMLScalars::FromFloat(value.AsFloat());
  // A float must not read back as an integer: "5" becomes "5.0".
  return TYAMLScalars::KindOf(text) == TYAMLValueType::vtInteger ? text + u".0" : text;
}

void TYAMLWriterImpl::EndLine() {
  FText += CrLf;
  // Passing on only at the end of a line keeps pairs of surrogates whole, as the stream writer
  // demands.
  PassOn(8192);
}

void TYAMLWriterImpl::Write(TYAMLValue& value) { WriteBlock(value, 0, 0); }

void TYAMLWriterImpl::Write(TYAMLDocument& document) {
  auto writeLine = [&](std::initializer_list<TextView> parts) {
    for (TextView part : parts) FText += part;
    EndLine();
  };
  // Set before the root is written, because AppendTag uses it to choose between short and full
  // tags. It is reset at the end, so that a value written alone later gets full tags.
  FHasTagDirectives = FOptions->GetEmitTagDirectives();
  if (FOptions->GetEmitYAMLDirective()) writeLine({u"%YAML ", document.GetVersion()->ToString()});
  if (FHasTagDirectives)
    for (const Ref<TYAMLTagDirective>& directive : document.GetTagDirectives())
      if (const Text text = directive->ToString(); text != u"! !" && text != u"!! tag:yaml.org,2002:")
        writeLine({u"%TAG ", text});
  // Directives need the "---" behind them even when markers are switched off.
  if (FOptions->GetEmitDocumentMarkers() || FHasTagDirectives || FOptions->GetEmitYAMLDirective())
    writeLine({u"---"});
  Write(*document.GetRoot());
  if (FOptions->GetEmitDocumentMarkers()) writeLine({u"..."});
  FHasTagDirectives = false;
}

// Blocks

void TYAMLWriterImpl::WriteBlock(TYAMLValue& value, int column, int depth) {
  CheckDepth(depth);
  if (value.IsCollection()) WriteComments(value, column);
  if (value.IsCollection() && value.GetCount() > 0 && !UsesFlow(value, depth)) {
    // Only the root writes its tag here, on a line of its own. For deeper collections WriteChild
    // has already put it behind the key or sign.
    if (depth == 0 && AppendTag(value)) EndLine();
    if (value.IsMapping()) return WriteMapping(*value.AsMapping(), column, depth);
    // A set goes through the same code as a sequence, with "?" as its sign. AsSequence would
    // refuse it, hence the cast.
    return WriteItems(static_cast<TYAMLSequence&>(value), value.IsSet() ? u'?' : u'-', column, depth);
  }
  Indent(column);
  AppendFlow(value, depth, true);
  AppendComment(value);
  EndLine();
}

void TYAMLWriterImpl::WriteMapping(TYAMLMapping& mapping, int column, int depth) {
  for (const auto& [key, value] : mapping) {
    Indent(column);
    AppendKey(key);
    FText += u':';
    WriteChild(*value, column, column + FOptions->GetIndentSize(), depth);
  }
}

void TYAMLWriterImpl::WriteItems(TYAMLSequence& sequence, char16_t sign, int column, int depth) {
  for (const Ref<TYAMLValue>& item : sequence) {
    // An untagged block mapping begins on the line of its sign, as in "- a: 1". With a tag it goes
    // through WriteChild, which puts the tag behind the sign and the pairs below.
    const bool isPairs = item->IsMapping() && !item->GetTagInfo() && !UsesFlow(*item, depth + 1);
    // Has to come before the sign, as the first key follows on the same line.
    if (isPairs) WriteComments(*item, column);
    Indent(column);
    FText += sign;
    if (isPairs)
      WriteMappingItem(*item->AsMapping(), column, depth + 1);
    else
      WriteChild(*item, column, column + FOptions->GetIndentSize(), depth);
  }
}

// The first key stands behind the sign, the others below it.
void TYAMLWriterImpl::WriteMappingItem(TYAMLMapping& mapping, int column, int depth) {
  if (mapping.GetCount() == 0) {
    FText += u" {}";
    AppendComment(mapping);
    return EndLine();
  }
  // This path doesn't pass through WriteBlock, so it checks the depth itself.
  CheckDepth(depth);
  // The sign and a blank take two columns, so keys stand at column + 2. Children must stand
  // deeper: at column 0 an indent of 2 gives keys 2 and below 4, while an indent of 1 gives max(2,
  // 3) = 3.
  const int keys = column + 2, below = std::max(column + 2 * FOptions->GetIndentSize(), keys + 1);
  bool isFirst = true;
  for (const auto& [key, value] : mapping) {
    Indent(std::exchange(isFirst, false) ? 1 : keys);
    AppendKey(key);
    FText += u':';
    WriteChild(*value, keys, below, depth);
  }
}

// Writes a value behind its key, or behind the "-" of an item, which stands in `column`.
void TYAMLWriterImpl::WriteChild(TYAMLValue& value, int column, int childColumn, int depth) {
  // Asks with the depth that WriteBlock gets, so both come to the same answer. WriteItems does
  // likewise.
  if (value.IsCollection() && !UsesFlow(value, depth + 1)) {
    // An empty collection gets its tag and comment later, from the flow branch of WriteBlock;
    // writing them here too would double them.
    if (value.GetCount() > 0) {
      FText += u' ';
      // Takes the blank back if no tag follows, so that the line doesn't end in one.
      if (!AppendTag(value)) FText.pop_back();
      AppendComment(value);
    }
    EndLine();
    return WriteBlock(value, childColumn, depth + 1);
  }
  FText += u' ';
  if (WriteBlockScalar(value, column, childColumn)) return;
  AppendFlow(value, depth + 1, true);
  AppendComment(value);
  EndLine();
}

// Writes a text of several lines as a block and returns true, or returns false before it has added
// anything, so that WriteChild can go on with the one-line form.
bool TYAMLWriterImpl::WriteBlockScalar(TYAMLValue& value, int column, int childColumn) {
  const bool isFolded = FOptions->GetBlockScalarStyle() == TYAMLBlockScalarStyle::bssFolded;
  if (FOptions->GetBlockScalarStyle() == TYAMLBlockScalarStyle::bssNone || !value.IsString()) return false;
  const Text& text = value.GetRawValue();
  TYAMLBlockLines lines(text, isFolded);
  // The indicator counts from the column of the parent and has a single digit. With a key in
  // column 2 and text in column 4 it is 2; above 9 it can't be written.
  const int indentation = childColumn - column;
  if (text.find(u'\n') == Text::npos || !lines.IsPossible() || (lines.NeedsIndentation() && indentation > 9))
    return false;

  if (AppendTag(value)) FText += u' ';
  FText += isFolded ? u'>' : u'|';
  if (lines.NeedsIndentation()) FText += IntToText(indentation);
  const bool keeps = FOptions->GetBlockChompingIndicator() == TYAMLBlockChompingIndicator::bciKeep;
  // What the text itself needs goes before the wish in the options.
  if (char16_t chomping = lines.Chomping() ? lines.Chomping() : keeps ? u'+' : u'\0') FText += chomping;
  EndLine();
  for (TextView line; lines.Next(line); EndLine()) {
    // Empty lines get no blanks, which could otherwise be taken for content.
    if (!line.empty()) Indent(childColumn);
    FText += line;
  }
  return true;
}

// On one line

bool TYAMLWriterImpl::UsesFlow(TYAMLValue& collection, int depth) const {
  constexpr int deepestBlock = 90;  // readers count the levels of indentation
  if (depth > deepestBlock || FOptions->GetFormat() == TYAMLOutputFormat::yofFlow) return true;
  if (FOptions->GetFormat() == TYAMLOutputFormat::yofBlock) return false;
  // Without a fixed format, only small collections go on one line: mappings of up to 3 pairs,
  // sequences and sets of up to 5 items. The kind of the members counts, not their length, and an
  // empty collection passes.
  if (collection.GetCount() >= (collection.IsMapping() ? 4 : 6)) return false;
  auto isShort = [](const Ref<TYAMLValue>& value) { return value->IsScalar() && !value->IsTimeStamp(); };
  if (collection.IsMapping()) {
    auto mapping = collection.AsMapping();
    return std::all_of(mapping->begin(), mapping->end(), [&](const auto& pair) { return isShort(pair.Value); });
  }
  auto& items = static_cast<TYAMLSequence&>(collection);
  return std::all_of(items.begin(), items.end(), isShort);
}

void TYAMLWriterImpl::AppendFlow(TYAMLValue& value, int depth, bool mayBeEmpty) {
  if (AppendTag(value)) FText += u' ';
  // Tells the scalar whether null may be left out. A pair still shows its key then, but an item of
  // a list would vanish between the commas, so items pass false.
  if (!value.IsCollection()) return AppendScalar(value, mayBeEmpty);
  CheckDepth(depth);
  bool isFirst = true;
  // Adds nothing at its first call and a comma at each later one.
  auto separate = [&] { FText += std::exchange(isFirst, false) ? u"" : u", "; };
  if (value.IsMapping()) {
    FText += u'{';
    for (const auto& [key, member] : *value.AsMapping()) {
      separate();
      AppendKey(key);
      FText += u": ";
      AppendFlow(*member, depth + 1, true);
    }
    FText += u'}';
    return;
  }
  FText += u'[';
  for (const Ref<TYAMLValue>& item : static_cast<TYAMLSequence&>(value)) {
    separate();
    AppendFlow(*item, depth + 1, false);
  }
  FText += u']';
}

// A value that isn't a text stays as it was written, as long as readers see its kind in it: 3.10 doesn't
// become 3.1.
void TYAMLWriterImpl::AppendScalar(TYAMLValue& value, bool mayBeEmpty) {
  const Text& raw = value.GetRawValue();
  if (value.IsNull())
    FText += !mayBeEmpty || FOptions->GetEmitExplicitNull() ? u"null" : u"";
  else if (!value.IsString() && TYAMLScalars::KindOf(raw) == value.GetValueType())
    FText += raw;
  else if (value.IsBoolean())
    FText += value.AsBoolean() ? u"true" : u"false";
  else if (value.IsNumeric())
    FText += PlainNumber(value);
  else
    TYAMLQuoting::Append(raw, FOptions->GetQuoteStrings(), FText);
}

// Where the handle of a tag isn't declared in the text, the tag is written out in full.
bool TYAMLWriterImpl::AppendTag(TYAMLValue& value) {
  // Returns whether it wrote a tag, since the callers add or take back the blank around it.
  const Ref<TYAMLTagInfo> tag = value.GetTagInfo();
  if (!tag || !FOptions->GetEmitTags()) return false;
  const Text& text = tag->ToString();
  if (text.empty() || text == u"!" || text == u"?") return false;
  // For the prefix "tag:a:" and the tag "!e!x", this gives "!e!x" with directives and "!<tag:a:x>"
  // without. With no prefix there is nothing fuller to write, so the short form stays.
  const bool isDeclared = FHasTagDirectives || !tag->IsCustomTag() || tag->GetPrefix().empty();
  if (text[0] == u'!' && !tag->IsVerbatimTag() && isDeclared) {
    // The short form may stand inside a flow collection, where these characters would end it; in
    // the full form only ">" does.
    AppendEscapedTag(text, u",[]{}");
  } else {
    FText += u"!<";
    AppendEscapedTag(tag->GetResolvedTag().empty() ? text : tag->GetResolvedTag(), u">");
    FText += u'>';
  }
  return true;
}

// Neither blanks nor what would end the tag can stand in it.
void TYAMLWriterImpl::AppendEscapedTag(TextView tag, TextView ends) {
  for (char16_t c : tag) {
    // A blank becomes "%20". A "%" stays as it is, so parts that are already escaped aren't
    // escaped twice.
    if (IsOfClass(c, ccWhitespace | ccLineBreak) || ends.find(c) != TextView::npos)
      FText += u'%' + HexText(c, 2);
    else
      FText += c;
  }
}

void TYAMLWriterImpl::AppendComment(TYAMLValue& value) {
  const Text comment = value.GetComment();
  if (comment.empty()) return;
  FText += u" #";
  // Joins the lines with blanks, as a second line would be read as content: "a" and "b" give " # a
  // b". Nothing but the line end may follow.
  for (TextView line : SplitLines(comment)) FText += u' ', FText += line;
}

void TYAMLWriterImpl::WriteComments(TYAMLValue& value, int column) {
  // Raises for a value that isn't a collection, so callers test that first.
  auto collection = value.AsCollection();
  if (!collection->GetHasComments()) return;
  // A comment of several lines needs the sign on each of them.
  for (const Text& comment : collection->GetComments())
    for (TextView line : SplitLines(comment)) {
      Indent(column);
      FText += u"# ";
      FText += line;
      EndLine();
    }
}

}  // namespace Orvane
