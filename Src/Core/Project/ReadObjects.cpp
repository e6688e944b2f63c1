#include "Core/Project/ReadObjects.h"

#include "Core/Project/Project.h"
#include "Core/ProjectObjects/ProjectObject.h"
#include "Core/Serialization/SerializationRegistry.h"
#include "Core/Targets/TargetCollection.h"
#include "Core/Variables/VariableNamespace.h"
#include "Runtime/Guid.h"
#include "Runtime/Numbers.h"

#include <algorithm>
#include <cstring>
#include <unordered_set>

namespace Orvane {
namespace {

// The first object that has an ID.
template <class T> struct TFirst {
  T* Object;
  int Line;
};
// IDs are long, and a project has as many as actions: this takes four letters at a time. Their case doesn't count.
struct THashOfID {
  size_t operator()(TextView id) const {
    constexpr uint64_t lowerCase = 0x0020'0020'0020'0020, prime = 1099511628211u;
    uint64_t hash = id.size();
    for (; id.size() >= 4; id.remove_prefix(4)) {
      uint64_t letters;
      memcpy(&letters, id.data(), sizeof letters);
      hash = (hash ^ (letters | lowerCase)) * prime;
      hash ^= hash >> 32;
    }
    for (char16_t c : id) hash = (hash ^ (c | lowerCase)) * prime;
    return hash;
  }
};
template <class T> using TFirsts = std::unordered_map<TextView, TFirst<T>, THashOfID, SameIgnoringCase>;

// Finds the IDs and names that stand twice.
class TNamesakes {
public:
  TNamesakes(const TPMProject& project, const TReadObjects::TWarn& warn, size_t count)
      : FProject(project), FTargets(*project.GetActionLists()), FWarn(warn) {
    FActions.reserve(count);
  }
  void NoteList(const IVariable& variable, const TVariableNamespace& list);
  // Each compares with the lines above.
  void Compare(TSerializableObject& object, int line);
  void CompareName(const IVariable& variable, const TVariableNamespace& variables, int line);

private:
  void CompareID(TPMAction& action, int line);
  void CompareID(TTarget& target, int line);
  void CompareName(const TTarget& target, int line);
  void CompareName(const TProjectObject& object, int line);
  template <class T> std::optional<int> LineOfOther(TFirsts<T>& firsts, TextView id, T& object, int line) const;
  bool IsInUse(const TTarget& target) const;
  bool IsInUse(const TPMAction& action) const;

  void Warn(int line, std::initializer_list<TextView> text) const { FWarn(line, Concat(text)); }

