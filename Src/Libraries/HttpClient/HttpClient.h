#pragma once

#include "Libraries/HttpClient/CancellationToken.h"
#include "Libraries/HttpClient/HttpErrors.h"
#include "Libraries/HttpClient/Request.h"
#include "Libraries/HttpClient/Response.h"

#include <atomic>
#include <memory>

namespace Orvane {

enum class THttpAuthType { None, Basic, NegotiateOrNtlm };

class IRestSerializer;
using TUseSerializerFunc = std::function<Ref<IRestSerializer>()>;

// Sends requests to one server, one at a time, and keeps the connection between them.
//
// What fails on the way raises EHttpClientException. An answer that tells of an error is an answer all the same.
class THttpClient : public TObject {
public:
  explicit THttpClient(Ref<TUriImpl> uri);  // without time-outs; keeps this very address
  ~THttpClient() override;

  Ref<TRequest> CreateRequest(TextView resource = {});  // empty: the client's own address
  Ref<TRequest> CreateRequest(Ref<TUriImpl> uri);

  // These block until the answer is there, the token is cancelled, or the time is up.
  Ref<THttpResponse> Get(const Ref<TRequest>& request, const Ref<ICancellationToken>& token = nullptr);
  Ref<THttpResponse> Post(const Ref<TRequest>& request, const Ref<ICancellationToken>& token = nullptr);
  Ref<THttpResponse> Put(const Ref<TRequest>& request, const Ref<ICancellationToken>& token = nullptr);
  Ref<THttpResponse> Patch(const Ref<TRequest>& request, const Ref<ICancellationToken>& token = nullptr);
  Ref<THttpResponse> Delete(const Ref<TRequest>& request, const Ref<ICancellationToken>& token = nullptr);
  Ref<THttpResponse> Send(const Ref<TRequest>& request, const Ref<ICancellationToken>& token = nullptr);

  Text GetBaseUri() const { return FUri->GetBaseUriString(); }
  void SetBaseUri(TextView value) { FUri->SetBaseUriString(value); }
  const Ref<TUriImpl>& GetUri() const { return FUri; }
  const Text& GetUserAgent() const { return FUserAgent; }
  void SetUserAgent(Text value) { FUserAgent = std::move(value); }

  // The login at the server, which hears of it only when it asks.
  THttpAuthType GetAuthType() const { return FAuthType; }
  void SetAuthType(THttpAuthType value) { FAuthType = value; }
  const Text& GetUserName() const { return FUserName; }
  void SetUserName(Text value) { FUserName = std::move(value); }
  const Text& GetPassword() const { return FPassword; }
  void SetPassword(Text value) { FPassword = std::move(value); }

  // Without an address, the proxy is that of the environment.
  const Text& GetProxyUrl() const { return FProxyUrl; }
  void SetProxyUrl(Text value) { FProxyUrl = std::move(value); }
  const Text& GetProxyBypass() const { return FProxyBypass; }  // hosts to reach without it: "*.local;build"
  void SetProxyBypass(Text value) { FProxyBypass = std::move(value); }
  const Text& GetProxyUserName() const { return FProxyUserName; }
  void SetProxyUserName(Text value) { FProxyUserName = std::move(value); }
  const Text& GetProxyPassword() const { return FProxyPassword; }
  void SetProxyPassword(Text value) { FProxyPassword = std::move(value); }

  bool GetUseHttp2() const { return FUseHttp2; }
  void SetUseHttp2(bool value) { FUseHttp2 = value; }
  bool GetEnableTLS1_3() const { return FEnableTLS1_3; }
  void SetEnableTLS1_3(bool value) { FEnableTLS1_3 = value; }
  // Accepts the certificate of an unknown authority. It must still be valid today, and for this host.
  bool GetAllowSelfSignedCertificates() const { return FAllowSelfSignedCertificates; }
  void SetAllowSelfSignedCertificates(bool value) { FAllowSelfSignedCertificates = value; }
  // Asks the issuers of the certificates whether they have revoked them.
  bool GetEnableCertificateRevocationCheck() const { return FEnableCertificateRevocationCheck; }
  void SetEnableCertificateRevocationCheck(bool value) { FEnableCertificateRevocationCheck = value; }

  // In milliseconds, for the requests that are made from now on.
  int GetConnectionTimeout() const { return FConnectionTimeout; }
  void SetConnectionTimeout(int value) { FConnectionTimeout = value; }
  int GetSendTimeout() const { return FSendTimeout; }
  void SetSendTimeout(int value) { FSendTimeout = value; }
  int GetResponseTimeout() const { return FResponseTimeout; }
  void SetResponseTimeout(int value) { FResponseTimeout = value; }
  uint64_t GetMaxResponseSize() const { return FMaxResponseSize; }
  void SetMaxResponseSize(uint64_t value) { FMaxResponseSize = value; }  // 0: no limit

  [[noreturn]] void UseSerializer(const TUseSerializerFunc& makeSerializer);
  [[noreturn]] void UseSerializer(const Ref<IRestSerializer>& serializer);

private:
  Ref<THttpResponse> SendBy(THttpMethod method, const Ref<TRequest>& request,
                            const Ref<ICancellationToken>& token);

  Ref<TUriImpl> FUri;
  int FConnectionTimeout = 0, FSendTimeout = 0, FResponseTimeout = 0;
  uint64_t FMaxResponseSize = 0;
  std::unique_ptr<class THttpSession> FSession;  // once something was sent
  Text FUserAgent = u"Orvane.HttpClient";
  THttpAuthType FAuthType = THttpAuthType::None;
  Text FUserName, FPassword, FProxyUserName, FProxyPassword, FProxyUrl, FProxyBypass;
  bool FUseHttp2 = false, FEnableTLS1_3 = false, FEnableCertificateRevocationCheck = false;
  bool FAllowSelfSignedCertificates = false;
  std::atomic<bool> FIsSending = false;
};

class THttpClientFactory {
public:
  static Ref<THttpClient> CreateClient(TextView uri);
  static Ref<THttpClient> CreateClient(Ref<TUriImpl> uri);

  // In milliseconds, for the clients that are made from now on.
  static void SetDefaultTimeouts(int connection, int send, int response);
};

}  // namespace Orvane
