#include "Core/Serialization/StoredProject.h"

namespace Orvane {

// The list is for whoever has the file read. Copies are made later, also by several threads.
void TStoredProject::KeepUnreadSecret(const Ref<TSerializableObject>& owner, TextView property,
                                      TextView stored, TextView instead) {
  owner->KeepUnusedText({Text(property), Text(stored), Text(instead), true});
  const auto root = owner->GetRootObject();
  const auto project = Cast<TStoredProject>(root ? root : owner);
  if (project && project->GetObjectStates().Contains(TObjectState::osReading))
    project->FUnreadSecrets.push_back({owner, Text(property)});
}

Text TStoredProject::WithIDsOfFile(const Text& text) const {
  if (FIDsInFile.empty()) return text;
  auto found = FIDsInFile.find(text);
  return found == FIDsInFile.end() ? text : found->second;
}

}  // namespace Orvane