  const TPMProject& FProject;
  TTargetCollection& FTargets;
  const TReadObjects::TWarn& FWarn;
  TFirsts<TPMAction> FActions;  // these views are of texts in the objects
  TFirsts<TTarget> FTargetIDs;
  NameMap<int> FTargetNames, FObjects;
  std::unordered_map<const TVariableNamespace*, NameMap<int>> FVariables;
  std::unordered_set<const TVariableNamespace*> FListsOfProject;  // the project has taken their variables
};

void TNamesakes::Compare(TSerializableObject& object, int line) {
  if (auto* action = As<TPMAction>(object)) return CompareID(*action, line);
  if (auto* named = As<TProjectObject>(object)) return CompareName(*named, line);
  if (auto* target = As<TTarget>(object)) {
    CompareID(*target, line);
    CompareName(*target, line);
  }
}

// ---- IDs ----

// A target that another one has replaced is still among the objects that were read.
bool TNamesakes::IsInUse(const TTarget& target) const {
  return std::ranges::find(FTargets.GetTargets(), &target, &Ref<TTarget>::Get) != FTargets.GetTargets().end();
}

bool TNamesakes::IsInUse(const TPMAction& action) const {
  if (auto parent = action.GetParent()) return IsInUse(*parent);
  const auto isItsRoot = [&](auto& target) { return target->GetRootAction().Get() == &action; };
  return std::ranges::any_of(FTargets.GetTargets(), isItsRoot);
}

// The line of the object above that has this ID, too.
template <class T>
std::optional<int> TNamesakes::LineOfOther(TFirsts<T>& firsts, TextView id, T& object, int line) const {
  const auto [found, isNew] = firsts.try_emplace(id, &object, line);
  if (isNew || !IsInUse(object)) return {};
  if (IsInUse(*found->second.Object)) return found->second.Line;
  found->second = {&object, line};
  return {};
}

void TNamesakes::CompareID(TPMAction& action, int line) {
  if (!action.HasObjectID()) return;
  const auto other = LineOfOther(FActions, action.GetObjectID(), action, line);
  if (!other) return;
  action.SetObjectID(NewGUIDString());
  action.SetHasLastingID(false);
  Warn(line, {GetSerializeName(action), u" has the ID of the action in line ", IntToText(*other),
              u". Give it another one: id = ", action.GetObjectID()});
}

void TNamesakes::CompareID(TTarget& target, int line) {
  const auto other = LineOfOther(FTargetIDs, target.GetTargetID(), target, line);
  if (!other) return;
  target.GenerateNewID();
  FTargets.FixUpIds();
  Warn(line, {u"target ", target.GetListName(), u" has the ID of the target in line ", IntToText(*other),
              u", which runs when the ID is called. Give it another one: targetid = ", target.GetTargetID()});
}

// ---- Names ----

void TNamesakes::CompareName(const TTarget& target, int line) {
  const Text& name = target.GetListName();
  const auto [other, isNew] = FTargetNames.emplace(name, line);
  if (isNew || name.empty()) return;
  const bool isDefault = SameText(name, cDefaultTargetName);
  Warn(line, {u"there is another target ", name, u" in line ", IntToText(other->second),
              isDefault ? u", and only this one counts" : u", which runs when the name is called"});
}

// Variables of the project may stand in several lists: all of them count together.
void TNamesakes::NoteList(const IVariable& variable, const TVariableNamespace& list) {
  if (variable.GetVariableNamespace() == FProject.GetVariables()) FListsOfProject.insert(&list);
}

void TNamesakes::CompareName(const IVariable& variable, const TVariableNamespace& variables, int line) {
  const bool isOfProject = FListsOfProject.contains(&variables);
  auto& lines = FVariables[isOfProject ? FProject.GetVariables().Get() : &variables];
  const auto [other, isNew] = lines.emplace(variable.GetName(), line);
  if (isNew) return;
  Warn(line, {u"there is another variable ", variable.GetName(), u" in line ", IntToText(other->second),
              u", and only this one counts"});
}

void TNamesakes::CompareName(const TProjectObject& object, int line) {
  if (object.GetName().empty()) return;
  const auto [other, isNew] = FObjects.emplace(Concat({object.GetCategory(), u" ", object.GetName()}), line);
  if (isNew) return;
  Warn(line, {u"there is another ", GetSerializeName(object), u" ", object.GetName(), u" in line ",
              IntToText(other->second), u". In a run, the one that was defined last counts"});
}

}  // namespace

void TReadObjects::Add(const Ref<TSerializableObject>& object, int line) {
  auto* variable = As<TCustomVariable>(*object);
  FRead.push_back({object, line, variable ? variable->GetVariableNamespace().Get() : nullptr});
}

void TReadObjects::Check(const TStoredProject& project, const TWarn& warn) {
  auto* read = dynamic_cast<const TPMProject*>(&project);
  if (!read) return;
  TNamesakes namesakes(*read, warn, FRead.size());
  for (auto& [object, line, variables] : FRead)
    if (variables) namesakes.NoteList(static_cast<const TCustomVariable&>(*object), *variables);
  // Readers add an object behind its children.
  std::ranges::stable_sort(FRead, {}, &TRead::Line);
  for (auto& [object, line, variables] : FRead) {
    auto* action = As<TPMAction>(*object);
    if (action && !action->HasObjectID()) action->SetHasLastingID(false);
    object->TellMistakes([&](const Text& mistake) { warn(line, mistake); });
    if (variables) namesakes.CompareName(static_cast<const TCustomVariable&>(*object), *variables, line);
    else namesakes.Compare(*object, line);
  }
}

}  // namespace Orvane
