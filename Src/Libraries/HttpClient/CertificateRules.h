#pragma once

#include "Libraries/HttpClient/HttpSession.h"

namespace Orvane {

// Changes how the transfer checks the server's certificates. Checks that the rules don't mention stay in
// force.
void ApplyCertificateRules(CURL* transfer, const TTlsRules& rules);

}  // namespace Orvane
