/*
 * Gives tests a small project in memory, an action whose work is a function, and matchers for the
 * start and end of a text. An action that was added to the project finds its variables, encryption
 * algorithm, global scripts and persisted values there. Variables and Persisted are public, so a
 * test can prepare and inspect them directly.
 */
#pragma once

#include "../RecordingContext.h"
#include "Core/Actions/ActionScript.h"
#include "Core/Actions/RegisterActionTypes.h"
#include "Core/Serialization/StoredProject.h"
#include "Core/Variables/VariableNamespace.h"
#include "Core/VarLens/ExpressionExpander.h"
#include "Support.h"

#include <gmock/gmock.h>

#include <map>

namespace Orvane {

MATCHER_P(Starts, start, "") { return TextView(arg).starts_with(TextView(start)); }
MATCHER_P(Ends, end, "") { return TextView(arg).ends_with(TextView(end)); }

// As much of a project as a running action needs.
class TTestProject : public TStoredProject, public IActionProject {
public:
  TTestProject() { InstallExpressionExpander(); }

  // Makes the project the root object of the action, but keeps no reference in a field of this
  // class, so the caller should hold the action.
  Ref<TPMAction> Add(const Ref<TPMAction>& action) {
    action->SetRootObject(this);
    return action;
  }
  void Define(const Text& name, const Text& value, TVariableType type = TVariableType::btString) {
    Variables->AddVariable({.Name = name, .VariableType = type, .DefaultValue = value});
  }
  Text ValueOf(TextView name) const { return Variables->GetVariableValue(name).ToText(); }

  TCryptoAlgorithm GetCryptoAlgorithm() const override { return TCryptoAlgorithm::AES256; }
  bool HasEditPassword() const override { return false; }
  Ref<TVariableNamespace> GetVariables() const override { return Variables; }
  Text GetFileName() const override { return u"/projects/sample.pmp8"; }
  Text GetGlobalScriptText(TextView) override { return u"function shared() { return 'of all'; }"; }
  void ProjectInfoActionPersistValue(const Text& id, const Text& name, const Text& value) override {
    // The id and the name form one key: id A1 and name Source are kept under A1/Source. A later
    // value for the same pair replaces the earlier one.
    Persisted[id + u"/" + name] = value;
  }
  Text ProjectInfoActionRetrieveValue(const Text& id, const Text& name) const override {
    auto found = Persisted.find(id + u"/" + name);
    return found == Persisted.end() ? Text() : found->second;
  }
  void ProjectInfoActionClearPersistValues(const Text& id) override {
    std::erase_if(Persisted, [&](auto& entry) { return entry.first.starts_with(id); });
  }

  const Ref<TVariableNamespace> Variables = Make<TVariableNamespace>();
  std::map<Text, Text> Persisted;
};

// An action whose work is a function.
class TWorkAction : public TPMAction {
public:
  static void Describe(ClassBuilder<TWorkAction>& c) {
    c.Base<TPMAction>().Title(u"Work");
    c.Published(u"Source", &TWorkAction::Source);
    c.Published(u"Cookie", &TWorkAction::Cookie).Encrypted();
  }
  explicit TWorkAction(std::function<bool(TWorkAction&)> work = [](TWorkAction&) { return true; })
      : Work(std::move(work)) {
    ClassInfo::Of<TWorkAction>();
  }
  TPMActionType GetActionType() const override { return Type; }
  bool Execute() override {
    // Counted before the work runs, so the function sees the number of its own attempt, starting
    // with 1.
    Attempts++;
    return Work(*this);
  }

  std::function<bool(TWorkAction&)> Work;
  TPMActionType Type = TPMActionType::atStandardAction;
  std::atomic<int> Attempts = 0;
  Text Source, Cookie;
};

// Can be called again for the same name: the tests rely on the new text replacing the old one.
inline void SetScript(TPMAction& action, TextView name, TextView text) {
  action.AddScript(name)->SetScript(text);
}

}  // namespace Orvane
