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

class ResetSorter {
public:
  explicit ResetSorter(const TVariableList& variables) : FVariables(variables), FStates(variables.size()) {
    for (size_t i = 0; i < variables.size(); i++) FPositions[variables[i]->GetName()] = i;
  }
  TVariableList Sort() {
    for (size_t i = 0; i < FVariables.size(); i++) Place(i);
    return std::move(FSorted);
  }

private:
  enum class State : char { Waiting, InWork, Placed };

  void Place(size_t position) {
    if (FStates[position] == State::Placed) return;
    if (FStates[position] == State::InWork)
      throw EPMVariableRecursionException(
          u"Infinite loop in TPMVariablesNameSpace.ResetVariables - probably a recursive variable "
          u"reference!");
    FStates[position] = State::InWork;
    for (size_t referenced : ReferencesOf(position)) Place(referenced);
    FStates[position] = State::Placed;
    FSorted.push_back(FVariables[position]);
  }

  // Those among the variables to sort; one that refers to itself is for its reset to judge.
  std::vector<size_t> ReferencesOf(size_t position) const {
    std::vector<size_t> found;
    // Passwords are taken as they are written.
    if (FVariables[position]->GetIsPassword()) return found;
    const std::vector<Text> names = ReferencedNames(FVariables[position]->GetDefaultValue());
    for (auto name = names.rbegin(); name != names.rend(); ++name)
      if (auto other = FPositions.find(*name); other != FPositions.end() && other->second != position)
        found.push_back(other->second);
    return found;
  }

  const TVariableList& FVariables;
  std::unordered_map<Text, size_t> FPositions;
  std::vector<State> FStates;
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
