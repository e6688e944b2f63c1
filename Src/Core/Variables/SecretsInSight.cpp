#include "Core/Variables/SecretsInSight.h"

#include "Core/Variables/Expanded.h"

namespace Orvane {

thread_local TSecretsInSight* TSecretsInSight::FInnermost = nullptr;

void TSecretsInSight::Add(const Text& secret) {
  if (FInnermost && !secret.empty()) FInnermost->FSecrets.push_back(secret);
}

Text TSecretsInSight::Hide(Text text) {
  for (auto secrets = FInnermost; secrets; secrets = secrets->FOuter)
    for (auto& secret : secrets->FSecrets)
      if (text.find(secret) != Text::npos) text = ReplaceAll(text, secret, cHiddenSecret);
  return text;
}

bool TSecretsInSight::AreThere() {
  for (auto secrets = FInnermost; secrets; secrets = secrets->FOuter)
    if (!secrets->FSecrets.empty()) return true;
  return false;
}

bool TSecretsInSight::AreIn(TextView text) {
  for (auto secrets = FInnermost; secrets; secrets = secrets->FOuter)
    for (auto& secret : secrets->FSecrets)
      if (text.find(secret) != TextView::npos) return true;
  return false;
}

}  // namespace Orvane
