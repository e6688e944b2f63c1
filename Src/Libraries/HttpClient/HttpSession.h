#pragma once

#include "Runtime/Text.h"

#include <curl/curl.h>

namespace Orvane {

struct TTlsRules {
  bool AllowsUnknownAuthority = false;
  bool ChecksRevocation = false;
  bool AllowsTls13 = false;
  bool operator==(const TTlsRules&) const = default;
};

// The connections that a client keeps. All were made by the same rules: a stricter rule needs a new session.
class THttpSession {
public:
  explicit THttpSession(const TTlsRules& rules);
  THttpSession(const THttpSession&) = delete;
  ~THttpSession();

  const TTlsRules Rules;
  CURLM* const Connections;
  CURL* const Transfer;  // for one request at a time, set up afresh for each
};

}  // namespace Orvane
