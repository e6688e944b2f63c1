#pragma once

#include "Runtime/Variant.h"

#include <atomic>
#include <optional>

namespace Orvane {

inline constexpr TextView cHiddenSecret = u"*****";

// The secrets that runs and scripts of this process have met. Whatever people are shown passes Hide; for all
// that runs tell, the message channel sees to it.
class TSecretsInSight {
public:
  TSecretsInSight();  // for a run or a script: when the last of these has ended, all secrets are forgotten
  TSecretsInSight(const TSecretsInSight&) = delete;
  ~TSecretsInSight();

  static bool AreAny() { return FAreAny; }
  // Secrets that many other texts have in them aren't kept: fewer than four letters, "True" and "False".
  static void Add(const Variant& secret);
  static bool AreIn(const Variant& value);
  static Text Hide(const Text& text) { return HideIn(text).value_or(text); }
  static std::optional<Text> HideIn(TextView text);  // nothing if the text has none

private:
  static std::atomic<bool> FAreAny;
};

}  // namespace Orvane
