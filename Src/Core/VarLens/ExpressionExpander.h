#pragma once

#include "Core/Variables/Expanded.h"
#include "Core/Variables/VariableExpander.h"
#include "Core/VarLens/Interfaces.h"
#include "Core/VarLens/ReferableObjects.h"
#include "Runtime/Exceptions.h"

namespace Orvane {

class EInvalidExpressionException : public Exception { using Exception::Exception; };

// Where the value of a reference stands in the expanded text.
struct TValuePlace {
  size_t Start, End;
};

// What becomes of the names of files, which others may have chosen. In a command line, each is escaped as its
// place needs it: between quotes, and outside.
enum class TValuesInQuotes { Stay, AreEscaped, AreEscapedForShell };

struct TExpressionExpanderOptions {
  bool UseDefaults = false;  // variables that hold text count by their default values
  // What can't be read, and unknown names, stay as they are written; what goes wrong in a value is raised.
  bool KeepsUnresolved = false;
  TVarLensParserOptions References = {};
  std::vector<TValuePlace>* Values = nullptr;  // gets the places of all values in the result
  TValuesInQuotes ValuesInQuotes = TValuesInQuotes::Stay;
};

// Expands the references in a text: "%Name%", "$(Name)". The project may be null: then there are only
// variables and namespaces to refer to.
//
// A reference that can't be read raises EInvalidExpressionException; without `raise` an unknown name stands
// for itself, and all behind it stays as it is written. What goes wrong in a value raises too, or else makes
// the result empty. No message quotes a secret.
//
// Who expands on behalf of a variable passes on the guard that came with the request.
TExpanded ExpandReferences(const Text& text, const Ref<IReferableProject>& project,
                           const Ref<TVariableNamespace>& variableNamespace, bool raise = true,
                           const TExpressionExpanderOptions& options = {},
                           TVariableAntiRecursion* antiRecursion = nullptr);

// Lets variables expand their values; once, while the engine starts.
void InstallExpressionExpander();

}  // namespace Orvane
