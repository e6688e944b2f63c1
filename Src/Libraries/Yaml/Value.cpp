/*
 * Gives a value its kind and reads its text as that kind. The text is kept as it came; a tag given
 * to the constructor can change the kind, after a trial reading shows that the text fits. The As
 * methods check the kind first and convert the text anew at each call, so nothing converted is
 * stored. Collections share this base, and here their lookups just raise.
 */
#include "Libraries/Yaml/Value.h"

#include "Libraries/Yaml/Collections.h"
#include "Libraries/Yaml/DateUtils.h"
#include "Runtime/Exceptions.h"

namespace Orvane {
namespace {

// Runs a conversion only to learn whether it raises, and drops its result. Exceptions of other
// types pass through.
template <class Read>
bool Succeeds(Read read) {
  try {
    read();
    return true;
  } catch (const Exception&) {
    return false;
  }
}

bool IsYAMLBoolean(TextView text) {
  for (TextView word : {u"true", u"false", u"yes", u"no", u"on", u"off"})
    if (SameText(text, word)) return true;
  return false;
}

}  // namespace

TYAMLValue::TYAMLValue(TYAMLValue* parent, TYAMLValueType type, Text text, const TYAMLTag& tag)
    : FValueType(type), FRawValue(std::move(text)), FParent(parent) {
  if (!tag.Info) return;
  SetTagInfo(tag.Info);
  // Collections and aliases keep the kind they were made with, whatever their tag says. A text
  // that doesn't fit raises from here, so no value comes into being.
  if (IsScalar()) ApplyTag();
}

// Made at the first use, so that values without tag or comments carry just a null pointer. Readers
// must test FExtras for null themselves.
TYAMLValue::TExtras& TYAMLValue::Extras() {
  if (!FExtras) FExtras = std::make_unique<TExtras>();
  return *FExtras;
}

bool TYAMLValue::IsTaggedAs(TextView shortTag) const {
  Ref<TYAMLTagInfo> info = GetTagInfo();
  // How the tag is written doesn't tell: a document may give "!!" another meaning.
  return info && SameText(info->GetResolvedTag(), Concat({YAMLStandardPrefix, shortTag.substr(2)}));
}

void TYAMLValue::ApplyTag() {
  // A view into FRawValue, valid only until that changes; the branch for "!!null" clears it last.
  TextView text = FRawValue;
  if (IsTaggedAs(u"!!str") || GetTag() == u"!") {  // "!" alone says that it's no more than a text
    FValueType = TYAMLValueType::vtString;
  } else if (IsTaggedAs(u"!!int")) {
    // The trial runs before Become is called, as it is an argument, so the kind is still the old
    // one if the text doesn't fit.
    Become(TYAMLValueType::vtInteger, u"integer value \"%\" for !!int tag",
           Succeeds([&] { TYAMLScalars::ToInteger(text); }));
  } else if (IsTaggedAs(u"!!float")) {
    Become(TYAMLValueType::vtFloat, u"float value \"%\" for !!float tag",
           Succeeds([&] { TYAMLScalars::ToFloat(text); }));
  } else if (IsTaggedAs(u"!!bool")) {
    Become(TYAMLValueType::vtBoolean, u"boolean value \"%\" for !!bool tag", IsYAMLBoolean(text));
  } else if (IsTaggedAs(u"!!timestamp")) {
    Become(TYAMLValueType::vtTimestamp, u"timestamp value \"%\" for !!timestamp tag",
           Succeeds([&] { TYAMLDateUtils::ISO8601StrToUTCDateTime(text); }));
  } else if (IsTaggedAs(u"!!null")) {
    FValueType = TYAMLValueType::vtNull;
    FRawValue.clear();
  }
}

void TYAMLValue::Become(TYAMLValueType type, const char16_t* complaint, bool fits) {
  // The "%" in the complaint gives way to the text: "abc" under "!!int" raises with: Invalid
  // integer value "abc" for !!int tag.
  if (!fits) throw Exception(u"Invalid " + ReplaceAll(complaint, u"%", FRawValue));
  FValueType = type;
}

Ref<TYAMLValue> TYAMLValue::FindRoot() {
  // Each step holds a strong reference to the parent, which the value itself holds only weakly.
  // Where a collection above is gone, the climb ends at the last one still alive; a value without
  // a parent is its own root.
  Ref<TYAMLValue> root = this;
  while (Ref<TYAMLValue> parent = root->GetParent()) root = parent;
  return root;
}

void TYAMLValue::Require(TYAMLValueType type, const char16_t* name) const {
  if (FValueType != type) throw Exception(Concat({u"Value is not ", name}));
}

bool TYAMLValue::AsBoolean() const {
  Require(TYAMLValueType::vtBoolean, u"a boolean");
  return TYAMLScalars::ToBoolean(FRawValue);
}

int64_t TYAMLValue::AsInteger() const {
  Require(TYAMLValueType::vtInteger, u"an integer");
  return TYAMLScalars::ToInteger(FRawValue);
}

double TYAMLValue::AsFloat() const {
  Require(TYAMLValueType::vtFloat, u"a float");
  return TYAMLScalars::ToFloat(FRawValue);
}

int64_t TYAMLValue::AsCurrency() const {
  // An integer isn't taken for a float here, so "3" raises unless the value was made as a float.
  Require(TYAMLValueType::vtFloat, u"a float");
  return TYAMLScalars::ToCurrency(FRawValue);
}

TDateTime TYAMLValue::AsLocalDateTime() const {
  Require(TYAMLValueType::vtTimestamp, u"a timestamp");
  return TYAMLDateUtils::ISO8601StrToLocalDateTime(FRawValue);
}

TDateTime TYAMLValue::AsUTCDateTime() const {
  Require(TYAMLValueType::vtTimestamp, u"a timestamp");
  return TYAMLDateUtils::ISO8601StrToUTCDateTime(FRawValue);
}

Ref<TYAMLSequence> TYAMLValue::AsSequence() {
  Require(TYAMLValueType::vtSequence, u"a sequence");
  // The cast itself checks nothing and relies on the kind, so only an object of the collection
  // class may carry the kind of one. The same holds for the three methods below.
  return static_cast<TYAMLSequence*>(this);
}

Ref<TYAMLMapping> TYAMLValue::AsMapping() {
  Require(TYAMLValueType::vtMapping, u"a mapping : ");
  return static_cast<TYAMLMapping*>(this);
}

Ref<TYAMLSet> TYAMLValue::AsSet() {
  Require(TYAMLValueType::vtSet, u"a set");
  return static_cast<TYAMLSet*>(this);
}

Ref<TYAMLCollection> TYAMLValue::AsCollection() {
  if (!IsCollection()) throw Exception(u"Value is not a collection");
  return static_cast<TYAMLCollection*>(this);
}

Text TYAMLValue::ToString() const {
  Text text = FRawValue;
  if (IsNull()) text = u"null";
  if (IsSequence()) text = u"[Sequence]";
  if (IsMapping()) text = u"[Mapping]";
  if (IsSet()) text = u"[Set]";
  // The raw text of an alias is the name without the star, which is added here.
  if (IsAlias()) text = u"*" + FRawValue;
  return GetTagInfo() ? Concat({GetTag(), u" ", text}) : text;
}

Ref<TYAMLValue> TYAMLValue::GetNodes(int) { throw Exception(u"Cannot access Nodes on non-sequence type"); }
Ref<TYAMLValue> TYAMLValue::GetValue(TextView) { throw Exception(u"Cannot access Values on non-mapping type"); }

bool TYAMLValue::TryGetValue(TextView, Ref<TYAMLValue>& value) {
  // Cleared before raising, so the caller isn't left with the result of an earlier lookup.
  value = nullptr;
  throw Exception(u"Cannot access values on non-mapping type");
}

}  // namespace Orvane
