#include "Core/VarLens/ExpressionExpander.h"

#include "Core/Variables/VariableErrors.h"
#include "Core/Variables/VariableNamespace.h"
#include "Core/VarLens/ExpressionEngine.h"

namespace Orvane {

TExpanded ExpandReferences(const Text& text, const Ref<IReferableProject>& project,
                           const Ref<TVariableNamespace>& variableNamespace, bool raise,
                           const TExpressionExpanderOptions& options, TVariableAntiRecursion* antiRecursion) {
  Assert(variableNamespace || options.UseDefaults, u"Need a variable namespace to expand an expression");
  if (!MayHoldReferences(text)) return TExpanded(text);
  TVariableAntiRecursion ownGuard;
  TVariableAntiRecursion& guard = antiRecursion ? *antiRecursion : ownGuard;
  const TTraitsMet met(guard);
  Text message;
  try {
    TExpressionEngine engine(variableNamespace, project, guard, options);
    TExpressionEngine::TResult result = engine.Expand(text, options.Values);
    TTraitsMet::Note(guard, {.FileNames = result.Value.FileNames});
    if (result.Errors.empty() || !raise || options.KeepsUnresolved) return std::move(result.Value);
    message = result.Errors;
  } catch (const std::exception& error) {
    if (!raise) return {};
    const bool mayQuote = met.Get().IsSecret && !dynamic_cast<const ESecretException*>(&error);
    message = mayQuote ? u"What is made of a password can't be expanded." : MessageOf(error);
  }
  throw EInvalidExpressionException(message);
}

void InstallExpressionExpander() {
  VariableExpander = [](bool useDefaults, const Ref<TVariableNamespace>& variableNamespace,
                        TVariableAntiRecursion& antiRecursion, const Text& value, bool raiseExceptions) {
    if (!MayHoldReferences(value)) return value;  // before the project is looked for
    auto project = Cast<IReferableProject>(variableNamespace->GetProject());
    return ExpandReferences(value, project, variableNamespace, raiseExceptions, {.UseDefaults = useDefaults},
                            &antiRecursion)
        .Value;
  };
}

}  // namespace Orvane
