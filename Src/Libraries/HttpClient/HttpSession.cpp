#include "Libraries/HttpClient/HttpSession.h"

#include "Runtime/Exceptions.h"

#include <new>

namespace Orvane {
namespace {

CURLM* OpenConnections() {
  static const CURLcode started = curl_global_init(CURL_GLOBAL_DEFAULT);
  if (started != CURLE_OK) throw Exception(FromUtf8(curl_easy_strerror(started)));
  return curl_multi_init();
}

}  // namespace

THttpSession::THttpSession(const TTlsRules& rules)
    : Rules(rules), Connections(OpenConnections()), Transfer(curl_easy_init()) {
  if (!Connections || !Transfer) throw std::bad_alloc();
}

THttpSession::~THttpSession() {
  curl_easy_cleanup(Transfer);
  curl_multi_cleanup(Connections);
}

}  // namespace Orvane
