/*
 * Describes a tag by its kind, its written form and its resolved text, and declares the factory
 * that builds such descriptions from text or from parts. The description can't change once it is
 * made, so values may share one. Code that compares meanings goes by the resolved text, while
 * output for people goes by the written form.
 */
#pragma once

#include "Libraries/Yaml/Forward.h"
#include "Runtime/Object.h"
#include "Runtime/Text.h"

namespace Orvane {

enum class TYAMLTagType {
  ytStandard,    // !!name
  ytGlobal,      // a URI
  ytLocal,       // !name
  ytCustom,      // !handle!name
  ytVerbatim,    // !<URI>
  ytUnresolved,  // none of these
};

// The resolved text of a standard tag is this and its name: "!!int" stands for
// "tag:yaml.org,2002:int".
inline constexpr TextView YAMLStandardPrefix = u"tag:yaml.org,2002:";

// A tag: how it was written, and what it stands for.
class TYAMLTagInfo final : public TObject {
public:
  // Takes the parts as they come and doesn't check that they fit together. The factory methods
  // keep them consistent.
  TYAMLTagInfo(TYAMLTagType type, Text originalText, Text resolvedTag, Text handle = {}, Text suffix = {},
               Text prefix = {})
      : FTagType(type), FOriginalText(std::move(originalText)), FResolvedTag(std::move(resolvedTag)),
        FHandle(std::move(handle)), FSuffix(std::move(suffix)), FPrefix(std::move(prefix)) {}

  TYAMLTagType GetTagType() const { return FTagType; }
  const Text& GetOriginalText() const { return FOriginalText; }
  const Text& GetResolvedTag() const { return FResolvedTag; }
  const Text& GetHandle() const { return FHandle; }
  const Text& GetSuffix() const { return FSuffix; }
  const Text& GetPrefix() const { return FPrefix; }

  // The six tests exclude each other, as a tag has one kind. A verbatim tag isn't a standard one,
  // even when its URI has the standard prefix.
  bool IsStandardTag() const { return FTagType == TYAMLTagType::ytStandard; }
  bool IsGlobalTag() const { return FTagType == TYAMLTagType::ytGlobal; }
  bool IsLocalTag() const { return FTagType == TYAMLTagType::ytLocal; }
  bool IsCustomTag() const { return FTagType == TYAMLTagType::ytCustom; }
  bool IsVerbatimTag() const { return FTagType == TYAMLTagType::ytVerbatim; }
  bool IsUnresolved() const { return FTagType == TYAMLTagType::ytUnresolved; }

  bool AreEqual(const Ref<TYAMLTagInfo>& other) const;
  // Falls back to the resolved text only for a tag made without a written form.
  const Text& ToString() const { return FOriginalText.empty() ? FResolvedTag : FOriginalText; }

private:
  const TYAMLTagType FTagType;
  // Handle, suffix and prefix stay empty for global, verbatim and unresolved tags. A custom tag
  // has an empty prefix as long as its handle isn't declared.
  const Text FOriginalText, FResolvedTag, FHandle, FSuffix, FPrefix;
};

struct TYAMLTagInfoFactory {
  static Ref<TYAMLTagInfo> ParseTag(TextView text);

  static Ref<TYAMLTagInfo> CreateStandardTag(TextView name);
  static Ref<TYAMLTagInfo> CreateLocalTag(TextView name);
  static Ref<TYAMLTagInfo> CreateCustomTag(TextView handle, TextView suffix, TextView prefix);
  static Ref<TYAMLTagInfo> CreateVerbatimTag(TextView uri);
  static Ref<TYAMLTagInfo> CreateUnresolvedTag(TextView text);

  static bool IsValidTagHandle(TextView handle);
  static bool IsValidTagSuffix(TextView suffix);
  static bool IsValidTagURI(TextView text);
  // For sorting: standard tags first, then global, then custom ones.
  static int CompareTagsByPriority(const TYAMLTagInfo& a, const TYAMLTagInfo& b);
  static Text GetStandardTagType(TextView name);  // "int" and "integer" are "integer"
};

}  // namespace Orvane
