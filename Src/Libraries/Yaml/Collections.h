#pragma once

#include "Libraries/Yaml/KeyIndex.h"
#include "Libraries/Yaml/Value.h"
#include "Runtime/NameMap.h"

#include <set>

namespace Orvane {

class TYAMLCollection : public TYAMLValue {
public:
  // The comment lines above it; the comment behind it, on its last line, is that of any value.
  const std::vector<Text>& GetComments() { return Extras().Comments; }
  bool GetHasComments() const { return FExtras && !FExtras->Comments.empty(); }
  void SetComments(std::vector<Text> lines) { Extras().Comments = std::move(lines); }
  void AddComment(Text line) { Extras().Comments.push_back(std::move(line)); }
  void ClearComments() { Extras().Comments.clear(); }

  virtual void Clear() = 0;

  // The values that a path leads to from here; see Path.h.
  TYAMLMatches Query(TextView path);
  bool QuerySingle(TextView path, Ref<TYAMLValue>& value);

protected:
  using TYAMLValue::TYAMLValue;
};

// A position outside the sequence raises, except for `GetItem`, which answers with null.
class TYAMLSequence : public TYAMLCollection {
public:
  explicit TYAMLSequence(TYAMLValue* parent = nullptr, const TYAMLTag& tag = {})
      : TYAMLSequence(parent, TYAMLValueType::vtSequence, tag) {}
  ~TYAMLSequence() override;

  int GetCount() const override { return int(FItems.size()); }
  Ref<TYAMLValue> GetItem(int index);
  Ref<TYAMLValue> GetNodes(int index) override { return GetItem(index); }
  Ref<TYAMLValue> GetValue(TextView key) override;
  void Clear() override;

  Text GetString(int index) { return At(index)->AsString(); }
  int32_t GetInt(int index) { return int32_t(GetLong(index)); }
  int64_t GetLong(int index) { return At(index)->AsInteger(); }
  uint64_t GetULong(int index) { return uint64_t(GetLong(index)); }
  double GetFloat(int index) { return At(index)->AsFloat(); }
  int64_t GetCurrency(int index) { return At(index)->AsCurrency(); }
  TDateTime GetDateTime(int index) { return At(index)->AsLocalDateTime(); }
  TDateTime GetUtcDateTime(int index) { return At(index)->AsUTCDateTime(); }
  bool GetBool(int index) { return At(index)->AsBoolean(); }
  Ref<TYAMLSequence> GetArray(int index) { return At(index)->AsSequence(); }
  Ref<TYAMLMapping> GetObj(int index) { return At(index)->AsMapping(); }

  void SetString(int index, Text value) { SetScalar(index, std::move(value)); }
  void SetInt(int index, int32_t value) { SetScalar(index, value); }
  void SetLong(int index, int64_t value) { SetScalar(index, value); }
  void SetULong(int index, uint64_t value) { SetScalar(index, value); }
  void SetFloat(int index, double value) { SetScalar(index, value); }
  void SetCurrency(int index, int64_t amount);
  void SetDateTime(int index, TDateTime value);
  void SetUtcDateTime(int index, TDateTime value);
  void SetBool(int index, bool value) { SetScalar(index, value); }
  void SetArray(int index, const Ref<TYAMLSequence>& value) { At(index) = value; }
  void SetObject(int index, const Ref<TYAMLMapping>& value);

  // Adds the value itself, not a copy. Its parent stays as it was.
  template <std::derived_from<TYAMLValue> T>
  void AddValue(Ref<T> value) { AddMember(std::move(value)); }
  // These make a value, and return it.
  Ref<TYAMLValue> AddValue(const TYAMLScalar& value, const TYAMLTag& tag = {});
  template <std::same_as<bool> Flag>  // so that no tag is taken for it
  Ref<TYAMLValue> AddValue(TDateTime value, Flag isUTC, const TYAMLTag& tag = {}) {
    return AddTimestamp(value, isUTC, tag);
  }
  Ref<TYAMLValue> AddCurrencyValue(int64_t amount, const TYAMLTag& tag = {});
  Ref<TYAMLMapping> AddMapping(const TYAMLTag& tag = {});
  Ref<TYAMLSequence> AddSequence(const TYAMLTag& tag = {});
  Ref<TYAMLSet> AddSet(const TYAMLTag& tag = {});

  std::vector<Ref<TYAMLValue>>::const_iterator begin() const { return FItems.begin(); }
  std::vector<Ref<TYAMLValue>>::const_iterator end() const { return FItems.end(); }

protected:
  TYAMLSequence(TYAMLValue* parent, TYAMLValueType type, const TYAMLTag& tag)
      : TYAMLCollection(parent, type, {}, tag) {}
  virtual void AddMember(Ref<TYAMLValue> value);

private:
  Ref<TYAMLValue>& At(int index);
  Ref<TYAMLValue> AddTimestamp(TDateTime value, bool isUTC, const TYAMLTag& tag);
  void SetScalar(int index, const TYAMLScalar& value);
  template <class T> Ref<T> AddNew(const TYAMLTag& tag);

  std::vector<Ref<TYAMLValue>> FItems;
};

// What a path leads to. Nobody else holds that sequence, and so it is walked through without an asterisk:
// for (auto& value : document->Query(u"$.books"))
class TYAMLMatches : public Ref<TYAMLSequence> {
public:
  TYAMLMatches(Ref<TYAMLSequence> found) : Ref(std::move(found)) {}

