#pragma once

#include "Libraries/Yaml/Yaml.h"
#include "Support.h"

namespace Orvane {

inline Text CompactJson(const TYAMLDocuments& documents) {
  std::vector<Text> texts;
  for (const Ref<TYAMLDocument>& document : documents) {
    document->GetOptions()->SetPrettyPrint(false);
    texts.push_back(TYAML::WriteToJSONString(document));
  }
  return Join(texts, u"\n");
}

// What a text says, as JSON with a line for each document; or why it can't be read.
inline Text ReadAsJson(TextView yaml, bool jsonMode = false) {
  auto options = TYAML::CreateParserOptions();
  options->SetJSONMode(jsonMode);
  try {
    return CompactJson(TYAML::LoadAllFromString(yaml, options));
  } catch (const Exception& error) {
    return error.Message();
  }
}

// Also where one has been written in another way, as " 7" and "7".
inline bool IsSameNumber(TYAMLValue& a, TYAMLValue& b) {
  if (a.IsInteger()) return a.AsInteger() == b.AsInteger();
  return a.IsFloat() && a.AsFloat() == b.AsFloat();
}

// The path to the first value that isn't the same in both trees, or nothing. An empty set is written as a list.
inline Text FirstDifference(TYAMLValue& a, TYAMLValue& b) {
  auto tag = [](TYAMLValue& value) { return value.GetTagInfo() ? value.GetTagInfo()->GetResolvedTag() : Text(); };
  if (a.GetCount() != b.GetCount() || tag(a) != tag(b)) return u"/";
  if (a.GetValueType() != b.GetValueType() && !(a.IsSet() && a.GetCount() == 0)) return u"/";
  if (a.AsString() != b.AsString() && !IsSameNumber(a, b))
    return Concat({u"/ ", a.AsString(), u" | ", b.AsString()});
  for (int i = 0; i < a.GetCount(); i++) {
    auto child = [&](TYAMLValue& value) {
      return value.IsMapping() ? value.AsMapping()->GetValue(value.AsMapping()->GetKey(i)) : value.GetNodes(i);
    };
    if (a.IsMapping() && a.AsMapping()->GetKey(i) != b.AsMapping()->GetKey(i))
      return u"/ key " + a.AsMapping()->GetKey(i);
    if (Text below = FirstDifference(*child(a), *child(b)); !below.empty())
      return Concat({u"/", IntToText(i), below});
  }
  return {};
}

}  // namespace Orvane
