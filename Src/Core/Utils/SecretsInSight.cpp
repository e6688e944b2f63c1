#include "Core/Utils/SecretsInSight.h"

#include <algorithm>
#include <bitset>
#include <cstring>
#include <mutex>
#include <shared_mutex>
#include <unordered_map>

namespace Orvane {
namespace {

// Finds many secrets in one pass over a text, by the letters that they begin with.
class TSecretIndex {
public:
  static constexpr size_t Shortest = 3;

  bool Contains(TextView secret) const { return FindAt(secret) == secret.size(); }
  void Add(const Text& secret) {
    const uint64_t start = StartOf(secret);
    auto& secrets = FSecrets[start];
    secrets.insert(std::ranges::find_if(secrets, [&](auto& each) { return each.size() < secret.size(); }), secret);
    FStarts.set(PlaceOf(start));
  }
  // The length of the longest secret with which the text begins, or 0.
  size_t FindAt(TextView text) const {
    const uint64_t start = StartOf(text);
    if (!FStarts[PlaceOf(start)]) return 0;
    const auto secrets = FSecrets.find(start);
    if (secrets == FSecrets.end()) return 0;
    const auto found = std::ranges::find_if(secrets->second, [&](auto& each) { return text.starts_with(each); });
    return found == secrets->second.end() ? 0 : found->size();
  }

private:
  static uint64_t StartOf(TextView text) {
    uint64_t start = 0;
    std::memcpy(&start, text.data(), Shortest * sizeof(char16_t));
    return start;
  }
  static constexpr size_t Places = 4096;
  static size_t PlaceOf(uint64_t start) { return size_t(start * 0x9E3779B97F4A7C15 >> 52) % Places; }

  std::unordered_map<uint64_t, std::vector<Text>> FSecrets;  // the longest first
  std::bitset<Places> FStarts;  // most letters of a text begin no secret
};

std::shared_mutex indexLock;  // guards these
TSecretIndex secretIndex;
int blocksInSight = 0;

}  // namespace

std::atomic<bool> TSecretsInSight::FAreAny = false;

TSecretsInSight::TSecretsInSight() {
  std::lock_guard lock(indexLock);
  blocksInSight++;
}

TSecretsInSight::~TSecretsInSight() {
  std::lock_guard lock(indexLock);
  if (--blocksInSight > 0 || !FAreAny) return;
  FAreAny = false;
  secretIndex = {};
}

void TSecretsInSight::Add(const Variant& secret) {
  if (!secret.CanConvertToText()) return;
  const Text text = secret.ToText();
  if (text.size() < TSecretIndex::Shortest || SameText(text, u"True") || SameText(text, u"False")) return;
  {
    std::shared_lock lock(indexLock);
    if (blocksInSight == 0 || secretIndex.Contains(text)) return;
  }
  std::lock_guard lock(indexLock);
  if (blocksInSight == 0 || secretIndex.Contains(text)) return;
  secretIndex.Add(text);
  FAreAny = true;
}

Text TSecretsInSight::HideIn(const Text& text) {
  Text shown;
  size_t written = 0;
  std::shared_lock lock(indexLock);
  for (size_t i = 0; i + TSecretIndex::Shortest <= text.size();) {
    const size_t length = secretIndex.FindAt(TextView(text).substr(i));
    if (length > 0) {
      shown.append(text, written, i - written).append(cHiddenSecret);
      written = i + length;
    }
    i += std::max<size_t>(length, 1);
  }
  return written == 0 ? text : shown.append(text, written);
}

bool TSecretsInSight::AreIn(const Variant& value) {
  if (!AreAny() || !value.CanConvertToText()) return false;
  const Text text = value.ToText();
  return HideIn(text) != text;
}

}  // namespace Orvane
