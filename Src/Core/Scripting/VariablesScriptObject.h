#pragma once

#include "Core/Variables/Forward.h"
#include "Runtime/NameMap.h"
#include "Runtime/ScriptObject.h"

#include <optional>

namespace Orvane {

// The variables of a build, each by its name.
class TVariableNames : public TObject, public IScriptObject {
public:
  void SetVariables(const Ref<TVariableNamespace>& variables);

  int GetIDOfName(TextView name) override;
  // Variables of the environment are fixed: when a script makes up a name such as "path", that must not
  // change the PATH of programs.
  bool IsFixed(int id) override;
  Variant Invoke(int id, std::span<const Variant> arguments) override;
  void Put(int id, const Variant& value, std::span<const Variant> indexes = {}) override;
  uint64_t ChangeOfText(int id) override;
  bool TryAppend(int id, const Text& more, size_t limit) override;

protected:
  static constexpr int FirstVariable = 1000;
  const Ref<TVariableNamespace>& Variables() const { return FVariables; }
  Variant ValueOf(TextView name);
  void SetValueOf(TextView name, const Variant& value);

private:
  struct TNamed {
    Text Name;
    uint64_t SearchedText = 0;  // the change of the text in which no secret was found
    uint64_t SearchedFor = 0;   // the change of the secrets that were known then
  };
  TNamed& Named(int id) { return FNamed.at(size_t(id - FirstVariable)); }
  std::optional<TPlainText> PlainText(const Text& name, size_t lengthOfEnd = 0) const;

  Ref<TVariableNamespace> FVariables;
  NameMap<int> FNumbers;  // of those that a script has named
  std::vector<TNamed> FNamed;
};

// What scripts know as PMVariables. Besides the variables it has GetVariable(name), SetVariable(name, value),
// GetCount() with GetVariableByIndex(index), and GetVariableList(): all names, each on a line, also those of
// the environment.
class TPMVariablesScriptObject : public TVariableNames {
public:
  int GetIDOfName(TextView name) override;
  ScriptMember KindOf(int id) override;
  Variant Invoke(int id, std::span<const Variant> arguments) override;
  void Put(int id, const Variant& value, std::span<const Variant> indexes = {}) override;

private:
  Text ListNames() const;

  std::vector<Text> FAll;  // as they were when a script last asked for one of the latter two
};

}  // namespace Orvane
