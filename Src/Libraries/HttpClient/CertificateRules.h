#pragma once

#include "Libraries/HttpClient/HttpSession.h"

namespace Orvane {

// Changes how the transfer checks the server's certificates. Whatever the rules say nothing of stays in force.
void ApplyCertificateRules(CURL* transfer, const TTlsRules& rules);

}  // namespace Orvane
