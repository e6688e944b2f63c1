#pragma once

#include "Libraries/HttpClient/Request.h"

#include <curl/curl.h>
#include <memory>

namespace Orvane {

using THeaderList = std::unique_ptr<curl_slist, decltype(&curl_slist_free_all)>;

struct THeaderUse {
  bool HasBody = false;
  bool IsElsewhere = false;  // not at the server that the request was made for
};
// The request's headers, and no others but those that the protocol needs.
THeaderList RequestHeaders(TRequest& request, const THeaderUse& use);

}  // namespace Orvane
