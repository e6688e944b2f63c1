#pragma once

#include "Core/Variables/VariableExpander.h"
#include "Core/VarLens/Interfaces.h"
#include "Core/VarLens/ReferableObjects.h"
#include "Runtime/Exceptions.h"

namespace Orvane {

class EInvalidExpressionException : public Exception { using Exception::Exception; };

struct TExpressionExpanderOptions {
  bool UseDefaults = false;    // variables that hold text count by their default values
  bool MaskPasswords = false;  // for what is shown
  TVarLensParserOptions References = {};
};

// Expands the references in a text: "%Name%", "$(Name)". The project may be null: then there are only
// variables and namespaces to refer to.
//
// A reference that can't be read raises EInvalidExpressionException; without `raise` an unknown name stands
// for itself, and all behind it stays as it is written. What goes wrong in a value raises too, or else makes
// the result empty.
//
// Who expands on behalf of a variable passes on the guard that came with the request.
struct TExpressionExpander {
  static Text ExpandExpressionWithOptions(const TExpressionExpanderOptions& options,
                                          const Ref<IReferableProject>& project,
                                          const Ref<TVariableNamespace>& variableNamespace, const Text& text,
                                          bool raise, TVariableAntiRecursion* antiRecursion = nullptr);

  static Text ExpandExpression(const Ref<IReferableProject>& project,
                               const Ref<TVariableNamespace>& variableNamespace, const Text& text, bool raise,
                               TVariableAntiRecursion* antiRecursion = nullptr) {
    return ExpandExpressionWithOptions({}, project, variableNamespace, text, raise, antiRecursion);
  }
  static Text SafeExpandExpression(const Ref<IReferableProject>& project,
                                   const Ref<TVariableNamespace>& variableNamespace, const Text& text,
                                   bool raise, TVariableAntiRecursion* antiRecursion = nullptr) {
    return ExpandExpressionWithOptions({.MaskPasswords = true}, project, variableNamespace, text, raise,
                                       antiRecursion);
  }
  static Text ExpandExpressionDefault(const Ref<IReferableProject>& project,
                                      const Ref<TVariableNamespace>& variableNamespace, const Text& text,
                                      bool raise, TVariableAntiRecursion* antiRecursion = nullptr) {
    return ExpandExpressionWithOptions({.UseDefaults = true}, project, variableNamespace, text, raise,
                                       antiRecursion);
  }
};

// Lets variables expand their values; once, while the engine starts.
void InstallExpressionExpander();

}  // namespace Orvane
