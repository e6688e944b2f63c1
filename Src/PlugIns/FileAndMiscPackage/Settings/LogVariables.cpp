#include "PlugIns/FileAndMiscPackage/Settings/LogVariables.h"

#include "Core/Variables/VariableNamespace.h"

#include <algorithm>

namespace Orvane::Files {

std::vector<Text> SortedVariables(TPMAction& action) {
  std::vector<Text> names = VariablesOf(action);
  std::ranges::sort(names, [](auto& a, auto& b) { return CompareText(a, b) < 0; });
  return names;
}

std::optional<TExpanded> TextOfVariable(const TPMAction& action, const Text& name) {
  const auto variable = action.GetVariableNameSpace()->ResolveVariable(name);
  if (!variable || !variable->CanConvertToString()) return std::nullopt;
  TVariableAntiRecursion expansion;
  const TTraitsMet met(expansion);
  try {
    const Text text = variable->GetAsString({expansion});
    return TExpanded(text, met.Get());
  } catch (const Exception&) {
    return std::nullopt;
  }
}

void TPMLogVariablesAction::Describe(ClassBuilder<TPMLogVariablesAction>& c) {
  using T = TPMLogVariablesAction;
  c.Base<TPMAction>().Title(u"Log Variable Values").HelpPage(6170, u"Plugins\\LogVariableValues.html");
  c.Published(u"VariablesToLog", &T::FVariablesToLog).NotStored();
  c.Computed<Text>(
      u"VariableStorageString", [](const T& t) { return t.FVariablesToLog.GetText(); },
      [](T& t, const Text& value) { t.FVariablesToLog.SetText(value); });
  c.Published(u"FailIfNotDefined", &T::FFailIfNotDefined).Default();
  c.Published(u"LogAllVariables", &T::FLogAllVariables).Default();
  c.Hide({u"VariableStorageString"});
  c.Captions({u"[Log Variable Values]", u"VariablesToLog=Variables To Log",
              u"FailIfNotDefined=Fail If Not Defined", u"LogAllVariables=Log All Variables"});
  c.Help({u"VariablesToLog=A list of all the variables to log",
          u"VariableStorageString=The names of the variables to log, each on a line of its own",
          u"FailIfNotDefined=Fail the action if a selected variable isn't defined when the action runs",
          u"LogAllVariables=Log all variables that exist when the action runs"});
}

Text TPMLogVariablesAction::GetFormattedDescription() const {
  if (FLogAllVariables) return GetActionName() + u" [All Variables]";
  return Concat({GetActionName(), u" [Variables: ", FVariablesToLog.GetCommaText(), u"]"});
}

void TPMLogVariablesAction::RenameVariableReference(const TStrings& newNames) {
  RenameVariables(FVariablesToLog, newNames);
  SetDescription(GetDescription());  // it may now be the automatic one
}

bool TPMLogVariablesAction::Execute() {
  if (FLogAllVariables) {
    LogInfo(u"All variable values : ");
    for (const Text& name : SortedVariables(*this))
      LogInfo(name, u" = ",
              TextOfVariable(*this, name).value_or(TExpanded(u"(Cannot be represented as a string)")));
  } else {
    LogInfo(u"Current variable values : ");
    LogListed();
  }
  LogSuccess(u"Success");
  return true;
}

void TPMLogVariablesAction::LogListed() {
  for (auto& line : FVariablesToLog) {
    const TExpanded name = Expand(u"Variable to Log", line.String);
    if (Trim(name.Value).empty()) continue;
    if (IsVariableDefined(name.Value))
      LogInfo(name, u" = ",
              TextOfVariable(*this, name.Value).value_or(TExpanded(u"(Cannot be represented as string)")));
    else if (FFailIfNotDefined) Fail(u"Variable ", name, u" not defined.");
    else LogWarning(u"Variable ", name, u" not defined.");
  }
}

void LogVariablesPage(PageBuilder& p) {
  p.Name(u"Log Variables");
  p.Section(u"Variables to log");
  const TControl& selected = p.Radio(u"LogAllVariables", u"False", u"Log selected variables");
  p.Radio(u"LogAllVariables", u"True", u"Log all defined variables");
  TControl& names = p.Add(TControlKind::CheckList, {});
  p.Bind(
      u"VariablesToLog", names,
      [&names](TPMAction& action) {
        const auto logged = LinesOf(action, u"VariablesToLog");
        names.SetItems(Including(VariablesOf(action), logged));
        for (size_t i = 0; i < names.GetItems().size(); i++)
          names.SetItemChecked(i, IndexOfText(logged, names.GetItems()[i]) >= 0);
      },
      [&names](TPMAction& action) {
        std::vector<Text> ticked;
        for (size_t i = 0; i < names.GetItems().size(); i++)
          if (names.GetCheckedItems()[i]) ticked.push_back(names.GetItems()[i]);
        SetLines(action, u"VariablesToLog", ticked);
      });
  std::vector<TControl*> dependent = {&names};
  for (bool all : {true, false}) {
    TControl& button = p.Add(TControlKind::Button, all ? u"Check All" : u"Uncheck All");
    button.ButtonClick = [&names, all] {
      for (size_t i = 0; i < names.GetItems().size(); i++) names.SetItemChecked(i, all);
    };
    dependent.push_back(&button);
  }
  dependent.push_back(&p.Check(u"FailIfNotDefined", u"Fail if any variables do not exist at runtime"));
  for (TControl* control : dependent) p.EnabledWhile(*control, selected);
  p.WriteOrder(u"VariablesToLog FailIfNotDefined LogAllVariables");
}

}  // namespace Orvane::Files
