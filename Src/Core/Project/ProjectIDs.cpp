#include "Core/Project/Project.h"
#include "Core/Targets/TargetCollection.h"

#include <unordered_set>

namespace Orvane {
namespace {

// Sees to it that everything has an ID of its own, and notes what it has changed.
class ProjectIDs {
public:
  explicit ProjectIDs(std::vector<Text>& messages) : FMessages(messages) {}

  void MakeTargetsUnique(TTargetCollection& targets) {
    NameMap<Text> newIDs;
    for (auto& target : targets.GetTargets()) {
      if (FTargetIDs.insert(target->GetTargetID()).second) continue;
      const Text oldID = target->GetTargetID();
      target->GenerateNewID();
      FTargetIDs.insert(target->GetTargetID());
      newIDs.emplace(oldID, target->GetTargetID());
      Note(u"target", oldID, target->GetTargetID());
    }
    if (newIDs.empty()) return;
    targets.FixUpIds();
    for (auto& target : targets.GetTargets()) target->ChangeTargetReferences(newIDs);
  }

  void MakeUnique(TSerializableObject& object) {
    if (object.HasObjectID()) MakeIDUnique(object);  // any other will get a new one
    object.GetChildren([this](const Ref<TSerializableObject>& child) { MakeUnique(*child); });
  }

private:
  void MakeIDUnique(TSerializableObject& object) {
    const Text oldID = object.GetObjectID();
    // Dependencies may share their values.
    if (FOwners.emplace(oldID, &object).first->second == &object) return;
    object.ResetID();
    FOwners.emplace(object.GetObjectID(), &object);
    Note(u"action", oldID, object.GetObjectID());
  }

  void Note(TextView kind, TextView oldID, TextView newID) {
    FMessages.push_back(Concat({u"Duplicate ", kind, u" id [", oldID, u"] found. Updated to [", newID,
                                u"] so that it is unique."}));
  }

  std::vector<Text>& FMessages;
  std::unordered_set<Text> FTargetIDs;
  std::unordered_map<Text, const TSerializableObject*> FOwners;  // of the object IDs
};

}  // namespace

std::vector<Text> TPMProject::ValidateProjectIDs() {
  std::vector<Text> messages;
  ProjectIDs ids(messages);
  ids.MakeTargetsUnique(*GetActionLists());
  ids.MakeUnique(*GetImplementation());
  return messages;
}

}  // namespace Orvane
