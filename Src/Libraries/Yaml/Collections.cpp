/*
 * Holds the members of YAML sequences, sets and mappings and makes the values put into them. Plain
 * data becomes a TYAMLValue with the collection as its parent, which then goes through At or
 * AddMember in a sequence and through Store in a mapping. TYAMLSet overrides AddMember to leave
 * out duplicates. Lookups by key share Find, which walks the pairs while they are few and relies
 * on FIndex after that.
 */
#include "Libraries/Yaml/Collections.h"

#include "Libraries/Yaml/DateUtils.h"
#include "Libraries/Yaml/Path.h"
#include "Runtime/Exceptions.h"
#include "Runtime/Numbers.h"

namespace Orvane {
namespace {

// Must not be 0, which TYAMLDateUtils writes as an empty text.
constexpr TDateTime MinDateTime = -657434.0;  // 0100-01-01

// A document can nest more collections than the stack can destroy within each other: deeper ones wait until
// the others are destroyed.
template <class Members>
void ReleaseYAMLMembers(Members& members) noexcept {
  // In a chain of 250 sequences, each held only by the one before, the 101st finds the depth at
  // 100 and hands its items over. The 102nd then starts again at depth 1, and the 201st hands over
  // once more.
  constexpr int deepest = 100;
  // Sequences and mappings count apart, since each instance of the template has its own variables,
  // and each thread too.
  thread_local int depth = 0;
  thread_local std::vector<Members>* waiting = nullptr;
  if (depth == deepest) return waiting->push_back(std::move(members));
  std::vector<Members> own;
  // The outermost call lends its list to those within it, and so releases what they put off once
  // they have returned.
  if (depth++ == 0) waiting = &own;
  members.clear();
  while (!own.empty()) {
    // Taken out of the list first, because clearing it can add to that same list and move its
    // elements.
    Members last = std::move(own.back());
    own.pop_back();
    last.clear();
  }
  if (--depth == 0) waiting = nullptr;
}

Text ISO8601Text(TDateTime value, bool isUTC) {
  return isUTC ? TYAMLDateUtils::UTCDateToISO8601Str(value) : TYAMLDateUtils::LocalDateToISO8601Str(value);
}

Ref<TYAMLValue> NewScalar(TYAMLValue* parent, const TYAMLScalar& value, const TYAMLTag& tag) {
  return Make<TYAMLValue>(parent, value.Type, value.Value, tag);
}

// A timestamp is kept as text. The flag picks how its zone is written; the date and time
// themselves aren't converted.
Ref<TYAMLValue> NewTimestamp(TYAMLValue* parent, TDateTime value, bool isUTC, const TYAMLTag& tag) {
  return Make<TYAMLValue>(parent, TYAMLValueType::vtTimestamp, ISO8601Text(value, isUTC), tag);
}

Ref<TYAMLValue> NewCurrency(TYAMLValue* parent, int64_t amount, const TYAMLTag& tag) {
  return Make<TYAMLValue>(parent, TYAMLValueType::vtFloat, TYAMLScalars::FromCurrency(amount), tag);
}

Ref<TYAMLValue> NewNull(TYAMLValue* parent) { return Make<TYAMLValue>(parent, TYAMLValueType::vtNull, Text()); }

}  // namespace

TYAMLMatches TYAMLCollection::Query(TextView path) { return TYAMLPathProcessor::Query(this, path); }
bool TYAMLCollection::QuerySingle(TextView path, Ref<TYAMLValue>& value) {
  return TYAMLPathProcessor::QuerySingle(this, path, value);
}

// Runs before the vector's own destructor, which would destroy nested members within each other
// without a limit.
TYAMLSequence::~TYAMLSequence() {
  ReleaseYAMLMembers(FItems);
}

// The null is a new value that isn't put into the sequence.
Ref<TYAMLValue> TYAMLSequence::GetItem(int index) {
  return index >= 0 && index < GetCount() ? FItems[size_t(index)] : NewNull(this);
}

Ref<TYAMLValue> TYAMLSequence::GetValue(TextView) {
  throw Exception(u"Cannot access Values on sequence type. Use Nodes[index] instead.");
}

void TYAMLSequence::Clear() {
  FItems.clear();
  ClearComments();
}

// Returns the place itself, so the setters can replace what stands there. They can't append: an
// index equal to the count raises.
Ref<TYAMLValue>& TYAMLSequence::At(int index) {
  if (index < 0 || index >= GetCount()) throw EArgumentOutOfRangeException(u"Index > " + IntToText(GetCount()));
  return FItems[size_t(index)];
}

void TYAMLSequence::SetScalar(int index, const TYAMLScalar& value) { At(index) = NewScalar(this, value, {}); }
void TYAMLSequence::SetCurrency(int index, int64_t amount) { At(index) = NewCurrency(this, amount, {}); }
void TYAMLSequence::SetDateTime(int index, TDateTime value) { At(index) = NewTimestamp(this, value, false, {}); }
void TYAMLSequence::SetUtcDateTime(int index, TDateTime value) { At(index) = NewTimestamp(this, value, true, {}); }

void TYAMLSequence::SetObject(int index, const Ref<TYAMLMapping>& value) { At(index) = value; }

// The ways of adding all end in this virtual method, so an override governs them all.
void TYAMLSequence::AddMember(Ref<TYAMLValue> value) {
  if (!value) throw EArgumentNilException(u"cannot add nil to sequence");
  if (FItems.empty()) FItems.reserve(4);
  FItems.push_back(std::move(value));
}

Ref<TYAMLValue> TYAMLSequence::AddValue(const TYAMLScalar& value, const TYAMLTag& tag) {
  Ref<TYAMLValue> made = NewScalar(this, value, tag);
  // The reference is copied, not moved, as the caller gets the value back even where a set doesn't
  // take it.
  AddMember(made);
  return made;
}

Ref<TYAMLValue> TYAMLSequence::AddTimestamp(TDateTime value, bool isUTC, const TYAMLTag& tag) {
  Ref<TYAMLValue> made = NewTimestamp(this, value, isUTC, tag);
  AddMember(made);
  return made;
}

Ref<TYAMLValue> TYAMLSequence::AddCurrencyValue(int64_t amount, const TYAMLTag& tag) {
  Ref<TYAMLValue> made = NewCurrency(this, amount, tag);
  AddMember(made);
  return made;
}

template <class T>
Ref<T> TYAMLSequence::AddNew(const TYAMLTag& tag) {
  Ref<T> made = Make<T>(this, tag);
  AddMember(made);
  return made;
}

Ref<TYAMLMapping> TYAMLSequence::AddMapping(const TYAMLTag& tag) { return AddNew<TYAMLMapping>(tag); }
Ref<TYAMLSequence> TYAMLSequence::AddSequence(const TYAMLTag& tag) { return AddNew<TYAMLSequence>(tag); }
Ref<TYAMLSet> TYAMLSequence::AddSet(const TYAMLTag& tag) { return AddNew<TYAMLSet>(tag); }

void TYAMLSet::Clear() {
  TYAMLSequence::Clear();
  // Without this, texts from before the clearing would still be refused as duplicates.
  FValues.clear();
}

// Collections have no text, so each is a member of its own.
void TYAMLSet::AddMember(Ref<TYAMLValue> value) {
  // The insertion is test and record in one: after "Yes", a "yes" is dropped without an error. So
  // is an empty reference, for which a plain sequence raises.
  if (value && (value->IsCollection() || FValues.insert(value->AsString()).second))
    TYAMLSequence::AddMember(std::move(value));
}

TYAMLMapping::~TYAMLMapping() {
  ReleaseYAMLMembers(FPairs);
}

const Text& TYAMLMapping::GetKey(int index) const {
  if (index < 0 || index >= GetCount()) throw EArgumentOutOfRangeException(u"Argument out of range");
  return FPairs[size_t(index)].Key;
}

Ref<TYAMLValue> TYAMLMapping::GetNodes(int) {
  throw Exception(u"Cannot access Nodes on mapping type. Use Values[\"key\"] instead.");
}

Ref<TYAMLValue> TYAMLMapping::GetValue(TextView key) {
  const TPair* pair = Find(key);
  return pair ? pair->Value : NewNull(this);
}

bool TYAMLMapping::TryGetValue(TextView key, Ref<TYAMLValue>& value) {
  const TPair* pair = Find(key);
  // On a miss the caller still gets a value object, and only the result tells that the key is
  // absent.
  value = pair ? pair->Value : Make<TYAMLValue>();
  return pair != nullptr;
}

void TYAMLMapping::Clear() {
  FPairs.clear();
  FIndex.Clear();
  // The tag outlives the clearing, the comments don't. The new extras are built before the
  // assignment frees the old ones.
  FExtras = GetTagInfo() ? std::make_unique<TExtras>(TExtras{GetTagInfo(), {}, {}}) : nullptr;
}

const TYAMLMapping::TPair* TYAMLMapping::Find(TextView key) const {
  if (!FIndex.IsEmpty()) {
    // The index yields places in FPairs, and the function tells it the key at a place. The pointer
    // returned holds only until FPairs grows or is cleared.
    size_t place = FIndex.Find(key, [&](size_t i) { return TextView(FPairs[i].Key); });
    return place == TYAMLKeyIndex::Nowhere ? nullptr : &FPairs[place];
  }
  for (const TPair& pair : FPairs)
    if (pair.Key == key) return &pair;
  return nullptr;
}

void TYAMLMapping::Store(Text key, Ref<TYAMLValue> value) {
  constexpr size_t few = 12;
  if (const TPair* pair = Find(key)) {
    // An existing key keeps its position and its spelling; only the value changes.
    const_cast<TPair*>(pair)->Value = std::move(value);
    return;
  }
  if (FPairs.empty()) FPairs.reserve(4);
  FPairs.push_back({std::move(key), std::move(value)});
  // The index starts with the 13th pair. As Find trusts it alone from then on, this first call has
  // to cover the 12 earlier pairs as well, for which it gets the count and a way to read each key.
  if (FPairs.size() > few) FIndex.Add(FPairs.size(), [&](size_t i) { return TextView(FPairs[i].Key); });
}

// Reading a missing key changes the mapping: the initial value is stored, then returned.
Ref<TYAMLValue> TYAMLMapping::At(TextView key, const TYAMLScalar& initial) {
  const TPair* pair = Find(key);
  return pair ? pair->Value : AddOrSetValue(key, initial);
}

TDateTime TYAMLMapping::GetObjectDateTime(TextView key) {
  // The default is stored and then read back like any other value, so both cases take the same
  // path through the text.
  if (!ContainsKey(key)) SetObjectDateTime(key, MinDateTime);
  return GetValue(key)->AsLocalDateTime();
}

TDateTime TYAMLMapping::GetObjectUtcDateTime(TextView key) {
  if (!ContainsKey(key)) SetObjectUtcDateTime(key, MinDateTime);
  return GetValue(key)->AsUTCDateTime();
}

Ref<TYAMLSequence> TYAMLMapping::GetArray(TextView key) {
  // Only a missing key gets a new sequence; a value of another kind is left to AsSequence and
  // isn't replaced.
  return ContainsKey(key) ? GetValue(key)->AsSequence() : AddOrSetSequence(key);
}

Ref<TYAMLMapping> TYAMLMapping::GetObj(TextView key) {
  return ContainsKey(key) ? GetValue(key)->AsMapping() : AddOrSetMapping(key);
}

Ref<TYAMLValue> TYAMLMapping::AddOrSetValue(TextView key, const TYAMLScalar& value, const TYAMLTag& tag) {
  Ref<TYAMLValue> made = NewScalar(this, value, tag);
  Store(Text(key), made);
  return made;
}

Ref<TYAMLValue> TYAMLMapping::StoreTimestamp(TextView key, TDateTime value, bool isUTC, const TYAMLTag& tag) {
  Ref<TYAMLValue> made = NewTimestamp(this, value, isUTC, tag);
  Store(Text(key), made);
  return made;
}

Ref<TYAMLValue> TYAMLMapping::AddOrSetCurrencyValue(TextView key, int64_t amount, const TYAMLTag& tag) {
  Ref<TYAMLValue> made = NewCurrency(this, amount, tag);
  Store(Text(key), made);
  return made;
}

template <class T>
Ref<T> TYAMLMapping::StoreNew(TextView key, const TYAMLTag& tag) {
  // Whatever the key held before is replaced by an empty collection, unlike in GetArray and
  // GetObj, which keep it.
  Ref<T> made = Make<T>(this, tag);
  Store(Text(key), made);
  return made;
}

Ref<TYAMLSequence> TYAMLMapping::AddOrSetSequence(TextView key, const TYAMLTag& tag) {
  return StoreNew<TYAMLSequence>(key, tag);
}
Ref<TYAMLMapping> TYAMLMapping::AddOrSetMapping(TextView key, const TYAMLTag& tag) {
  return StoreNew<TYAMLMapping>(key, tag);
}
Ref<TYAMLSet> TYAMLMapping::AddOrSetSet(TextView key, const TYAMLTag& tag) { return StoreNew<TYAMLSet>(key, tag); }

// Scalars are copied, so that each has the parent it stands in; collections are shared.
void TYAMLMapping::MergeMapping(const Ref<TYAMLMapping>& source) {
  if (!source || source == this) return;
  for (const auto& [key, value] : *source) {
    // Pairs already here win over those of the source.
    if (ContainsKey(key)) continue;
    // Timestamps are shared like collections, so both mappings then hold the same object, whose
    // parent stays what it was.
    if (!value->IsScalar() || value->IsTimeStamp()) {
      Store(key, value);
      continue;
    }
    // A boolean's text is made from its value, so the copy has the spelling of BoolToText.
    Text text = value->IsBoolean() ? BoolToText(value->AsBoolean()) : value->AsString();
    Store(key, Make<TYAMLValue>(this, value->GetValueType(), std::move(text), value->GetTagInfo()));
  }
}

}  // namespace Orvane
