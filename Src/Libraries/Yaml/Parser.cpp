/*
 * Turns the lexer's tokens into document trees by recursive descent, with FToken as the one token
 * in view. ParseNode is the hub: it gathers tags and anchors, decides whether a value is left out,
 * and passes on to ParseContent, which chooses the scalar, block or flow routine; the collection
 * routines come back to ParseNode for their children. A routine starts with FToken on the first
 * token of its construct and leaves it on the first one behind. Columns end block collections,
 * brackets and commas end flow ones. Size, depth and pending comments are shared by all levels,
 * and errors leave as exceptions.
 */
#include "Libraries/Yaml/Parser.h"

#include "Libraries/Yaml/CharUtils.h"
#include "Libraries/Yaml/Exceptions.h"
#include "Libraries/Yaml/InputReader.h"

namespace Orvane {

using enum TYAMLTokenKind;

namespace {

Text TokenName(TYAMLTokenKind kind) { return EnumInfo::Of<TYAMLTokenKind>().NameOf(int64_t(kind)); }

bool IsScalarToken(TYAMLTokenKind kind) {
  return kind == tkValue || kind == tkQuotedString || kind == tkLiteral || kind == tkFolded;
}

bool IsFlowEnd(TYAMLTokenKind kind) { return kind == tkComma || kind == tkRBracket || kind == tkRBrace; }

// What is wrong with a text that is nearly a number; nothing for other texts.
Text FaultOfJSONNumber(TextView text) {
  // The comparison counts as 0 or 1, so one sign is dropped: "-012" leaves "012". The text must
  // have at least one character.
  const TextView digits = text.substr(text[0] == u'-' || text[0] == u'+');
  // A missing character becomes u'\0', which fits none of the tests below, so "-" or "0" needs no
  // case of its own.
  const char16_t first = digits.empty() ? u'\0' : digits[0], second = digits.size() < 2 ? u'\0' : digits[1];
  if (first == u'0' && TextView(u"xob").find(LowerAscii(second)) != TextView::npos)
    return Concat({u"Invalid number format in JSON: \"", text,
                   u"\". JSON does not support hex, octal, or binary number literals."});
  if (first == u'0' && IsDigit(second)) return u"Numbers with leading zeros are not valid in JSON";
  if (first == u'.' && IsDigit(second)) return u"Decimal numbers must have a leading digit before the dot in JSON";
  // With a "0" added, "1e" and "1e+" become the numbers "1e0" and "1e+0", which shows that just
  // the digits of the exponent are missing. A final dot is kept out because "1." would pass the
  // same test as "1.0" and get the wrong message.
  if (IsDigit(first) && !IsDigit(text.back()) && text.back() != u'.' &&
      TYAMLScalars::IsJSONNumber(Concat({text, u"0"})))
    return u"Invalid number format in JSON: exponent must have at least one digit after e/E";
  return {};
}

// A text of one word may stand without quotes, unless it looks like a word of JSON.
bool IsJSONWord(TextView text) {
  if (!IsOfClass(text[0], ccAlpha) || CountOfClass(text, ccIdentifier) < text.size()) return false;
  // KindOfJSONLiteral accepts the exact true, false and null before it asks here, so refusing them
  // does no harm.
  for (TextView word : {u"yes", u"no", u"on", u"off", u"truth", u"true", u"false", u"null"})
    if (SameText(text, word)) return false;
  return true;
}

// A flat charge makes empty values count towards the limit too: a null costs 10, the scalar "abc"
// costs 13.
constexpr uint64_t SizeOfValue = 10;  // beside its text
constexpr TextView NoOpeningBracket = u"Unexpected closing bracket \"]\" - no matching opening bracket";
constexpr TextView NoOpeningBrace = u"Unexpected closing brace \"}\" - no matching opening brace";

}  // namespace

// Members are set up in the order of their declaration, so FJSONMode is ready when the lexer gets
// it. The options are held by reference and must outlive the parser. FToken is null until the
// first NextToken.
TYAMLParser::TYAMLParser(Ref<TInputReader> reader, const TYAMLParserOptions& options)
    : FOptions(options), FJSONMode(options.GetJSONMode()), FLexer(std::move(reader), FJSONMode) {}

// The position is that of the current token, so a check made before or after NextToken reports a
// different place. Columns count from 0 inside and from 1 in the message.
void TYAMLParser::RaiseError(TextView message) const {
  throw EYAMLParseException(message, FToken->Line, FToken->Column + 1);
}

void TYAMLParser::RaiseUnexpected() const {
  if (IsToken(tkRBracket)) RaiseError(NoOpeningBracket);
  if (IsToken(tkRBrace)) RaiseError(NoOpeningBrace);
  const Text name = FToken->IsKey ? u"Colon" : TokenName(FToken->Kind);
  RaiseError(u"Unexpected token in value context : " + name);
}

// Refusing here what JSON has no form for spares the grammar routines the check. The test relies
// on the order of the enumeration: a kind placed behind tkLiteral is refused in JSON as well.
void TYAMLParser::NextToken(int indent) {
  FToken = &FLexer.NextToken(indent);
  if (FJSONMode && (IsToken(tkSequenceItem) || FToken->Kind >= tkLiteral)) RaiseUnexpected();
}

// Two limits apply: 100 levels of indentation, and YAMLMaximumDepth for collections of both
// styles. FLevels starts at 1 and FColumn at 0, so a mapping at column 0 adds no level and one at
// column 2 inside it makes two. Flow collections pass -1 and count for the depth alone, as does a
// sequence right below its key.
TYAMLParser::TNesting::TNesting(TYAMLParser& parser, int column)
    : FParser(parser), FLevels(parser.FLevels), FColumn(parser.FColumn) {
  constexpr int maximumLevels = 100;
  if (column > FColumn) parser.FLevels++, parser.FColumn = column;
  if (parser.FLevels > maximumLevels || parser.FDepth >= YAMLMaximumDepth)
    parser.RaiseError(u"Maximum nesting depth exceeded");
  // A constructor that throws gets no destructor call, so the depth may rise only after the check.
  parser.FDepth++;
}

// The old values are put back instead of counted down, because the constructor may have left the
// levels as they were.
TYAMLParser::TNesting::~TNesting() {
  FParser.FDepth--;
  FParser.FLevels = FLevels;
  FParser.FColumn = FColumn;
}

// Documents

Ref<TYAMLDocument> TYAMLParser::Parse() {
  try {
    NextToken(-1);
    // Reading ends at the start or end marker behind the first document; what follows it is not
    // parsed.
    return ParseDocument();
  } catch (const EYAMLParseException&) {
    // Passed on untouched, or the handler below would replace its message and position with
    // general ones.
    throw;
  } catch (const Exception&) {
    RaiseError(u"Unexpected parsing error");
  }
}

std::vector<Ref<TYAMLDocument>> TYAMLParser::ParseAll() {
  std::vector<Ref<TYAMLDocument>> documents;
  NextToken(-1);
  // An empty text still gives one document, with a null as its root. End markers are skipped
  // before the test, so that a final "..." does not open another document.
  do {
    documents.push_back(ParseDocument());
    while (IsToken(tkDocEnd)) NextToken(-1);
  } while (!IsToken(tkEOF));
  return documents;
}

bool TYAMLParser::AtDocumentEnd() const { return IsToken(tkEOF) || IsToken(tkDocStart) || IsToken(tkDocEnd); }

Ref<TYAMLDocument> TYAMLParser::ParseDocument() {
  // Directives and anchors hold for one document, so an alias can't reach into an earlier one.
  // FSize is not reset: the limit covers all documents of the text together.
  ClearDirectives();
  FAnchors.clear();
  while (IsToken(tkDocEnd)) NextToken(-1);
  for (; IsToken(tkDirective); NextToken(-1)) ProcessDirective();
  if (IsToken(tkDocStart)) NextToken(-1);
  Ref<TYAMLValue> root = ParseRoot();
  return Make<TYAMLDocument>(root, FYAMLVersion, FTagDirectives);
}

Ref<TYAMLValue> TYAMLParser::ParseRoot() {
  // Kept for RaiseLeftOver, whose message depends on whether the root began with a bracket. The
  // indent of -1 below lies left of every column, so no column can end the root.
  const TYAMLTokenKind first = FToken->Kind;
  Ref<TYAMLValue> root = ParseNode(nullptr, -1, TSlot::Root);
  if (!AtDocumentEnd()) RaiseLeftOver(first);
  return root;
}

// Chooses the message for a token that no open collection takes. ParsePair passes tkValue to get
// the messages for block style. After a root in brackets, another "]" has no matching opening
// bracket, while a "}" is an unexpected token after the closing bracket.
void TYAMLParser::RaiseLeftOver(TYAMLTokenKind first) {
  if (IsToken(first == tkLBracket ? tkRBracket : tkRBrace)) RaiseUnexpected();
  if (first == tkLBracket || first == tkLBrace) {
    const TextView closing = first == tkLBracket ? u"closing bracket" : u"closing brace";
    if (IsScalarToken(FToken->Kind)) RaiseError(Concat({u"Unexpected text after ", closing}));
    if (IsToken(tkComma)) RaiseError(Concat({u"Unexpected comma after ", closing}));
    RaiseError(Concat({u"Unexpected token after ", closing, u": ", TokenName(FToken->Kind)}));
  }
  if (!IsScalarToken(FToken->Kind)) RaiseUnexpected();
  // Keys "a" at column 2 and "b" at column 1 below it end here: "b" is no pair of the mapping at
  // column 2, and nothing further out takes it.
  if (FToken->IsKey) RaiseError(Concat({u"Unexpected indentation of key \"", FToken->Value, u"\""}));
  RaiseError(Concat({u"Missing colon after key \"", FToken->Value, u"\""}));
}

// Values

Ref<TYAMLValue> TYAMLParser::ParseNode(TYAMLValue* parent, int indent, TSlot slot) {
  // What FSize grows by from here on is the size of this value with all its children; Finish
  // stores it with the anchor.
  const uint64_t sizeBefore = FSize;
  TProperties own;
  bool hasProperties = false;
  while (true) {
    // A block collection may begin at the start of a line or straight behind an item's marker, as
    // in "- a: 1". With "a: b: 1" it is false for "b", and ParsePairs refuses the second key.
    const bool startsBlock =
        slot != TSlot::Flow && (FToken->IsFirstOnLine || (slot == TSlot::Item && !hasProperties));
    // Taken before the properties are read: in "&x a: 1" the mapping stands at the column of "&x",
    // and its later keys must line up with that.
    const int column = FToken->Column;
    // Must come before the test for properties. In "a:" with "&x b: 1" below it in the same
    // column, "&x" belongs to the next pair, and "a" gets a null.
    if (IsOutside(indent, slot, hasProperties)) return Finish(parent, own, MakeNull(parent, own.Tag), sizeBefore);
    if (!IsProperty()) return Finish(parent, own, ParseContent(parent, indent, startsBlock, own), sizeBefore);
    // What stands on the line of a key belongs to the key.
    TProperties found = ParseProperties(indent);
    // With "!!map" on one line and "&x a: 1" on the next, the first round puts the tag into own,
    // and the second finds "&x" on the line of the key. So the mapping gets the tag and the key
    // gets the anchor.
    if (IsKey() && FToken->Line == found.Line)
      return Finish(parent, own, ParsePairs(parent, column, startsBlock, own.Tag, found), sizeBefore);
    // Properties may be spread over several lines, but a value takes one tag and one anchor at
    // most.
    if ((own.Tag && found.Tag) || (!own.Anchor.empty() && !found.Anchor.empty())) RaiseUnexpected();
    if (found.Tag) own.Tag = std::move(found.Tag);
    if (!found.Anchor.empty()) own.Anchor = std::move(found.Anchor);
    hasProperties = true;
  }
}

// Whether the value is left out, and the token belongs to what comes after it.
bool TYAMLParser::IsOutside(int indent, TSlot slot, bool hasProperties) const {
  if (AtDocumentEnd()) return true;
  // "[!!str , 1]" has a null with a tag as its first item. Without a property, the comma goes on
  // to ParseContent and is refused there.
  if (slot == TSlot::Flow) return hasProperties && IsFlowEnd(FToken->Kind);
  // A token on the line of its marker or key is part of the value whatever its column; only a new
  // line at or left of the indent ends it.
  if (!FToken->IsFirstOnLine || FToken->Column > indent) return false;
  // The items of a sequence may stand right below the key.
  return !(slot == TSlot::PairValue && IsToken(tkSequenceItem, indent));
}

Ref<TYAMLValue> TYAMLParser::ParseContent(TYAMLValue* parent, int indent, bool startsBlock,
                                          const TProperties& own) {
  const int column = FToken->Column;
  if (IsKey()) return ParsePairs(parent, column, startsBlock, own.Tag, {});
  switch (FToken->Kind) {
    case tkValue:
    case tkQuotedString:
    case tkLiteral:
    case tkFolded: return ParseScalar(parent, own.Tag);
    case tkAlias:
      // An alias gives back the anchored value itself, which can't take a tag or a second anchor
      // for one place of use.
      if (own.Tag || !own.Anchor.empty()) RaiseUnexpected();
      return ParseAlias();
    case tkLBracket: return ParseFlowSequence(parent, own.Tag);
    case tkLBrace: return ParseFlowMapping(parent, own.Tag);
    case tkSequenceItem:
      if (startsBlock) return ParseSequence(parent, column, own.Tag);
      break;
    case tkSetItem:
      if (startsBlock) return ParseSet(parent, column, own.Tag);
      // A "? key" inside brackets is a single pair. The root has the same indent of -1 but no
      // parent, hence the test for one.
      if (indent < 0 && parent && parent->IsSequence()) return ParsePairs(parent, column, false, own.Tag, {});
      break;
    default: break;
  }
  RaiseUnexpected();
}

// At a key. In a sequence in brackets, one pair is a mapping of its own.
Ref<TYAMLValue> TYAMLParser::ParsePairs(TYAMLValue* parent, int column, bool startsBlock, const TYAMLTag& tag,
                                        const TProperties& key) {
  if (startsBlock && !FJSONMode) return ParseMapping(parent, column, tag, key);
  if (FJSONMode && parent && parent->IsSequence())
    RaiseError(u"Invalid syntax: object key-value pairs are not allowed in JSON arrays");
  if (FJSONMode && IsToken(tkValue)) RaiseError(u"Object keys must be quoted strings in JSON");
  // The order matters: the root has no parent, but outside brackets the second test ends the check
  // before parent is used. What gets through is a pair like "a: 1" in "[a: 1, b]", which becomes a
  // mapping with one key.
  if (startsBlock || !FLexer.IsInFlow() || !parent->IsSequence()) RaiseUnexpected();
  TNesting nesting(*this);
  auto mapping = NewCollection<TYAMLMapping>(parent, tag);
  ParseFlowPair(*mapping, key);
  return mapping;
}

// A few lines of aliases to aliases can stand for more values than there is memory: nobody who walks through a
// document shall meet that many.
void TYAMLParser::AddSize(uint64_t size) {
  // The whole size of the anchored value is added for each alias. If "a" has size 100, a list of
  // ten aliases to it costs 10 + 10 * 100 = 1010, and a list of ten aliases to that list 10110. An
  // input size of 1000 allows 1020000.
  FSize += size;
  if (FSize > 1'000'000 + 20 * FLexer.GetInputSize()) RaiseError(u"The aliases stand for too many values");
}

template <class T>
Ref<T> TYAMLParser::NewCollection(TYAMLValue* parent, const TYAMLTag& tag) {
  // Charged before the collection is made, so the limit strikes before the memory is taken.
  AddSize(SizeOfValue);
  auto collection = Make<T>(parent, tag);
  std::vector<TYAMLComment>& comments = FLexer.Comments();
  // Until some collection has taken comments, a root leaves them pending in the lexer for the next
  // collection inside it.
  if (comments.empty() || (!parent && FIsDocumentLevel)) return collection;
  for (const TYAMLComment& comment : comments) collection->AddComment(Text(comment.Value));
  // Emptied so that the next collection doesn't get the same comments again.
  comments.clear();
  FIsDocumentLevel = false;
  return collection;
}

Ref<TYAMLValue> TYAMLParser::MakeNull(TYAMLValue* parent, const TYAMLTag& tag) {
  AddSize(SizeOfValue);
  return Make<TYAMLValue>(parent, TYAMLValueType::vtNull, Text(), tag);
}

// Moves on behind a value; a comment on its last line is its own.
void TYAMLParser::TakeLineComment(TYAMLValue& value) {
  std::vector<TYAMLComment>& comments = FLexer.Comments();
  // The list belongs to the lexer and grows during NextToken, so both its size and the line must
  // be noted first. Only the first new comment can be the value's own: after "1 # one" with "#
  // two" on the next line, the value gets "one" and "two" stays pending.
  const size_t before = comments.size();
  const int line = FLexer.GetLine();
  NextToken(TYAMLLexer::OnlyKeys);
  if (comments.size() == before || comments[before].Line != line) return;
  value.SetComment(Text(comments[before].Value));
  comments.erase(comments.begin() + ptrdiff_t(before));
}

Ref<TYAMLValue> TYAMLParser::ParseScalar(TYAMLValue* parent, const TYAMLTag& tag) {
  const bool isBlock = IsToken(tkLiteral) || IsToken(tkFolded);
  // Quoted and block texts are strings whatever they contain; only plain text is looked at for its
  // type. This must happen before the token is passed.
  const TYAMLValueType type = IsToken(tkValue) ? KindOfPlain() : TYAMLValueType::vtString;
  AddSize(SizeOfValue + FToken->Value.size());
  auto value = Make<TYAMLValue>(parent, type, Text(FToken->Value), tag);
  // Comments behind a block scalar are left pending, not attached to it.
  isBlock ? NextToken(TYAMLLexer::OnlyKeys) : TakeLineComment(*value);
  return value;
}

TYAMLValueType TYAMLParser::KindOfPlain() {
  if (FJSONMode) return KindOfJSONLiteral();
  TextView text = FToken->Value;
  const TYAMLValueType type = TYAMLScalars::KindOf(text);
  if (type == TYAMLValueType::vtString && !TYAMLScalars::IsPlainText(text))
    RaiseError(Concat({u"Invalid characters in unquoted string: \"", text, u"\""}));
  return type;
}

// Goes from strict to lenient: exact words, valid numbers, near numbers with a message of their
// own, then bare words as strings. "-01" fails as a number and is reported for its leading zero;
// "abc" passes as a string; "yes" is refused.
TYAMLValueType TYAMLParser::KindOfJSONLiteral() {
  const TextView text = FToken->Value;
  if (text == u"true" || text == u"false") return TYAMLValueType::vtBoolean;
  if (text == u"null") return TYAMLValueType::vtNull;
  if (TYAMLScalars::IsJSONNumber(text)) return TYAMLScalars::KindOf(text);
  if (const Text fault = FaultOfJSONNumber(text); !fault.empty()) RaiseError(fault);
  if (!IsJSONWord(text))
    RaiseError(Concat({u"Invalid literal value in JSON: \"", text,
                       u"\". JSON only supports true, false, null, numbers, and quoted strings."}));
  return TYAMLValueType::vtString;
}

// Block collections

Ref<TYAMLValue> TYAMLParser::ParseSequence(TYAMLValue* parent, int column, const TYAMLTag& tag) {
  TNesting nesting(*this, column);
  auto sequence = NewCollection<TYAMLSequence>(parent, tag);
  do {
    NextToken(column);
    // The item gets the column of the dash as its indent, so a dash right below an empty item ends
    // that item as null and starts the next one.
    sequence->AddValue(ParseNode(sequence.Get(), column, TSlot::Item));
  } while (IsToken(tkSequenceItem, column));
  return sequence;
}

// "? item"; with a ": value" in it, it's a mapping after all.
Ref<TYAMLValue> TYAMLParser::ParseSet(TYAMLValue* parent, int column, const TYAMLTag& tag) {
  TNesting nesting(*this, column);
  auto set = NewCollection<TYAMLSet>(parent, tag);
  Ref<TYAMLValue> item;
  do {
    NextToken(column);
    item = ParseNode(set.Get(), column, TSlot::Item);
    // An item with a colon below it is held back, which also stops the loop. IsKey counts that
    // colon, so AtPair is true and the held item can't be lost with the return of the set.
    if (!IsToken(tkColon, column)) set->AddValue(std::exchange(item, nullptr));
  } while (!item && IsToken(tkSetItem, column));
  if (!AtPair(column)) return set;

  auto mapping = NewCollection<TYAMLMapping>(parent, tag);
  // Items read so far become keys without values: "? a", "? b", ": 1" on three lines give "a" a
  // null and "b" the value 1.
  for (const Ref<TYAMLValue>& key : *set) mapping->AddOrSetValue(KeyOf(key), MakeNull(mapping.Get()));
  if (item) {
    NextToken(column);
    ParsePairValue(*mapping, column, KeyOf(item), false, TSlot::Item);
  }
  while (AtPair(column)) ParsePair(*mapping, column, {});
  return mapping;
}

Ref<TYAMLValue> TYAMLParser::ParseMapping(TYAMLValue* parent, int column, const TYAMLTag& tag,
                                          const TProperties& firstKey) {
  TNesting nesting(*this, column);
  auto mapping = NewCollection<TYAMLMapping>(parent, tag);
  // The first pair is read without asking AtPair, which wants a key that is first on its line: in
  // "- a: 1" the key is not. Later keys must start a line at the same column.
  ParsePair(*mapping, column, firstKey);
  while (AtPair(column)) ParsePair(*mapping, column, {});
  return mapping;
}

bool TYAMLParser::AtPair(int column) const {
  return IsFirstAt(column) && (IsKey() || IsProperty() || IsToken(tkSetItem));
}

void TYAMLParser::ParsePair(TYAMLMapping& mapping, int column, TProperties key) {
  if (IsProperty()) {
    key = ParseProperties(TYAMLLexer::OnlyKeys);
    // Inside a mapping, properties must be followed by their key on the same line.
    if (FToken->Line != key.Line) RaiseLeftOver(tkValue);
  }
  if (IsToken(tkSetItem)) {
    NextToken(column);
    Text name = KeyOf(ParseNode(&mapping, column, TSlot::Item));
    // Without a colon at the column of the "?", the key stands alone and gets a null.
    if (!IsToken(tkColon, column)) return mapping.AddOrSetValue(std::move(name), MakeNull(&mapping));
    NextToken(column);
    return ParsePairValue(mapping, column, std::move(name), false, TSlot::Item);
  }
  if (!IsKey()) RaiseLeftOver(tkValue);
  // Tested while the key is still the current token. A quoted "<<" is an ordinary key.
  const bool merges = IsToken(tkValue) && FToken->Value == u"<<";
  Text name = KeyText(key);
  // Where the current token is the colon itself, the key is empty and NextToken passes it;
  // otherwise the colon still lies ahead in the lexer.
  if (!IsToken(tkColon)) FLexer.SkipColon();
  NextToken(column);
  ParsePairValue(mapping, column, std::move(name), merges, TSlot::PairValue);
}

void TYAMLParser::ParsePairValue(TYAMLMapping& mapping, int column, Text key, bool merges, TSlot slot) {
  // Asked before the value is read, so the error points to where the value begins, not behind it.
  if (FOptions.GetDuplicateKeyBehavior() == TYAMLDuplicateKeyBehavior::dkError && mapping.ContainsKey(key))
    RaiseError(Concat({u"duplicated mapping key : \"", key, u"\""}));
  Ref<TYAMLValue> value = ParseNode(&mapping, column, slot);
  merges ? Merge(mapping, value) : mapping.AddOrSetValue(std::move(key), std::move(value));
}

// "<<" takes a mapping or several; anything else is a value like others.
void TYAMLParser::Merge(TYAMLMapping& mapping, const Ref<TYAMLValue>& value) {
  if (value->IsMapping()) return mapping.MergeMapping(value->AsMapping());
  bool several = value->IsSequence();
  // All sources are looked at before the first is merged, so a list with one other item changes
  // nothing and is kept whole under "<<". An empty list counts as several and merges nothing.
  if (several)
    for (const Ref<TYAMLValue>& source : *value->AsSequence()) several = several && source->IsMapping();
  if (!several) return mapping.AddOrSetValue(u"<<", value);
  for (const Ref<TYAMLValue>& source : *value->AsSequence()) mapping.MergeMapping(source->AsMapping());
}

// Collections in brackets and braces

Ref<TYAMLValue> TYAMLParser::ParseFlowSequence(TYAMLValue* parent, const TYAMLTag& tag) {
  TNesting nesting(*this);
  auto sequence = NewCollection<TYAMLSequence>(parent, tag);
  NextToken(-1);
  if (FJSONMode && IsToken(tkComma)) RaiseError(u"Missing array element: array cannot start with comma in JSON");
  while (!IsToken(tkRBracket)) {
    sequence->AddValue(ParseNode(sequence.Get(), -1, TSlot::Flow));
    // At the end of the text ParseNode returns a null without complaint, so the missing bracket
    // has to be noticed here.
    if (IsToken(tkEOF)) RaiseError(u"Unexpected end of file in flow sequence (missing \"]\")");
    if (IsToken(tkRBracket)) break;
    if (!IsToken(tkComma)) RaiseError(u"Expected \",\" or \"]\" in flow sequence");
    NextToken(-1);
    // In YAML a trailing comma is fine: "[1, 2,]" leaves the loop at the bracket with two items.
    if (!FJSONMode) continue;
    if (IsToken(tkComma)) RaiseError(u"Missing array element: consecutive commas are not allowed in JSON");
    if (IsToken(tkRBracket)) RaiseError(u"Missing array element: trailing comma is not allowed in JSON");
  }
  CloseFlow(*sequence);
  return sequence;
}

Ref<TYAMLValue> TYAMLParser::ParseFlowMapping(TYAMLValue* parent, const TYAMLTag& tag) {
  TNesting nesting(*this);
  auto mapping = NewCollection<TYAMLMapping>(parent, tag);
  NextToken(-1);
  while (!IsToken(tkRBrace)) {
    ParseFlowPair(*mapping, {});
    if (IsToken(tkRBrace)) break;
    if (!IsToken(tkComma)) RaiseError(u"Expected \",\" or \"}\" in flow mapping");
    NextToken(-1);
    if (FJSONMode && IsToken(tkRBrace)) RaiseError(u"Expected key in flow mapping");
  }
  CloseFlow(*mapping);
  return mapping;
}

void TYAMLParser::CloseFlow(TYAMLValue& collection) {
  // A closing bracket marked as a key means that the whole collection stands before a colon.
  if (FToken->IsKey) RaiseComplexKey();
  TakeLineComment(collection);
}

void TYAMLParser::ParseFlowPair(TYAMLMapping& mapping, TProperties key) {
  if (IsToken(tkSetItem)) {
    NextToken(-1);
    // A "?" with nothing behind it is an empty key with a null.
    if (IsFlowEnd(FToken->Kind)) return mapping.AddOrSetValue(u"", MakeNull(&mapping));
  }
  if (IsProperty()) key = ParseProperties(-1);
  Text name = ParseFlowKey(key);
  const bool hasValue = IsToken(tkColon);
  if (FJSONMode && !hasValue) RaiseError(Concat({u"Expected Colon but got ", TokenName(FToken->Kind)}));
  if (hasValue) NextToken(-1);
  // YAML takes a missing value as null. In JSON the closing brace of {"a":} goes to ParseNode
  // instead, which refuses it.
  const bool isEmpty = !hasValue || (!FJSONMode && IsFlowEnd(FToken->Kind));
  mapping.AddOrSetValue(std::move(name), isEmpty ? MakeNull(&mapping) : ParseNode(&mapping, -1, TSlot::Flow));
}

// Up to the colon, if there is one: it may stand on a later line.
Text TYAMLParser::ParseFlowKey(const TProperties& key) {
  if (IsToken(tkEOF)) RaiseError(u"Unexpected end of file in flow mapping (expected key)");
  if (IsToken(tkLBracket) || IsToken(tkLBrace)) RaiseComplexKey();
  if (!IsToken(tkValue) && !IsToken(tkQuotedString) && !IsToken(tkAlias) && !IsToken(tkColon))
    RaiseError(u"Expected key in flow mapping");
  if (FJSONMode && !IsToken(tkQuotedString)) RaiseError(u"Object keys must be quoted strings in JSON");
  Text name = KeyText(key);
  // Afterwards ParseFlowPair looks at the current token for the colon. A key without the mark may
  // still have its colon further on, so the next token is fetched; a colon standing alone is left
  // in place.
  if (FToken->IsKey)
    FLexer.SkipColon();
  else if (!IsToken(tkColon))
    NextToken(-1);
  return name;
}

}  // namespace Orvane
