#pragma once

#include "Libraries/HttpClient/HttpClient.h"
#include "Libraries/HttpClient/HttpSession.h"

#include <chrono>
#include <optional>

namespace Orvane {

// A request on its way: asks, follows redirects and logs in, until there is an answer for the caller. Only
// that answer reaches the response.
class THttpTransfer {
public:
  THttpTransfer(THttpSession& session, const THttpClient& client, TRequest& request, THttpResponse& response,
                ICancellationToken* token);
  void Run();

private:
  using TClock = std::chrono::steady_clock;

  // At the server, or at the proxy.
  struct TLogin {
    Bytes UserName, Password;
    unsigned long Wanted;  // the schemes that are left to try
    unsigned long Scheme = 0;
    void ChooseScheme(unsigned long offered);
  };

  void Exchange();
  void SetUp();
  void SetUpBody();
  void SetUpTls();
  void SetUpProxy();
  void SetUpLogin();
  void Wait();
  void CheckStopped() const;
  std::optional<TClock::time_point> TimeLimit() const;
  void CheckResult(CURLcode result);

  bool IsRedirect() const;
  bool IsRefusal() const;
  void Follow();
  void LogIn();

  // The library calls these; an error must not pass through it.
  static size_t OnHeader(char* line, size_t, size_t length, THttpTransfer* self);
  static size_t OnReceive(char* bytes, size_t, size_t count, THttpTransfer* self);
  static size_t OnSend(char* buffer, size_t, size_t room, THttpTransfer* self);
  static int OnRewind(THttpTransfer* self, curl_off_t position, int);
  template <class Work> bool Handle(Work work);
  void TakeHeader(BytesView line);
  void TakeBody(BytesView bytes);
  size_t GiveBody(char* buffer, size_t room);
  void Rewind(int64_t position);

  template <class Value> void Set(CURLoption option, Value value) const;
  template <class Value> Value Info(CURLINFO info) const;

  THttpSession& FSession;
  const THttpClient& FClient;
  TRequest& FRequest;
  THttpResponse& FResponse;
  ICancellationToken* const FToken;
  const TClock::time_point FStart = TClock::now();

  // The present step of the request.
  Text FUrl;
  THttpMethod FMethod;
  Ref<TStream> FBody;
  int64_t FBodyLeft = 0;
  std::optional<TClock::time_point> FLastSent;
  bool FIsElsewhere = false;  // a redirect has led away from the client's server
  int FRedirects = 0;
  TLogin FServerLogin, FProxyLogin;

  // The answer to it.
  Bytes FHeaders;
  bool FHasAllHeaders = false;
  long FStatus = 0;
  uint64_t FReceived = 0;
  bool FHandlingFailed = false;
};

}  // namespace Orvane
