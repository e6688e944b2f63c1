#include "Core/Variables/ResetOrder.h"

#include "Core/Variables/VariableErrors.h"

#include <algorithm>

namespace Orvane {
namespace {

// The position behind the ")" that closes a reference whose name begins at `start`.
size_t EndOfDollarReference(TextView text, size_t start) {
  int depth = 1;
  for (size_t i = start; i < text.size(); i++) {
    if (text[i] == u'(') depth++;
    if (text[i] == u')' && --depth == 0) return i + 1;
  }
  throw EVariableException(Concat({u"Missing end ) after : ", text.substr(start, 20)}));
}

// $(Name) as %Name%, and $$( as the $( that it stands for.
Text WithPercentReferences(TextView text) {
  Text out;
  size_t at = 0;
  for (size_t sign; (sign = text.find(u"$(", at)) != TextView::npos;) {
    bool isEscaped = sign > at && text[sign - 1] == u'$';
    out += text.substr(at, sign - at);
    if (isEscaped) {
      out += u'(';
      at = sign + 2;
    } else {
      at = EndOfDollarReference(text, sign + 2);
      out += Concat({u"%", text.substr(sign + 2, at - sign - 3), u"%"});
    }
  }
  return out.append(text.substr(at));
}

// Depth first, with a stack of its own: chains of references may be longer than a thread's stack is deep.
class ResetSorter {
public:
  explicit ResetSorter(const TVariableList& variables) : FVariables(variables), FStates(variables.size()) {
    for (size_t i = 0; i < variables.size(); i++) FPositions[variables[i]->GetName()] = i;
  }
  TVariableList Sort() {
    for (size_t i = 0; i < FVariables.size(); i++)
      for (FWork.push_back(i); !FWork.empty();) WorkOn(FWork.back());
    return std::move(FSorted);
  }

private:
  enum class State : char { Waiting, InWork, Placed };

  void WorkOn(size_t position) {
    if (FStates[position] == State::Waiting) {
      FStates[position] = State::InWork;
      return AddReferencesOf(*FVariables[position], position);
    }
    FWork.pop_back();
    if (std::exchange(FStates[position], State::Placed) == State::InWork)
      FSorted.push_back(FVariables[position]);
  }

  void AddReferencesOf(const IVariable& variable, size_t position) {
    if (variable.GetIsPassword()) return;  // passwords are taken as they are written
    for (const Text& name : ReferencedNames(variable.GetDefaultValue())) {
      auto referenced = FPositions.find(name);
      // One that refers to itself is for its reset to judge.
      if (referenced == FPositions.end() || referenced->second == position) continue;
      if (FStates[referenced->second] == State::InWork)
        throw EPMVariableRecursionException(
            u"Infinite loop in TPMVariablesNameSpace.ResetVariables - probably a recursive variable "
            u"reference!");
      FWork.push_back(referenced->second);
    }
  }

  const TVariableList& FVariables;
  std::unordered_map<Text, size_t> FPositions;
  std::vector<State> FStates;
  std::vector<size_t> FWork;  // each above what has led to it
  TVariableList FSorted;
};

}  // namespace

std::vector<Text> ReferencedNames(TextView defaultValue) {
  std::vector<Text> names;
  if (defaultValue.find_first_of(u"%$") == TextView::npos) return names;
  const Text text = WithPercentReferences(defaultValue);
  for (size_t sign = 0; (sign = text.find(u'%', sign)) != Text::npos;) {
    size_t end = std::min(text.find(u'%', sign + 1), text.size());
    if (end > sign + 1) names.push_back(text.substr(sign + 1, end - sign - 1));
    sign = end + 1;
  }
  return names;
}

TVariableList InOrderOfReset(const TVariableList& variables) { return ResetSorter(variables).Sort(); }

}  // namespace Orvane
