#include "Core/Serialization/StoredProject.h"

namespace Orvane {

void TStoredProject::KeepUnreadSecret(const Ref<TSerializableObject>& owner, TextView property,
                                      TextView stored) {
  auto project = Cast<TStoredProject>(owner->GetRootObject());
  // Later, there are only copies of what was read, which several threads may make.
  if (project && project->GetObjectStates().Contains(TObjectState::osReading))
    project->FUnreadSecrets.push_back({owner, Text(property), Text(stored)});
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
