#pragma once

#include "Libraries/Yaml/Scalars.h"
#include "Libraries/Yaml/TagInfo.h"
#include "Runtime/DateTime.h"

#include <memory>

namespace Orvane {

// A tag where one may be given: as text or as its description.
struct TYAMLTag {
  TYAMLTag() = default;
  TYAMLTag(TextView text) : Info(text.empty() ? nullptr : TYAMLTagInfoFactory::ParseTag(text)) {}
  TYAMLTag(const char16_t* text) : TYAMLTag(TextView(text)) {}
  TYAMLTag(const Text& text) : TYAMLTag(TextView(text)) {}
  TYAMLTag(Ref<TYAMLTagInfo> info) : Info(std::move(info)) {}

  Ref<TYAMLTagInfo> Info;
};

// A scalar, and what all values of a document have in common. A standard tag that a value is made with decides its
// kind, and its text must fit; tags that it gets later change nothing else.
class TYAMLValue : public TObject {
public:
  TYAMLValue() = default;
  TYAMLValue(TYAMLValue* parent, TYAMLValueType type, Text text, const TYAMLTag& tag = {});

  TYAMLValueType GetValueType() const { return FValueType; }
  const Text& GetRawValue() const { return FRawValue; }
  // The collection that the value was made for, while that lives.
  Ref<TYAMLValue> GetParent() const { return FParent.Data(); }
  Ref<TYAMLValue> FindRoot();
  Text GetComment() const { return FExtras ? FExtras->Comment : Text(); }  // behind the value, on its line
  void SetComment(Text comment) { Extras().Comment = std::move(comment); }
  Text GetTag() const { return GetTagInfo() ? GetTagInfo()->ToString() : Text(); }
  Ref<TYAMLTagInfo> GetTagInfo() const { return FExtras ? FExtras->TagInfo : nullptr; }
  void SetTag(TextView text) { SetTagInfo(TYAMLTag(text).Info); }
  void SetTagInfo(Ref<TYAMLTagInfo> info) { Extras().TagInfo = std::move(info); }
  void ClearTag() { SetTagInfo(nullptr); }
  bool IsTaggedAs(TextView shortTag) const;  // "!!int"

  bool IsNull() const { return FValueType == TYAMLValueType::vtNull; }
  bool IsBoolean() const { return FValueType == TYAMLValueType::vtBoolean; }
  bool IsInteger() const { return FValueType == TYAMLValueType::vtInteger; }
  bool IsFloat() const { return FValueType == TYAMLValueType::vtFloat; }
  bool IsString() const { return FValueType == TYAMLValueType::vtString; }
  bool IsSequence() const { return FValueType == TYAMLValueType::vtSequence; }  // a set is none
  bool IsMapping() const { return FValueType == TYAMLValueType::vtMapping; }
  bool IsSet() const { return FValueType == TYAMLValueType::vtSet; }
  bool IsTimeStamp() const { return FValueType == TYAMLValueType::vtTimestamp; }
  bool IsAlias() const { return FValueType == TYAMLValueType::vtAlias; }
  bool IsCollection() const { return IsSequence() || IsMapping() || IsSet(); }
  bool IsScalar() const { return !IsCollection() && !IsAlias(); }
  bool IsNumeric() const { return IsInteger() || IsFloat(); }

  // All but `AsString` raise for a value of another kind.
  bool AsBoolean() const;
  int64_t AsInteger() const;
  double AsFloat() const;
  int64_t AsCurrency() const;  // in ten-thousandths
  Text AsString() const { return IsNull() ? Text() : FRawValue; }
  TDateTime AsLocalDateTime() const;
  TDateTime AsUTCDateTime() const;
  Ref<TYAMLSequence> AsSequence();
  Ref<TYAMLMapping> AsMapping();
  Ref<TYAMLSet> AsSet();
  Ref<TYAMLCollection> AsCollection();
  Text ToString() const;  // for people: with the tag

  // What collections answer.
  virtual int GetCount() const { return 0; }
  virtual Ref<TYAMLValue> GetNodes(int index);
  virtual Ref<TYAMLValue> GetValue(TextView key);
  virtual bool TryGetValue(TextView key, Ref<TYAMLValue>& value);  // without the key, `value` is null

protected:
  // What few values have.
  struct TExtras {
    Ref<TYAMLTagInfo> TagInfo;
    Text Comment;
    std::vector<Text> Comments;
  };
  TExtras& Extras();
  std::unique_ptr<TExtras> FExtras;

private:
  void ApplyTag();
  void Become(TYAMLValueType type, const char16_t* tagName, bool fits);
  void Require(TYAMLValueType type, const char16_t* name) const;

  TYAMLValueType FValueType = TYAMLValueType::vtNull;
  Text FRawValue;
  WeakRef<TYAMLValue> FParent;
};

}  // namespace Orvane
