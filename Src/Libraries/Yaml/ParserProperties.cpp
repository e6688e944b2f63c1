/*
 * Handles what stands beside the values: tags, anchors, aliases, keys as text, and directives.
 * ClearDirectives sets the defaults for a document, ProcessDirective changes them, and ResolveTag
 * looks handles up in the result, so directives must be read before the content. Finish completes
 * a value and registers its anchor, and ParseAlias and KeyText find it again by name. As a value
 * is registered only once it is complete, an alias inside it can't refer to it, and no value
 * contains itself this way.
 */
#include "Libraries/Yaml/Exceptions.h"
#include "Libraries/Yaml/Parser.h"

// Tags, anchors and directives.

namespace Orvane {

// Reads all tags and anchors of a line.
TYAMLParser::TProperties TYAMLParser::ParseProperties(int indent) {
  TProperties found;
  found.Line = FToken->Line;
  // Stops at the end of the line on purpose: ParseNode compares lines to tell the properties of a
  // key from those of the collection around it.
  for (; IsProperty() && FToken->Line == found.Line; NextToken(indent)) {
    const bool isTag = IsToken(TYAMLTokenKind::tkTag);
    if (isTag ? found.Tag != nullptr : !found.Anchor.empty()) RaiseUnexpected();
    if (isTag)
      found.Tag = ResolveTag(FToken->Value);
    else
      found.Anchor = FToken->Value;
  }
  return found;
}

Ref<TYAMLTagInfo> TYAMLParser::ResolveTag(TextView text) const {
  Ref<TYAMLTagInfo> tag = TYAMLTagInfoFactory::ParseTag(text);
  // The factory knows nothing of the document's directives, so a prefix that differs is put in
  // here. With "!e!" declared for "x:", the tag "!e!foo" keeps its handle and suffix and gets the
  // prefix "x:".
  for (const Ref<TYAMLTagDirective>& directive : FTagDirectives)
    if (directive->GetHandle() == tag->GetHandle() && directive->GetPrefix() != tag->GetPrefix())
      tag = TYAMLTagInfoFactory::CreateCustomTag(tag->GetHandle(), tag->GetSuffix(), directive->GetPrefix());
  // Checked after the prefix is put in, so that a bad prefix is caught too. A tag that doesn't
  // print exactly as it was written is refused.
  if (tag->GetResolvedTag().find_first_of(u"<>") != Text::npos || tag->ToString() != text)
    RaiseError(u"Invalid tag name");
  return tag;
}

Ref<TYAMLValue> TYAMLParser::Finish(TYAMLValue* parent, const TProperties& own, Ref<TYAMLValue> value,
                                    uint64_t sizeBefore) {
  // The change to a set comes before the anchor, or aliases would get the mapping or sequence it
  // was made from.
  if (own.Tag && value->IsTaggedAs(u"!!set")) value = ToSet(parent, value);
  if (!own.Anchor.empty()) RegisterAnchor(own.Anchor, value, FSize - sizeBefore);
  return value;
}

// The set of a mapping's keys.
Ref<TYAMLValue> TYAMLParser::ToSet(TYAMLValue* parent, const Ref<TYAMLValue>& value) {
  // A value that is a set already is returned as it is. Otherwise a new set takes over tag and
  // comments: from a mapping the keys, whose values are dropped; from a sequence the items, with
  // scalars reduced to their text.
  if (value->IsSet()) return value;
  if (!value->IsCollection()) RaiseError(u"Cannot apply !!set tag to scalar value");
  auto set = Make<TYAMLSet>(parent, value->GetTagInfo());
  set->SetComments(value->AsCollection()->GetComments());
  set->SetComment(value->GetComment());
  if (value->IsMapping()) {
    for (const auto& pair : *value->AsMapping()) set->AddValue(pair.Key);
    return set;
  }
  for (const Ref<TYAMLValue>& item : *value->AsSequence())
    if (item->IsCollection())
      set->AddValue(item);
    else
      set->AddValue(item->AsString());
  return set;
}

void TYAMLParser::RegisterAnchor(const Text& name, Ref<TYAMLValue> value, uint64_t size) {
  // try_emplace leaves an existing entry alone and reports it, so a name can't be given twice in
  // one document.
  if (!FAnchors.try_emplace(name, TAnchored{std::move(value), size}).second)
    RaiseError(Concat({u"Anchor \"", name, u"\" already defined"}));
}

// An alias is the anchored value itself.
Ref<TYAMLValue> TYAMLParser::ParseAlias() {
  auto found = FAnchors.find(FToken->Value);
  if (found == FAnchors.end()) RaiseError(Concat({u"Undefined alias \"", FToken->Value, u"\""}));
  const TAnchored& anchored = found->second;
  // Charged with the full size of the value, as if it were written out again; otherwise nested
  // aliases would slip past the limit.
  AddSize(anchored.Size);
  NextToken(TYAMLLexer::OnlyKeys);
  return anchored.Value;
}

// Leaves the current token in place; the callers move on past the key and its colon.
Text TYAMLParser::KeyText(const TProperties& key) {
  if (IsToken(TYAMLTokenKind::tkColon)) return {};  // nothing before it
  Text text(FToken->Value);
  if (IsToken(TYAMLTokenKind::tkAlias)) {
    auto found = FAnchors.find(text);
    if (found == FAnchors.end()) RaiseError(Concat({u"Undefined alias \"", text, u"\""}));
    // An alias as a key stands for the text of its value, which must be a scalar.
    text = KeyOf(found->second.Value);
  }
  AddSize(text.size());
  // Keys are kept as mere text, so an anchored key gets a string value of its own, without a
  // parent, for aliases to find. For "abc" its size is 1 + 3 = 4.
  if (!key.Anchor.empty())
    RegisterAnchor(key.Anchor, Make<TYAMLValue>(nullptr, TYAMLValueType::vtString, text), 1 + text.size());
  return text;
}

Text TYAMLParser::KeyOf(const Ref<TYAMLValue>& value) {
  if (!value->IsScalar()) RaiseComplexKey();
  return value->AsString();
}

void TYAMLParser::RaiseComplexKey() const {
  RaiseError(u"complex keys in non flow format are not currently supported");
}

void TYAMLParser::ClearDirectives() {
  FYAMLVersion = TYAMLVersionDirective::YAML_1_2();
  // The two standard handles are ordinary entries, so a TAG directive can replace them.
  FTagDirectives = {Make<TYAMLTagDirective>(u"!", u"!"), Make<TYAMLTagDirective>(u"!!", Text(YAMLStandardPrefix))};
  FHasYAMLDirective = false;
}

void TYAMLParser::ProcessDirective() {
  TextView line = FToken->Value.substr(1);
  // Without a blank the whole line is the name, and the arguments are empty.
  size_t blank = std::min(line.find_first_of(u" \t"), line.size());
  TextView name = line.substr(0, blank), arguments = Trim(line.substr(blank));
  if (size_t comment = arguments.find(u" #"); comment != TextView::npos)
    arguments = Trim(arguments.substr(0, comment));
  // Directives with other names are passed over without an error.
  if (SameText(name, u"YAML")) ParseYAMLDirective(arguments);
  if (SameText(name, u"TAG")) ParseTAGDirective(arguments);
}

void TYAMLParser::ParseYAMLDirective(TextView arguments) {
  // FYAMLVersion holds a default from the start and can't show whether a directive was read, hence
  // the flag; exchange sets it and returns its old state.
  if (std::exchange(FHasYAMLDirective, true))
    RaiseError(u"Multiple YAML directives are not allowed in the same document");
  size_t point = arguments.find(u'.');
  if (point == TextView::npos) RaiseError(u"Invalid YAML directive format, expected \"major.minor\"");
  auto major = TryInt32(arguments.substr(0, point)), minor = TryInt32(arguments.substr(point + 1));
  if (!major || !minor) RaiseError(u"Invalid YAML version numbers");
  auto version = Make<TYAMLVersionDirective>(*major, *minor);
  const Text text = version->ToString();
  if (*major > 1)
    RaiseError(
        Concat({u"Unsupported YAML version ", text, u" - major version ", IntToText(*major), u" not supported"}));
  // Version 1.1 and major versions below 1 are tested for compatibility; a later minor version
  // such as 1.3 is accepted without the test.
  if (*minor <= 2 || *major < 1)
    if (!version->IsCompatible(*TYAMLVersionDirective::YAML_1_2()))
      RaiseError(Concat({u"Incompatible YAML version ", text}));
  FYAMLVersion = version;
}

void TYAMLParser::ParseTAGDirective(TextView arguments) {
  if (arguments.empty()) RaiseError(u"TAG directive requires handle and prefix");
  size_t blank = arguments.find_first_of(u" \t");
  if (blank == TextView::npos) RaiseError(u"TAG directive requires both handle and prefix");
  const Text handle(arguments.substr(0, blank));
  arguments = Trim(arguments.substr(blank));
  // The arguments come trimmed, so text follows the blank found above and the prefix is not empty.
  // Whatever stands behind a second blank is ignored.
  const Text prefix(arguments.substr(0, arguments.find_first_of(u" \t")));
  if (handle[0] != u'!') RaiseError(u"TAG handle must start with \"!\"");
  // "!" alone and "!!" pass, "!e!" passes, "!e" does not.
  if (handle.size() > 1 && handle.back() != u'!') RaiseError(u"Named TAG handle must end with \"!\"");
  auto directive = Make<TYAMLTagDirective>(handle, prefix);
  // A known handle is replaced in place, so handles stay unique and redefining one doesn't count
  // towards the limit. With the two defaults, 98 new handles fit.
  for (Ref<TYAMLTagDirective>& known : FTagDirectives)
    if (known->GetHandle() == handle) return void(known = directive);
  constexpr size_t most = 100;  // each tag is looked up among them
  if (FTagDirectives.size() >= most) RaiseError(u"Too many TAG directives");
  FTagDirectives.push_back(directive);
}

}  // namespace Orvane
