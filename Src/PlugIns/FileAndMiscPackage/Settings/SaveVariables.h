#pragma once

#include "Core/Actions/Action.h"
#include "Core/Actions/ActionEditing.h"
#include "Forms/PropertyPage.h"

namespace Orvane {
class IniDocument;
}

namespace Orvane::Files {

// The base of actions that keep the values of variables in a section of an ini file.
class TPMVariablesSaveLoadAction : public TPMAction,
                                   public IActionRenameVariableReferences,
                                   public IPMCustomUnusedVariableSearch {
public:
  static void Describe(ClassBuilder<TPMVariablesSaveLoadAction>& c);
  Text GetFormattedDescription() const override;
  void RenameVariableReference(const TStrings& newNames) override { RenameVariables(FVariables, newNames); }
  void SearchForUnusedVariables(TStrings& names) const override;

protected:
  void CheckKey();
  bool IsEnciphered(const Text& name) const;  // with a key, texts are
  Text Stored(const Text& value, bool isEnciphered) const;  // as the file has it

  Text FINIFile, FSectionName = u"PMVariables", FCookie;
  TStrings FVariables;
};

class TPMVariablesSaveAction : public TPMVariablesSaveLoadAction {
public:
  static void Describe(ClassBuilder<TPMVariablesSaveAction>& c);
  bool Execute() override;

private:
  struct TValue {
    Text Name, Value, Problem = {};
  };
  Text ValueToSave(const Text& name) const;
  std::vector<TValue> ValuesToSave();
  void Write(std::vector<TValue>& values, IniDocument& ini, const Text& section) const;

  bool FEraseSection = true, FSaveAll = false;
};
void SaveVariablesPage(PageBuilder& p);
void SaveVariablesOptionsPage(PageBuilder& p);

class TPMVariablesLoadAction : public TPMVariablesSaveLoadAction {
public:
  static void Describe(ClassBuilder<TPMVariablesLoadAction>& c);
  bool Execute() override;

private:
  Text TypeAt(int line) const;  // of the variable in that line
  void Complain(bool fails, TextView complaint, const Text& name);
  void HandleMissing(int line, const Text& file, const Text& section);
  Text Deciphered(const Text& stored, const Text& name, const Text& type) const;
  void Set(const Text& name, const Text& type, const IniDocument& ini, const Text& section);

  bool FFailIfVariableNotDefined = true, FFailIfVariableNotInIniFile = true;
  bool FCreateVarInINIifNotExists = false, FIgnoreFileNotFound = false;
  TStrings FVariableTypes;  // line by line those of the variables
};
void LoadVariablesPage(PageBuilder& p);
void LoadVariablesOptionsPage(PageBuilder& p);

}  // namespace Orvane::Files
