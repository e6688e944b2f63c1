/*
 * Holds a YAML document in memory: one root value, the version and tag directives that go with it,
 * and the options for writing it. The kind checks and conversions go straight to the root, so a
 * caller can treat the document much like the value itself. Root, options and version are set
 * once, at construction; the list of tag directives stays open to changes.
 */
#pragma once

#include "Libraries/Yaml/Collections.h"
#include "Libraries/Yaml/Options.h"

namespace Orvane {

// "%YAML 1.2"
class TYAMLVersionDirective final : public TObject {
public:
  TYAMLVersionDirective(int major, int minor) : FMajor(major), FMinor(minor) {}
  static Ref<TYAMLVersionDirective> YAML_1_1() { return Make<TYAMLVersionDirective>(1, 1); }
  static Ref<TYAMLVersionDirective> YAML_1_2() { return Make<TYAMLVersionDirective>(1, 2); }

  int GetMajor() const { return FMajor; }
  int GetMinor() const { return FMinor; }
  Text ToString() const;
  // Versions 1.1 and 1.2 go with each other in both directions. Another one, such as 1.3, is
  // compatible with nothing, not even with itself.
  bool IsCompatible(const TYAMLVersionDirective& other) const { return IsKnown() && other.IsKnown(); }

private:
  bool IsKnown() const { return FMajor == 1 && (FMinor == 1 || FMinor == 2); }

  const int FMajor, FMinor;
};

// "%TAG !e! tag:example.com,2000:"
class TYAMLTagDirective final : public TObject {
public:
  TYAMLTagDirective(Text handle, Text prefix) : FHandle(std::move(handle)), FPrefix(std::move(prefix)) {}

  const Text& GetHandle() const { return FHandle; }
  const Text& GetPrefix() const { return FPrefix; }
  Text ToString() const { return Concat({FHandle, u" ", FPrefix}); }

private:
  const Text FHandle, FPrefix;
};

using TYAMLTagDirectives = std::vector<Ref<TYAMLTagDirective>>;

// A value with what belongs to it in a file: directives, and options for writing.
class TYAMLDocument final : public TObject {
public:
  TYAMLDocument() : TYAMLDocument(Make<TYAMLSequence>()) {}
  // The root must not be null, as the checks and conversions below call it without a test. A null
  // version becomes 1.2, so that GetVersion() has an object to give.
  explicit TYAMLDocument(Ref<TYAMLValue> root, Ref<TYAMLVersionDirective> version = nullptr,
                         TYAMLTagDirectives tagDirectives = {})
      : FRoot(std::move(root)), FYAMLVersion(version ? std::move(version) : TYAMLVersionDirective::YAML_1_2()),
        FTagDirectives(std::move(tagDirectives)) {}

  const Ref<TYAMLValue>& GetRoot() const { return FRoot; }
  const Ref<TYAMLEmitOptions>& GetOptions() const { return FOptions; }
  const Ref<TYAMLVersionDirective>& GetVersion() const { return FYAMLVersion; }
  // A reference to the document's own list: what a caller adds or removes there changes the
  // document.
  TYAMLTagDirectives& GetTagDirectives() { return FTagDirectives; }

  bool GetIsMapping() const { return FRoot->IsMapping(); }
  bool GetIsSequence() const { return FRoot->IsSequence(); }
  bool GetIsSet() const { return FRoot->IsSet(); }
  bool GetIsScalar() const { return FRoot->IsScalar(); }
  bool GetIsNull() const { return FRoot->IsNull(); }
  Ref<TYAMLMapping> AsMapping() const { return FRoot->AsMapping(); }
  Ref<TYAMLSequence> AsSequence() const { return FRoot->AsSequence(); }
  Ref<TYAMLSet> AsSet() const { return FRoot->AsSet(); }

  TYAMLMatches Query(TextView path) const;
  bool QuerySingle(TextView path, Ref<TYAMLValue>& value) const;

  // Writes YAML, by the document's own options.
  void WriteToFile(TextView fileName);
  Text ToYAMLString();

private:
  const Ref<TYAMLValue> FRoot;
  // Made anew for each document, so settings changed here don't reach other documents.
  const Ref<TYAMLEmitOptions> FOptions = Make<TYAMLEmitOptions>();
  const Ref<TYAMLVersionDirective> FYAMLVersion;
  TYAMLTagDirectives FTagDirectives;
};

}  // namespace Orvane
