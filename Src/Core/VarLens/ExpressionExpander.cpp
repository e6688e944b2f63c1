#include "Core/VarLens/ExpressionExpander.h"

#include "Core/Variables/VariableNamespace.h"
#include "Core/VarLens/ExpressionEngine.h"
#include "Core/VarLens/Parser.h"
#include "Core/VarLens/RootDescriptor.h"

namespace Orvane {

Text TExpressionExpander::ExpandExpressionWithOptions(const TExpressionExpanderOptions& options,
                                                      const Ref<IReferableProject>& project,
                                                      const Ref<TVariableNamespace>& variableNamespace,
                                                      const Text& text, bool raise,
                                                      TVariableAntiRecursion* antiRecursion) {
  Assert(variableNamespace || options.UseDefaults, u"Need a variable namespace to expand an expression");
  if (!TVarLensParser::MayHoldReferences(text)) return text;
  TVariableAntiRecursion ownGuard;
  Text message;
  try {
    TExpressionEngine engine(variableNamespace, Make<TRootDescriptor>(project),
                             antiRecursion ? *antiRecursion : ownGuard, options);
    auto [value, errors] = engine.Expand(text);
    if (errors.empty() || !raise) return value;
    message = errors;
  } catch (const std::exception& error) {
    if (!raise) return {};
    message = FromUtf8(error.what());
  }
  throw EInvalidExpressionException(message);
}

void InstallExpressionExpander() {
  VariableExpander = [](bool useDefaults, const Ref<TVariableNamespace>& variableNamespace,
                        TVariableAntiRecursion& antiRecursion, const Text& value, bool raiseExceptions) {
    if (!TVarLensParser::MayHoldReferences(value)) return value;  // before the project is looked for
    auto project = Cast<IReferableProject>(variableNamespace->GetProject());
    return TExpressionExpander::ExpandExpressionWithOptions(
        {.UseDefaults = useDefaults}, project, variableNamespace, value, raiseExceptions, &antiRecursion);
  };
}

}  // namespace Orvane
