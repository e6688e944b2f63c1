#include "Core/CustomActions/Running/EventScripts.h"

#include "Core/CustomActions/Definitions/NamedDefinitions.h"

namespace Orvane {
namespace {

constexpr auto FunctionScript = TPMScriptType::stFunction, ProcedureScript = TPMScriptType::stProcedure;
constexpr auto InOut = TPMEventParamType::ptInOut;

const TPMUserActionScriptParamDef ContextParameter = {u"Context"};

const std::vector<TPMUserScriptDef>& ScriptsEveryActionEndsWith() {
  static const auto& scripts = *new std::vector<TPMUserScriptDef>{
      {u"OnLoaded", ProcedureScript, {ContextParameter}},
      {u"OnPropertiesChanged", ProcedureScript, {ContextParameter}},
      {u"OnRenameVariables", ProcedureScript, {{u"Properties"}, {u"List"}}}};
  return scripts;
}

std::vector<TPMUserScriptDef> OwnScriptsOf(TPMUserActionBaseType type) {
  switch (type) {
    case TPMUserActionBaseType::StandardAction:
    case TPMUserActionBaseType::DecisionAction:
      return {{u"OnExecute", FunctionScript, {ContextParameter}},
              {u"OnValidate", FunctionScript, {ContextParameter}}};
    case TPMUserActionBaseType::ExecuteProgramAction:
      return {{u"OnValidate", FunctionScript, {ContextParameter}},
              {u"GetExecutablePath", FunctionScript, {ContextParameter}},
              {u"GetStartDir", FunctionScript, {ContextParameter}},
              {u"GetEnvironmentBlock", FunctionScript, {ContextParameter, {u"EnvironmentBlock"}}},
              {u"GetCommandLine", FunctionScript, {ContextParameter, {u"CommandLine"}}},
              {u"BeforeExecute",
               FunctionScript,
               {ContextParameter,
                {u"CommandLine"},
                {u"RedirectStdOut", InOut},
                {u"RedirectStdErr", InOut},
                {u"LiveCapture", InOut},
                {u"HideWindow", InOut},
                {u"WaitForCompletion", InOut}}},
              {u"OnInterpretResult", FunctionScript, {ContextParameter, {u"iRes"}}},
              {u"OnSuccess", FunctionScript, {ContextParameter, {u"iRes"}}},
              {u"OnFailure", FunctionScript, {ContextParameter, {u"iRes"}}},
              {u"OnStdOut", ProcedureScript, {ContextParameter, {u"Data"}}},
              {u"OnStdErr", ProcedureScript, {ContextParameter, {u"Data"}}}};
    case TPMUserActionBaseType::IteratorAction:
      return {{u"OnValidate", FunctionScript, {ContextParameter}},
              {u"OnInitialiseIterator", FunctionScript, {ContextParameter, {u"IteratorList"}}},
              {u"OnGetCurrentValue",
               FunctionScript,
               {ContextParameter, {u"IteratorList"}, {u"CurrentIteration"}}},
              {u"IsVariableCompulsory", FunctionScript, {ContextParameter}}};
  }
  return {};
}

}  // namespace

std::vector<TPMUserScriptDef> EventScriptsOf(TPMUserActionBaseType type) {
  std::vector<TPMUserScriptDef> scripts = OwnScriptsOf(type);
  auto& last = ScriptsEveryActionEndsWith();
  scripts.insert(scripts.end(), last.begin(), last.end());
  return scripts;
}

std::vector<TPMUserActionScriptParamDef> EventParametersOf(TPMUserActionBaseType type, TextView scriptName) {
  const std::vector<TPMUserScriptDef> scripts = EventScriptsOf(type);
  auto* script = FindNamed(scripts, scriptName);
  return script ? script->Params : std::vector<TPMUserActionScriptParamDef>();
}

}  // namespace Orvane