  auto begin() const { return Get()->begin(); }
  auto end() const { return Get()->end(); }
  TYAMLSequence& operator*() const& { return Ref::operator*(); }
  TYAMLSequence& operator*() && = delete;  // it would be gone before the first value is looked at
};

// A sequence that takes no text twice, ignoring case.
class TYAMLSet final : public TYAMLSequence {
public:
  explicit TYAMLSet(TYAMLValue* parent = nullptr, const TYAMLTag& tag = {})
      : TYAMLSequence(parent, TYAMLValueType::vtSet, tag) {}
  void Clear() override;

protected:
  void AddMember(Ref<TYAMLValue> value) override;

private:
  std::set<Text, LessIgnoringCase> FValues;
};

// Values by name, in the order in which the names came.
class TYAMLMapping final : public TYAMLCollection {
public:
  struct TPair {
    Text Key;
    Ref<TYAMLValue> Value;
  };

  explicit TYAMLMapping(TYAMLValue* parent = nullptr, const TYAMLTag& tag = {})
      : TYAMLCollection(parent, TYAMLValueType::vtMapping, {}, tag) {}
  ~TYAMLMapping() override;

  int GetCount() const override { return int(FPairs.size()); }
  const Text& GetKey(int index) const;
  Ref<TYAMLValue> GetNodes(int index) override;
  Ref<TYAMLValue> GetValue(TextView key) override;  // null for a key that isn't there
  bool TryGetValue(TextView key, Ref<TYAMLValue>& value) override;
  bool ContainsKey(TextView key) const { return Find(key) != nullptr; }
  bool Contains(TextView key) const { return ContainsKey(key); }
  void Clear() override;

  // A key that isn't there yet gets an empty value, which is then returned.
  Text GetObjectString(TextView key) { return At(key, u"")->AsString(); }
  int32_t GetObjectInt(TextView key) { return int32_t(GetObjectLong(key)); }
  int64_t GetObjectLong(TextView key) { return At(key, 0)->AsInteger(); }
  uint64_t GetObjectULong(TextView key) { return uint64_t(GetObjectLong(key)); }
  double GetObjectFloat(TextView key) { return At(key, 0.0)->AsFloat(); }
  int64_t GetObjectCurrency(TextView key) { return At(key, 0.0)->AsCurrency(); }
  TDateTime GetObjectDateTime(TextView key);
  TDateTime GetObjectUtcDateTime(TextView key);
  bool GetObjectBool(TextView key) { return At(key, false)->AsBoolean(); }
  Ref<TYAMLSequence> GetArray(TextView key);
  Ref<TYAMLMapping> GetObj(TextView key);

  void SetObjectString(TextView key, Text value) { AddOrSetValue(key, std::move(value)); }
  void SetObjectInt(TextView key, int32_t value) { AddOrSetValue(key, value); }
  void SetObjectLong(TextView key, int64_t value) { AddOrSetValue(key, value); }
  void SetObjectULong(TextView key, uint64_t value) { AddOrSetValue(key, value); }
  void SetObjectFloat(TextView key, double value) { AddOrSetValue(key, value); }
  void SetObjectCurrency(TextView key, int64_t amount) { AddOrSetCurrencyValue(key, amount); }
  void SetObjectDateTime(TextView key, TDateTime value) { AddOrSetValue(key, value, false, u"!!timestamp"); }
  void SetObjectUtcDateTime(TextView key, TDateTime value) { AddOrSetValue(key, value, true, u"!!timestamp"); }
  void SetObjectBool(TextView key, bool value) { AddOrSetValue(key, value); }
  void SetArray(TextView key, const Ref<TYAMLSequence>& value) { AddOrSetValue(key, value); }
  void SetObject(TextView key, const Ref<TYAMLMapping>& value) { AddOrSetValue(key, value); }

  // The value itself; its parent stays what it was.
  template <class Key, std::derived_from<TYAMLValue> T>
  void AddOrSetValue(Key&& key, Ref<T> value) { Store(Text(std::forward<Key>(key)), std::move(value)); }
  // These make a value, and return it.
  Ref<TYAMLValue> AddOrSetValue(TextView key, const TYAMLScalar& value, const TYAMLTag& tag = {});
  template <std::same_as<bool> Flag>
  Ref<TYAMLValue> AddOrSetValue(TextView key, TDateTime value, Flag isUTC, const TYAMLTag& tag = {}) {
    return StoreTimestamp(key, value, isUTC, tag);
  }
  Ref<TYAMLValue> AddOrSetCurrencyValue(TextView key, int64_t amount, const TYAMLTag& tag = {});
  Ref<TYAMLSequence> AddOrSetSequence(TextView key, const TYAMLTag& tag = {});
  Ref<TYAMLMapping> AddOrSetMapping(TextView key, const TYAMLTag& tag = {});
  Ref<TYAMLSet> AddOrSetSet(TextView key, const TYAMLTag& tag = {});

  void MergeMapping(const Ref<TYAMLMapping>& source);  // the pairs whose keys aren't there yet

  std::vector<TPair>::const_iterator begin() const { return FPairs.begin(); }
  std::vector<TPair>::const_iterator end() const { return FPairs.end(); }

private:
  const TPair* Find(TextView key) const;
  void Store(Text key, Ref<TYAMLValue> value);
  Ref<TYAMLValue> StoreTimestamp(TextView key, TDateTime value, bool isUTC, const TYAMLTag& tag);
  Ref<TYAMLValue> At(TextView key, const TYAMLScalar& initial);
  template <class T> Ref<T> StoreNew(TextView key, const TYAMLTag& tag);

  std::vector<TPair> FPairs;
  TYAMLKeyIndex FIndex;  // once there are more than a few
};

}  // namespace Orvane
