#include "Core/Utils/SecretsInSight.h"

#include <algorithm>
#include <bitset>
#include <cstring>
#include <mutex>
#include <set>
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
    FSecrets[start].insert(secret);
    FStarts.set(PlaceOf(start));
    FCount++;
  }
  std::optional<Text> HideIn(TextView text, size_t from, size_t to) const {
    std::optional<Text> shown;
    size_t written = from;
    for (size_t i = from - std::min(from, TSecretsInSight::Longest()); i < to && i + Shortest <= text.size();) {
      const size_t length = FindAt(text.substr(i));
      if (length > 0 && i + length > from) {
        if (!shown) shown.emplace();
        if (i > written) shown->append(text.substr(written, i - written));
        shown->append(cHiddenSecret);
        written = i + length;
      }
      i += std::max<size_t>(length, 1);
    }
    if (shown && written < to) shown->append(text.substr(written, to - written));
    return shown;
  }
  std::optional<Text> HideIn(TextView text) const { return HideIn(text, 0, text.size()); }

private:
  using TTexts = std::set<Text, std::less<>>;

  // The length of the longest secret with which the text begins, or 0.
  size_t FindAt(TextView text) const {
    const uint64_t start = StartOf(text);
    if (!FStarts[PlaceOf(start)]) return 0;
    const auto secrets = FSecrets.find(start);
    return secrets == FSecrets.end() ? 0 : LongestStart(text, secrets->second);
  }
  // In the order of the alphabet, the starts of a text stand before it. What stands between has more letters
  // in common with the text than any start that is still to come.
  static size_t LongestStart(TextView text, const TTexts& secrets) {
    for (;;) {
      const auto behind = secrets.upper_bound(text);
      if (behind == secrets.begin()) return 0;
      const Text& nearest = *std::prev(behind);
      if (text.starts_with(nearest)) return nearest.size();
      text = text.substr(0, size_t(std::ranges::mismatch(text, nearest).in1 - text.begin()));
    }
  }

  static uint64_t StartOf(TextView text) {
    uint64_t start = 0;
    std::memcpy(&start, text.data(), Shortest * sizeof(char16_t));
    return start;
  }
  static constexpr size_t Places = 1 << 16;
  static size_t PlaceOf(uint64_t start) { return size_t(start * 0x9E3779B97F4A7C15 >> 48); }

  std::unordered_map<uint64_t, TTexts> FSecrets;
  std::bitset<Places> FStarts;  // most letters of a text begin no secret
  size_t FCount = 0;
};

// A loop may make any number of texts from one secret. Once there are so many secrets, or for texts so long, a text
// in which a known secret is hidden anyway isn't kept as a secret of its own.
constexpr size_t ManySecrets = 1000, LongSecret = 4096;
// Shorter lines of a secret aren't hidden by themselves: other texts have such lines, too.
constexpr size_t ShortestLine = 8;

std::shared_mutex indexLock;  // guards these
TSecretIndex secretIndex;
int blocksInSight = 0;

}  // namespace

std::atomic<bool> TSecretsInSight::FAreAny = false;
std::atomic<uint64_t> TSecretsInSight::FChanges = 0;
std::atomic<size_t> TSecretsInSight::FLongest = 0;

TSecretsInSight::TSecretsInSight() {
  std::lock_guard lock(indexLock);
  if (blocksInSight++ > 0 || !FAreAny) return;
  FAreAny = false;
  FChanges++;
  FLongest = 0;
  secretIndex = {};
}

TSecretsInSight::~TSecretsInSight() {
  std::lock_guard lock(indexLock);
  blocksInSight--;
}

void TSecretsInSight::Add(const Variant& secret) {
  AddMade(secret);
  if (!secret.IsText()) return;
  // Programs print a key line by line, and a password without the line break that its file has at the end.
  const Text text = secret.ToText();
  if (text.find(u'\n') == Text::npos) return;
  AddMade(Text(Trim(text)));
  for (TextView line : SplitLines(text))
    if (const TextView words = Trim(line); words.size() >= ShortestLine) AddMade(Text(words));
}

void TSecretsInSight::AddMade(const Variant& secret) {
  if (!secret.CanConvertToText()) return;
  const Text text = secret.ToText();
  if (text.size() < TSecretIndex::Shortest || SameText(text, u"True") || SameText(text, u"False")) return;
  const auto isNew = [&] {
    if (blocksInSight == 0 || secretIndex.Contains(text)) return false;
    const bool hasRoom = secretIndex.Count() < ManySecrets && text.size() < LongSecret;
    return hasRoom || !secretIndex.HideIn(text);
  };
  {
    std::shared_lock lock(indexLock);
    if (!isNew()) return;
  }
  std::lock_guard lock(indexLock);
  if (!isNew()) return;
  secretIndex.Add(text);
  FAreAny = true;
  FChanges++;
  FLongest = std::max(FLongest.load(), text.size());
}

bool TSecretsInSight::AreIn(const Variant& value) {
  return AreAny() && value.CanConvertToText() && HideIn(value.ToText());
}

std::optional<Text> TSecretsInSight::HideIn(TextView text) { return HideInPart(text, 0, text.size()); }

std::optional<Text> TSecretsInSight::HideInPart(TextView text, size_t from, size_t to) {
  if (!AreAny()) return std::nullopt;
  std::shared_lock lock(indexLock);
  return secretIndex.HideIn(text, from, to);
}

}  // namespace Orvane
