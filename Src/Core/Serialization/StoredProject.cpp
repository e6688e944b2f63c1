#include "Core/Serialization/StoredProject.h"

namespace Orvane {
namespace {

// Null when its file isn't being read: later, there are only copies of what was read, which several threads
// may make.
Ref<TStoredProject> ProjectInReading(const Ref<TSerializableObject>& owner) {
  const auto root = owner->GetRootObject();
  auto project = Cast<TStoredProject>(root ? root : owner);
  return project && project->GetObjectStates().Contains(TObjectState::osReading) ? project : nullptr;
}

}  // namespace

void TStoredProject::KeepUnreadSecret(const Ref<TSerializableObject>& owner, TextView property,
                                      TextView stored) {
  if (auto project = ProjectInReading(owner))
    project->FUnreadSecrets.push_back({owner, Text(property), Text(stored)});
}

void TStoredProject::KeepUnusedText(const Ref<TSerializableObject>& owner, TextView name, TextView stored,
                                    TextView instead) {
  if (auto project = ProjectInReading(owner))
    project->FUnusedTexts.push_back({owner, Text(name), Text(stored), Text(instead)});
}

auto TStoredProject::GetUnusedTexts(const TSerializableObject& owner) const -> std::vector<TUnusedText> {
  std::vector<TUnusedText> texts;
  for (auto& text : FUnusedTexts)
    if (text.Owner.Data().Get() == &owner) texts.push_back(text);
  return texts;
}

std::vector<Ref<TSerializableObject>> TStoredProject::GetUnusedObjects(
    const TSerializableObject& owner) const {
  std::vector<Ref<TSerializableObject>> objects;
  for (auto& unused : FUnusedObjects)
    if (unused.Owner.Data().Get() == &owner) objects.push_back(unused.Object);
  return objects;
}

Text TStoredProject::GetUnreadSecret(const TSerializableObject& owner, TextView property) const {
  for (auto& secret : FUnreadSecrets)
    if (secret.Owner.Data().Get() == &owner && SameText(secret.Property, property)) return secret.Stored;
  return {};
}

Text TStoredProject::WithIDsOfFile(const Text& text) const {
  if (FIDsInFile.empty()) return text;
  auto found = FIDsInFile.find(text);
  return found == FIDsInFile.end() ? text : found->second;
}

}  // namespace Orvane
