#pragma once

#include "Core/Variables/Forward.h"
#include "Runtime/Object.h"
#include "Runtime/Text.h"

#include <functional>
#include <utility>

namespace Orvane {

// The variables that one expansion is in the middle of, by their full names in lower case. Whoever begins an
// expansion makes one, and it is handed down to all that this leads to; no other thread ever sees it.
class TVariableAntiRecursion {
public:
  bool TryPushVariable(const Text& variable);  // false: it is being expanded already
  bool TryPopVariable(const Text& variable);   // only the latest comes off
  int GetDepth() const { return int(FStack.size()); }

private:
  friend class TSecretsMet;
  std::vector<Text> FStack;
  bool FHasMetSecret = false;
};

// Whether a secret was read in an expansion while this lives. So what is made of one is known for a secret, however
// it came in: by a macro, a member or a parameter.
class TSecretsMet {
public:
  explicit TSecretsMet(TVariableAntiRecursion& expansion)
      : FHasMet(expansion.FHasMetSecret), FBefore(std::exchange(expansion.FHasMetSecret, false)) {}
  TSecretsMet(const TSecretsMet&) = delete;
  ~TSecretsMet() { FHasMet |= FBefore; }
  bool Any() const { return FHasMet; }
  static void Note(TVariableAntiRecursion& expansion) { expansion.FHasMetSecret = true; }

private:
  bool& FHasMet;
  const bool FBefore;
};

// Marks a variable as being expanded, for as long as this lives. When it is being expanded already, it raises
// EVariableRecursionException: the complaint, with the name behind it.
class TVariableInExpansion {
public:
  TVariableInExpansion(TVariableAntiRecursion& antiRecursion, const IVariable& variable, TextView complaint);
  ~TVariableInExpansion() { FAntiRecursion.TryPopVariable(FKey); }

private:
  TVariableAntiRecursion& FAntiRecursion;
  const Text FKey;
};

// Expands the references in a text; with `useDefaults`, the variables in it count by their default values.
// Without `raiseExceptions`, what can't be expanded stays.
using TVariableExpanderFunc =
    std::function<Text(bool useDefaults, const Ref<TVariableNamespace>& variableNameSpace,
                       TVariableAntiRecursion& antiRecursion, const Text& value, bool raiseExceptions)>;

// What variables use on their own. The reference language, which is built on them, puts it here when the
// engine starts.
extern TVariableExpanderFunc VariableExpander;

// How a value is expanded when it is read or reset.
struct TVariableExpansion {
  TVariableAntiRecursion& AntiRecursion;  // of the expansion that needs the value
  bool RaiseExceptions = true;
  TVariableExpanderFunc Expander = {};  // when empty, VariableExpander in the variable's own namespace
};

}  // namespace Orvane
