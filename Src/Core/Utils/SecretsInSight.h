#pragma once

#include "Runtime/Variant.h"

#include <atomic>
#include <optional>

namespace Orvane {

inline constexpr TextView cHiddenSecret = u"*****";

// The secrets that runs and scripts of this process have met. Every text that people are shown passes Hide; the
// message channel does it for the messages of runs. Texts that are shortened pass it before: nobody would find half a
// secret.
class TSecretsInSight {
public:
  // For a run or a script. When none of these is left, the secrets are known until the next one begins: after
  // a run, its errors are shown and its variables saved.
  TSecretsInSight();
  TSecretsInSight(const TSecretsInSight&) = delete;
  ~TSecretsInSight();

  static bool AreAny() { return FAreAny; }
  static uint64_t Changes() { return FChanges; }  // another number for other secrets
  static size_t Longest() { return FLongest; }    // in letters
  // Secrets that many other texts have in them aren't kept: fewer than four letters, "True" and "False".
  static void Add(const Variant& secret);
  // What was made of secrets is hidden as a whole, but its lines may be anybody's.
  static void AddMade(const Variant& text);
  static bool AreIn(const Variant& value);
  static Text Hide(const Text& text) { return HideIn(text).value_or(text); }
  static std::optional<Text> HideIn(TextView text);  // nothing if the text has none
  // For the letters between two positions. A secret that begins before them or ends behind them is hidden, too.
  static std::optional<Text> HideInPart(TextView text, size_t from, size_t to);

private:
  static std::atomic<bool> FAreAny;
  static std::atomic<uint64_t> FChanges;
  static std::atomic<size_t> FLongest;
};

}  // namespace Orvane
