#pragma once

#include "Core/Variables/VariableNamespace.h"

#include <functional>
#include <optional>

namespace Orvane {

// In which order variables are reset: each after those that its default value refers to, also by way of values that
// others were given; else the order stays.
// EPMVariableRecursionException tells of variables that refer to each other, and EVariableException of a $( that
// is never closed.
class TResetOrder {
public:
  explicit TResetOrder(TVariableList variables);
  // Variables that were given a value come first, whatever their default values refer to.
  TVariableList GetAll(const std::function<bool(const IVariable&)>& isGiven = [](auto&) { return false; });
  // Those that the default value of the variable refers to, directly or through others.
  TVariableList GetSourcesOf(const IVariable& variable);

private:
  enum class State : char { Waiting, InWork, Placed };

  void Place(size_t position);
  void WorkOn(size_t position);
  Text TextOf(size_t position) const;
  void AddReferencesOf(size_t position);
  bool IsGivenBehind(size_t position) const;
  std::optional<size_t> PositionOf(TextView reference) const;

  const TVariableList FVariables;
  NameMap<size_t> FPositions;  // by "Name" and by "Project.Name"
  std::vector<State> FStates;
  std::vector<bool> FIsGiven;
  std::vector<size_t> FWork;  // each above what has led to it
  TVariableList FSorted;
};

}  // namespace Orvane
