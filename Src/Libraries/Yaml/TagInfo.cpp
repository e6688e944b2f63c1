/*
 * Turns the written form of a tag into its kind, its resolved text and its parts, and checks and
 * orders such tags. ParseTag looks at the first characters and hands the pieces to one of the
 * Create methods, which build the finished object. A text that fits no form isn't refused, but
 * becomes an unresolved tag with an empty resolved text.
 */
#include "Libraries/Yaml/TagInfo.h"

#include "Libraries/Yaml/CharUtils.h"

#include <algorithm>

namespace Orvane {

// The kind counts too: "!!int" and "!<tag:yaml.org,2002:int>" resolve to the same text and still
// differ. The handle doesn't count, and null equals no tag.
bool TYAMLTagInfo::AreEqual(const Ref<TYAMLTagInfo>& other) const {
  return other && FTagType == other->FTagType && SameText(FResolvedTag, other->FResolvedTag);
}

Ref<TYAMLTagInfo> TYAMLTagInfoFactory::ParseTag(TextView text) {
  text = Trim(text);
  // Must come first, as the tests below read the first and second character, and a lone "!" has no
  // second one.
  if (text.empty() || text == u"?" || text == u"!") return CreateUnresolvedTag(text);
  if (text[0] != u'!') {
    if (!IsValidTagURI(text)) return CreateUnresolvedTag(text);
    return Make<TYAMLTagInfo>(TYAMLTagType::ytGlobal, Text(text), Text(text));
  }
  if (text.size() > 3 && text[1] == u'<' && text.back() == u'>')
    return CreateVerbatimTag(text.substr(2, text.size() - 3));
  if (text[1] == u'!') return CreateStandardTag(text.substr(2));
  // The search starts behind the first "!". In "!e!x" it finds 2, which gives the handle "!e!" and
  // the suffix "x"; "!x" has no second "!" and is local.
  size_t handleEnd = text.find(u'!', 1);
  if (handleEnd == TextView::npos) return CreateLocalTag(text.substr(1));
  return CreateCustomTag(text.substr(0, handleEnd + 1), text.substr(handleEnd + 1), {});
}

Ref<TYAMLTagInfo> TYAMLTagInfoFactory::CreateStandardTag(TextView name) {
  return Make<TYAMLTagInfo>(TYAMLTagType::ytStandard, Concat({u"!!", name}), Concat({YAMLStandardPrefix, name}),
                            u"!!", Text(name), Text(YAMLStandardPrefix));
}

Ref<TYAMLTagInfo> TYAMLTagInfoFactory::CreateLocalTag(TextView name) {
  Text tag = Concat({u"!", name});
  return Make<TYAMLTagInfo>(TYAMLTagType::ytLocal, tag, tag, u"!", Text(name), u"!");
}

// Without a prefix the handle isn't declared, and stands for itself.
Ref<TYAMLTagInfo> TYAMLTagInfoFactory::CreateCustomTag(TextView handle, TextView suffix, TextView prefix) {
  // With the handle "!e!", the suffix "x" and the prefix "tag:a:" the resolved text is "tag:a:x".
  return Make<TYAMLTagInfo>(TYAMLTagType::ytCustom, Concat({handle, suffix}),
                            Concat({prefix.empty() ? handle : prefix, suffix}), Text(handle), Text(suffix),
                            Text(prefix));
}

Ref<TYAMLTagInfo> TYAMLTagInfoFactory::CreateVerbatimTag(TextView uri) {
  return Make<TYAMLTagInfo>(TYAMLTagType::ytVerbatim, Concat({u"!<", uri, u">"}), Text(uri));
}

Ref<TYAMLTagInfo> TYAMLTagInfoFactory::CreateUnresolvedTag(TextView text) {
  return Make<TYAMLTagInfo>(TYAMLTagType::ytUnresolved, Text(text), Text());
}

bool TYAMLTagInfoFactory::IsValidTagHandle(TextView handle) {
  if (handle.size() < 2 || handle.front() != u'!' || handle.back() != u'!') return false;
  TextView name = handle.substr(1, handle.size() - 2);
  // "!!" passes, since its name is empty and 0 equals 0.
  return CountOfClass(name, ccIdentifier) == name.size();
}

bool TYAMLTagInfoFactory::IsValidTagSuffix(TextView suffix) {
  auto valid = [](char16_t c) {
    return IsOfClass(c, ccAlphaNumeric) || TextView(u"%-./:;@_~").find(c) != TextView::npos;
  };
  return !suffix.empty() && std::all_of(suffix.begin(), suffix.end(), valid);
}

bool TYAMLTagInfoFactory::IsValidTagURI(TextView text) { return text.find(u':') != TextView::npos; }

int TYAMLTagInfoFactory::CompareTagsByPriority(const TYAMLTagInfo& a, const TYAMLTagInfo& b) {
  auto rank = [](const TYAMLTagInfo& tag) {
    // Local, verbatim and unresolved tags share the last rank, so only their resolved texts order
    // them.
    return tag.IsStandardTag() ? 0 : tag.IsGlobalTag() ? 1 : tag.IsCustomTag() ? 2 : 3;
  };
  if (int difference = rank(a) - rank(b)) return difference;
  return CompareText(a.GetResolvedTag(), b.GetResolvedTag());
}

Text TYAMLTagInfoFactory::GetStandardTagType(TextView name) {
  static constexpr struct { TextView Name, Type; } names[] = {
      {u"str", u"string"}, {u"int", u"integer"},  {u"real", u"float"},
      {u"bool", u"boolean"}, {u"seq", u"sequence"}, {u"map", u"mapping"},
  };
  for (const auto& known : names)
    if (known.Name == name) return Text(known.Type);
  // A name outside the table comes back unchanged, as "timestamp" does.
  return Text(name);
}

}  // namespace Orvane
