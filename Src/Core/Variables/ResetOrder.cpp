#include "Core/Variables/ResetOrder.h"

#include "Core/Variables/VariableErrors.h"

#include <algorithm>

namespace Orvane {
namespace {

// What stands in the parentheses of a reference whose name begins at `start`.
TextView DollarReference(TextView text, size_t start, bool mustBeClosed) {
  int depth = 1;
  for (size_t i = start; i < text.size(); i++) {
    if (text[i] == u'(') depth++;
    if (text[i] == u')' && --depth == 0) return text.substr(start, i - start);
  }
  if (!mustBeClosed) return text.substr(start);
  throw EVariableException(Concat({u"Missing end ) after : ", text.substr(start, 20)}));
}

// What a text refers to, as it is written: "Name", "Name.ToUpper"; also in the arguments of a reference.
std::vector<TextView> References(TextView text, bool mustBeClosed) {
  std::vector<TextView> references;
  for (size_t sign = 0; (sign = text.find(u"$(", sign)) != TextView::npos; sign += 2) {
    const bool isEscaped = sign > 0 && text[sign - 1] == u'$';
    if (!isEscaped) references.push_back(DollarReference(text, sign + 2, mustBeClosed));
  }
  for (size_t sign = 0; (sign = text.find(u'%', sign)) != TextView::npos;) {
    const size_t end = std::min(text.find(u'%', sign + 1), text.size());
    references.push_back(text.substr(sign + 1, end - sign - 1));
    sign = end + 1;
  }
  return references;
}

}  // namespace

TResetOrder::TResetOrder(TVariableList variables) : FVariables(std::move(variables)) {
  for (size_t i = 0; i < FVariables.size(); i++) FPositions[FVariables[i]->GetName()] = i;
  for (size_t i = 0; i < FVariables.size(); i++) FPositions.try_emplace(FVariables[i]->GetFullName(), i);
}

TVariableList TResetOrder::GetAll(const std::function<bool(const IVariable&)>& isGiven) {
  FStates.assign(FVariables.size(), State::Waiting);
  FIsGiven.assign(FVariables.size(), false);
  for (size_t i = 0; i < FVariables.size(); i++) {
    FIsGiven[i] = isGiven(*FVariables[i]);
    if (FIsGiven[i]) FSorted.push_back(FVariables[i]);
  }
  for (size_t i = 0; i < FVariables.size(); i++) Place(i);
  return std::exchange(FSorted, {});
}

TVariableList TResetOrder::GetSourcesOf(const IVariable& variable) {
  FStates.assign(FVariables.size(), State::Waiting);
  FIsGiven.assign(FVariables.size(), false);
  Place(FPositions.find(variable.GetName())->second);
  FSorted.pop_back();  // the variable itself
  return std::exchange(FSorted, {});
}

// Depth first, with a stack of its own: chains of references may be longer than a thread's stack is deep.
void TResetOrder::Place(size_t position) {
  for (FWork.push_back(position); !FWork.empty();) WorkOn(FWork.back());
}

void TResetOrder::WorkOn(size_t position) {
  if (FStates[position] == State::Waiting) {
    FStates[position] = State::InWork;
    return AddReferencesOf(position);
  }
  FWork.pop_back();
  const bool wasInWork = std::exchange(FStates[position], State::Placed) == State::InWork;
  if (wasInWork && !FIsGiven[position]) FSorted.push_back(FVariables[position]);
}

// The text in which a variable refers to others.
Text TResetOrder::TextOf(size_t position) const {
  const IVariable& variable = *FVariables[position];
  if (FIsGiven[position]) return variable.GetTraits().IsLiteral ? Text() : variable.GetKeptText();
  return variable.FollowsOthers() ? variable.GetDefaultValue() : Text();
}

void TResetOrder::AddReferencesOf(size_t position) {
  const Text text = TextOf(position);
  // Errors about given values are for those who use them, and the one here would show a part of a password.
  const bool mustBeClosed = !FIsGiven[position] && !FVariables[position]->GetIsPassword();
  for (TextView reference : References(text, mustBeClosed)) {
    const std::optional<size_t> referenced = PositionOf(reference);
    // A variable that refers to itself is reported by its own reset.
    if (!referenced || referenced == position) continue;
    if (FStates[*referenced] != State::InWork) FWork.push_back(*referenced);
    // What looks like a member of the variable may be one of a property set with the same name.
    else if (FPositions.contains(reference) && !IsGivenBehind(*referenced))
      throw EPMVariableRecursionException(
          Concat({u"Infinite loop in TPMVariablesNameSpace.ResetVariables - probably a recursive variable "
                  u"reference! ",
                  FVariables[position]->GetName(), u" refers to ", FVariables[*referenced]->GetName(),
                  u", which leads back to it."}));
  }
}

// Whether a given value is on the way from that variable to the present one. The default values are no loop then.
bool TResetOrder::IsGivenBehind(size_t position) const {
  const auto start = std::find(FWork.rbegin(), FWork.rend(), position) + 1;
  return std::any_of(FWork.rbegin(), start, [this](size_t each) {
    return FIsGiven[each] && FStates[each] == State::InWork;
  });
}

// The position of the variable with the longest name that the reference begins with: members may follow a
// name, and names may hold dots.
std::optional<size_t> TResetOrder::PositionOf(TextView reference) const {
  if (reference.starts_with(u'!')) reference.remove_prefix(1);
  for (size_t end = reference.size(); end != TextView::npos && end > 0; end = reference.rfind(u'.', end - 1))
    if (auto found = FPositions.find(reference.substr(0, end)); found != FPositions.end()) return found->second;
  return std::nullopt;
}

}  // namespace Orvane
