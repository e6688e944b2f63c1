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
  static constexpr size_t Shortest = 4;

  bool Contains(TextView secret) const { return FindAt(secret) == secret.size(); }
  size_t Count() const { return FCount; }
  void Add(const Text& secret) {
    const uint64_t start = StartOf(secret);
    auto& secrets = FSecrets[start];
    const auto isShorter = [&](const Text& each) { return each.size() < secret.size(); };
    secrets.insert(std::ranges::find_if(secrets, isShorter), secret);
    FStarts.set(PlaceOf(start));
    FCount++;
  }
  // The text with its secrets hidden, or nothing where it has none.
  std::optional<Text> HideIn(TextView text) const {
    std::optional<Text> shown;
    size_t written = 0;
    for (size_t i = 0; i + Shortest <= text.size();) {
      const size_t length = FindAt(text.substr(i));
      if (length > 0) {
        if (!shown) shown.emplace();
        shown->append(text.substr(written, i - written)).append(cHiddenSecret);
        written = i + length;
      }
      i += std::max<size_t>(length, 1);
    }
    if (shown) shown->append(text.substr(written));
    return shown;
  }

private:
  // The length of the longest secret with which the text begins, or 0.
  size_t FindAt(TextView text) const {
    const uint64_t start = StartOf(text);
    if (!FStarts[PlaceOf(start)]) return 0;
    const auto secrets = FSecrets.find(start);
    if (secrets == FSecrets.end()) return 0;
    const auto isStart = [&](const Text& each) { return text.starts_with(each); };
    const auto found = std::ranges::find_if(secrets->second, isStart);
    return found == secrets->second.end() ? 0 : found->size();
  }

  static uint64_t StartOf(TextView text) {
    uint64_t start = 0;
    std::memcpy(&start, text.data(), Shortest * sizeof(char16_t));
    return start;
  }
  static constexpr size_t Places = 4096;
  static size_t PlaceOf(uint64_t start) { return size_t(start * 0x9E3779B97F4A7C15 >> 52) % Places; }

  std::unordered_map<uint64_t, std::vector<Text>> FSecrets;  // the longest first
  std::bitset<Places> FStarts;  // most letters of a text begin no secret
  size_t FCount = 0;
};

// From this number on, texts that hold a known secret aren't added themselves: a loop may make any number of
// them.
constexpr size_t ManySecrets = 1000;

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
  const auto isNew = [&] {
    if (blocksInSight == 0 || secretIndex.Contains(text)) return false;
    return secretIndex.Count() < ManySecrets || !secretIndex.HideIn(text);
  };
  {
    std::shared_lock lock(indexLock);
    if (!isNew()) return;
  }
  std::lock_guard lock(indexLock);
  if (!isNew()) return;
  secretIndex.Add(text);
  FAreAny = true;
}

bool TSecretsInSight::AreIn(const Variant& value) {
  return AreAny() && value.CanConvertToText() && HideIn(value.ToText());
}

std::optional<Text> TSecretsInSight::HideIn(TextView text) {
  if (!AreAny()) return std::nullopt;
  std::shared_lock lock(indexLock);
  return secretIndex.HideIn(text);
}

}  // namespace Orvane
