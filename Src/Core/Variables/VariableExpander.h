#pragma once

#include "Core/Variables/Forward.h"
#include "Core/Variables/ValueTraits.h"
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

  bool IgnoresKept = false;  // what the last run has kept doesn't count, nor what was made of it

private:
  friend class TTraitsMet;
  std::vector<Text> FStack;
  TValueTraits FMet;
};

// The traits of all values that were read in an expansion while this lives. So a text made of a secret is
// known as secret, whether the secret came by a macro, a member or a parameter.
class TTraitsMet {
public:
  explicit TTraitsMet(TVariableAntiRecursion& expansion)
      : FMet(expansion.FMet), FBefore(std::exchange(expansion.FMet, {})) {}
  TTraitsMet(const TTraitsMet&) = delete;
  ~TTraitsMet() { FMet = FMet | FBefore; }
  const TValueTraits& Get() const { return FMet; }
  static void Note(TVariableAntiRecursion& expansion, const TValueTraits& traits) {
    expansion.FMet = expansion.FMet | traits;
  }

private:
  TValueTraits& FMet;
  const TValueTraits FBefore;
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
  std::vector<Text>* Complaints = nullptr;  // gets what a reset finds wrong, but doesn't raise
};

}  // namespace Orvane
