/*
 * Calls another target of the project and passes its outcome back as the outcome of this action.
 * Execute finds the target by its ID and checks that it has actions, then Call sets up a runner
 * and hands it the parameter values. The errors of the run are kept in two fields, from which
 * GetErrors and GetErrorActionDescription answer later. The rest edits, searches and stores the
 * parameter values, which exist as a list of objects and, for editing, as lines of "Name=Value".
 */
#include "Core/BuiltInActions/FlowControl/RunActionListAction.h"

#include "Core/Actions/ActionContext.h"
#include "Core/BuiltInActions/ParameterLines.h"
#include "Core/Project/Project.h"
#include "Core/Stepping/TargetDependencyRunner.h"
#include "Core/Targets/TargetCollection.h"

#include <algorithm>

namespace Orvane {

void TRunActionListAction::Describe(ClassBuilder<TRunActionListAction>& c) {
  c.Base<TPMAction>().StoredAs(u"action.actionlist.run").Title(u"Run Target").Keywords(u"Call");
  c.HelpPage(1650, u"RunActionList.html");
  c.Published(u"ActionListID", &TRunActionListAction::FActionListID);
  // Not stored, as GetChildren hands over the list itself. These lines would lack the variables
  // that take values back.
  c.Published(u"Parameters", &TRunActionListAction::GetParameters, &TRunActionListAction::SetParameters)
      .NotStored();
  c.Published(u"FailIfActionListEmpty", &TRunActionListAction::FFailIfActionListEmpty).Default();
  c.Published(u"ResetDependencyChain", &TRunActionListAction::FResetDependencyChain).Default();
  c.Method(u"SetActionListByName", &TRunActionListAction::SetActionListByName);
  c.Captions({u"ActionListID=Target", u"Parameters=Target Parameters"});
  c.Help({u"FailIfActionListEmpty=Fail if the target has no actions",
          u"ResetDependencyChain=Targets that it depends on run again even if they have run already as "
          u"dependencies",
          u"ActionListID=The TargetID of the Target to run",
          u"Parameters=Sets the Target parameters to specific values"});
  c.NotSearched({u"Parameters"});  // DoInternalSearch finds what is in them
}

// ---- The target ----

Ref<TTarget> TRunActionListAction::FindTarget() const {
  auto context = GetActionContext();
  // During a run the project comes from the context, otherwise from the action's own place. The
  // result is null without a project or without a target of that ID.
  auto project = Cast<TPMProject>(context ? context->GetProject() : GetProject());
  return project ? project->GetActionLists()->GetListByTargetID(FActionListID) : nullptr;
}

Text TRunActionListAction::GetFormattedDescription() const {
  auto target = FindTarget();
  return Concat({GetActionName(), u" [ ", target ? target->GetListName() : Text(), u" ]"});
}

// Keeps the ID and not the name, so the call still finds its target after that is renamed. An
// unknown name leaves the old target set and throws.
void TRunActionListAction::SetActionListByName(const Text& name) {
  auto project = Cast<TPMProject>(GetProject());
  auto target = project ? project->GetActionLists()->GetListByName(name) : nullptr;
  if (!target) {
    LogError(u"Unable to find Target: ", name);
    throw Exception(u"Unable to find Target: " + name);
  }
  FActionListID = target->GetTargetID();
  LogInfo(u"Set Target to: ", name);
}

// ---- The call ----

void TRunActionListAction::TellMistakes(const TTellMistake& tell) const {
  TPMAction::TellMistakes(tell);
  TellWhoHearsNothing(tell);
}

bool TRunActionListAction::Execute() {
  // Cleared before anything can fail. Otherwise, a failure such as a missing target would be
  // reported with the errors of the previous run.
  FTargetErrors = FTargetErrorActionDescription = {};
  if (FActionListID.empty()) Fail(u"No Target selected");
  auto target = FindTarget();
  if (!target) Fail(u"Target : ", FActionListID, u" not found in project!");
  // A target without actions never reaches the runner: it counts as success unless
  // FFailIfActionListEmpty is set.
  if (target->HasActions()) return Call(target);
  if (FFailIfActionListEmpty) Fail(u"Target Has No Actions");
  LogInfo(u"Target Has No Actions");
  return true;
}

bool TRunActionListAction::Call(const Ref<TTarget>& target) {
  auto settings = TRunSettings::ForCallFrom(*this);
  // Only ever switches break points off: an asynchronous call has none, any other keeps the
  // setting it got.
  settings.EnableBreakPoints &= !settings.IsAsync;
  // Without the caller's chain, the run doesn't know which dependencies have run already, so they
  // run again. An asynchronous call never shares the chain, whatever the option says.
  if (FResetDependencyChain || settings.IsAsync) settings.DependencyChain = nullptr;

  LogInfo(u"Running Target : ", target->GetListName());
  TTargetDependencyRunner runner(settings, this, GetVariableNameSpace());
  try {
    const TRunResult& result = runner.Run(target, FParamValues);
    // Copied into the fields, because the runner goes away when this method returns.
    FTargetErrors = result.Errors;
    FTargetErrorActionDescription = result.ErrorActionDescription;
    return result.IsStopped || result.Succeeded;  // after a stop, the run ends anyway
  } catch (const ETargetParameterException&) {
    // Fails without a message of its own; Fail doesn't return, so no result is needed here.
    Fail();
  }
}

Text TRunActionListAction::GetErrors() const {
  // Failures from before the call, such as "No Target selected", leave the field empty, and the
  // base class answers for them.
  return FTargetErrors.empty() ? TPMAction::GetErrors() : FTargetErrors;
}

Text TRunActionListAction::GetErrorActionDescription() const {
  return FTargetErrorActionDescription.empty() ? TPMAction::GetErrorActionDescription()
                                               : FTargetErrorActionDescription;
}

// ---- Parameters ----

std::vector<Text> TRunActionListAction::GetLines() const {
  return ParameterLines(FParamValues->ToList(), &TTargetParamValue::GetVariableName,
                        &TTargetParamValue::GetValue);
}

Text TRunActionListAction::GetParameters() const { return Join(GetLines(), CrLf); }

// If a name is there twice, its first value counts. The variables that take values back stay as they are.
void TRunActionListAction::SetParameters(const Text& value) {
  TStrings lines;
  for (const Text& line : SplitParameters(value, GetLines()))
    lines.Add(line.find(u'=') == Text::npos ? line + u"=" : line);
  // Taken before the list is cleared, since the text says nothing of the variables that take
  // values back. They are matched by exact name, so a parameter that gets a new name loses its
  // variable.
  const auto before = FParamValues->ToList();
  FParamValues->Clear();
  for (int i = 0; i < lines.GetCount(); i++) {
    const Text name = lines.GetName(i);
    // Looks the value up by name and not by line: after "A=1", a line "A=2" gets 1 too.
    auto parameter = Make<TTargetParamValue>(name, lines.GetValue(name));
    const auto old = std::ranges::find(before, name, [](auto& each) { return each->GetVariableName(); });
    if (old != before.end()) parameter->SetOutVariableName((*old)->GetOutVariableName());
    FParamValues->Add(parameter);
  }
}

std::vector<Text> TRunActionListAction::GetDefinedVariables() const {
  std::vector<Text> names;
  for (auto& value : FParamValues->ToList()) names.push_back(value->GetVariableName());
  return names;
}

// Registers each hit under the path that DoInternalReplace checks for, so the two texts must stay
// the same.
void TRunActionListAction::DoInternalSearch(const TSearchTestStringFunc& test,
                                            const TSearchRegisterResultProc& registerResult) const {
  for (auto& value : FParamValues->ToList())
    if (test(value->GetValue())) registerResult(u"Parameter.Value", value->GetValue());
}

void TRunActionListAction::DoInternalReplace(TextView propertyPath, const Text& oldValue,
                                             const Text& newValue, bool ignoreCase) {
  if (!SameText(propertyPath, u"Parameter.Value")) return;
  // Replaces a value only if the whole of it equals oldValue: replacing "a" leaves "abc" alone.
  for (auto& value : FParamValues->ToList())
    if (IsSameText(value->GetValue(), oldValue, ignoreCase)) value->SetValue(newValue);
}

// The list has lines of the form "Old=New". Only the variables that take values back are renamed;
// the names of the parameters are left alone.
void TRunActionListAction::RenameVariableReference(const TStrings& newNames) {
  for (auto& value : FParamValues->ToList())
    if (int index = newNames.IndexOfName(value->GetOutVariableName()); index >= 0)
      value->SetOutVariableName(newNames.GetValueFromIndex(index));
}

// ---- Storing ----

void TRunActionListAction::GetChildren(const TSerializeChildProc& proc) const {
  TPMAction::GetChildren(proc);
  if (FParamValues->GetCount() > 0) proc(FParamValues);
}

void TRunActionListAction::AddChildObject(const Ref<TSerializableObject>& child) {
  TPMAction::AddChildObject(child);
  // A stored list takes the place of the present one, while a single value is added to it.
  if (auto values = Cast<TTargetParamValueList>(child)) FParamValues = values;
  else FParamValues->AddChildObject(child);  // a value without its list
}

}  // namespace Orvane
