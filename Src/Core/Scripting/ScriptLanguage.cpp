#include "Core/Scripting/ScriptLanguage.h"

namespace Orvane {

Text TScriptLanguage::GetHeader(TScriptType type, TextView name, const std::vector<Text>& parameters) const {
  if (Procedure.empty()) return parameters.empty() ? Text() : u"Parameters : $" + Join(parameters, u", $");
  return Concat({type == TScriptType::stFunction ? Function : Procedure, name, u"(", Join(parameters, u", "), u")",
                 BehindParameters});
}

Text TScriptLanguage::GetHeader(TextView name, TScriptParams& parameters) const {
  std::vector<Text> names;
  for (int32_t i = 0; i < parameters.GetCount(); i++) {
    const TScriptParam& parameter = *parameters.GetParam(i);
    const bool isDisguised = !HasReferences && parameter.ParamType == TScriptParamType::ptVar;
    names.push_back(isDisguised ? parameter.Name + u"_" : parameter.Name);
  }
  return GetHeader(parameters.GetScriptType(), name, names);
}

const Text& TScriptLanguage::GetFooter(TScriptType type) const {
  return type == TScriptType::stFunction ? EndFunction : EndProcedure;
}

TScriptLanguage JavaScriptLanguage() {
  return {.Name = u"JavaScript",
          .NewInterpreter = NewJavaScript,
          .Comment = u"//",
          .Procedure = u"function ",
          .EndProcedure = u"};",
          .Function = u"function ",
          .EndFunction = u"}",
          .BehindParameters = u" {",
          .Variable = u"var "};
}

TScriptLanguage VBScriptLanguage() {
  return {.Name = u"VBScript",
          .NewInterpreter = NewVBScript,
          .Comment = u"'",
          .Procedure = u"Sub ",
          .EndProcedure = u"End Sub",
          .Function = u"Function ",
          .EndFunction = u"End Function",
          .Variable = u"Dim ",
          .Explicit = u"Option Explicit",
          .IgnoresCase = true,
          .HasReferences = true};
}

}  // namespace Orvane
