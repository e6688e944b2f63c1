/*
 * Sends HTTP requests for a client, and makes clients with process-wide default timeouts. Get,
 * Post and the like set the method and pass the request to Send, which checks it, picks a session
 * that fits the current TLS settings and runs a transfer that fills the response. The session is
 * kept from one send to the next. A second Send during a running one throws and doesn't wait.
 */
#include "Libraries/HttpClient/HttpClient.h"

#include "Libraries/HttpClient/HttpTransfer.h"

namespace Orvane {
namespace {

// Lets one request at a time through.
class TSendingFlag {
public:
  explicit TSendingFlag(std::atomic<bool>& flag) : FFlag(flag) {
    // exchange sets the flag and returns its old value in one step, so of two threads only one
    // gets false. When a constructor throws, its destructor doesn't run, so the refused caller
    // can't clear the flag of the request in progress.
    if (FFlag.exchange(true)) throw Exception(u"A request is in progress.. winhttp is not reentrant!");
  }
  ~TSendingFlag() { FFlag = false; }

private:
  std::atomic<bool>& FFlag;
};

[[noreturn]] void RaiseNoSerialization() { throw Exception(u"Serialization not implemented yet"); }

void CheckRequest(const THttpClient& client, const TRequest& request) {
  const Text scheme = client.GetUri()->GetScheme();
  if (!SameText(scheme, u"http") && !SameText(scheme, u"https"))
    throw EHttpClientException(ClientErrorToString(u"Error parsing Uri", heUnrecognizedScheme),
                               heUnrecognizedScheme);
  // Zero passes; only negative values are refused.
  if (request.GetConnectionTimeout() < 0 || request.GetSendTimeout() < 0 || request.GetResponseTimeout() < 0)
    throw EHttpClientException(u"Timeout values must be non-negative", heInvalidParameter);
}

// CreateClient copies these into each new client, so a change leaves existing clients as they are.
int DefaultConnectionTimeout = 60000, DefaultSendTimeout = 60000, DefaultResponseTimeout = 60000;

}  // namespace

void THttpClientFactory::SetDefaultTimeouts(int connection, int send, int response) {
  DefaultConnectionTimeout = connection;
  DefaultSendTimeout = send;
  DefaultResponseTimeout = response;
}

THttpClient::THttpClient(Ref<TUriImpl> uri) : FUri(std::move(uri)) {}

THttpClient::~THttpClient() = default;

Ref<TRequest> THttpClient::CreateRequest(TextView resource) {
  // An empty resource stands for the client's own URI.
  return resource.empty() ? CreateRequest(FUri) : Make<TRequest>(*this, resource);
}

Ref<TRequest> THttpClient::CreateRequest(Ref<TUriImpl> uri) { return Make<TRequest>(*this, std::move(uri)); }

Ref<THttpResponse> THttpClient::SendBy(THttpMethod method, const Ref<TRequest>& request,
                                       const Ref<ICancellationToken>& token) {
  // The method stays on the request afterwards, so a later plain Send of the same request uses it
  // again.
  request->SetHttpMethod(method);
  return Send(request, token);
}

Ref<THttpResponse> THttpClient::Get(const Ref<TRequest>& request, const Ref<ICancellationToken>& token) {
  return SendBy(THttpMethod::GET, request, token);
}
Ref<THttpResponse> THttpClient::Post(const Ref<TRequest>& request, const Ref<ICancellationToken>& token) {
  return SendBy(THttpMethod::POST, request, token);
}
Ref<THttpResponse> THttpClient::Put(const Ref<TRequest>& request, const Ref<ICancellationToken>& token) {
  return SendBy(THttpMethod::PUT, request, token);
}
Ref<THttpResponse> THttpClient::Patch(const Ref<TRequest>& request, const Ref<ICancellationToken>& token) {
  return SendBy(THttpMethod::PATCH, request, token);
}
Ref<THttpResponse> THttpClient::Delete(const Ref<TRequest>& request, const Ref<ICancellationToken>& token) {
  return SendBy(THttpMethod::DELETE, request, token);
}

Ref<THttpResponse> THttpClient::Send(const Ref<TRequest>& request, const Ref<ICancellationToken>& token) {
  // This has to come before FSession is touched. It is held to the end of the function, so the
  // flag is released when a check or the transfer throws as well.
  const TSendingFlag sending(FIsSending);
  CheckRequest(*this, *request);
  const TTlsRules rules{.AllowsUnknownAuthority = FAllowSelfSignedCertificates,
                        .ChecksRevocation = FEnableCertificateRevocationCheck,
                        .AllowsTls13 = FEnableTLS1_3};
  // A session is tied to the rules it was made with, so changed settings need a new one. The old
  // session can be destroyed here because the flag keeps other sends out.
  if (!FSession || FSession->Rules != rules) FSession = std::make_unique<THttpSession>(rules);

  request->GetBody();  // a missing file is told before anything is sent
  auto response = Make<THttpResponse>(0, Text(), Text(), request->GetSaveAsFile());
  // The limit has to be set before Run, which fills the response.
  response->SetMaxResponseSize(FMaxResponseSize);
  THttpTransfer(*FSession, *this, *request, *response, token.Get()).Run();
  return response;
}

void THttpClient::UseSerializer(const TUseSerializerFunc&) { RaiseNoSerialization(); }
void THttpClient::UseSerializer(const Ref<IRestSerializer>&) { RaiseNoSerialization(); }

Ref<THttpClient> THttpClientFactory::CreateClient(TextView text) {
  Ref<TUriImpl> uri;
  Text error;
  // The parser reports failure by its result and a message; this turns both into an exception, so
  // uri is used only after it was parsed.
  if (!TUriFactory::TryParseWithError(text, uri, error))
    throw EArgumentOutOfRangeException(u"Invalid Uri : " + error);
  return CreateClient(uri);
}

Ref<THttpClient> THttpClientFactory::CreateClient(Ref<TUriImpl> uri) {
  // The THttpClient constructor doesn't apply the factory's defaults, so the three calls below
  // have to follow before the client is handed out.
  auto client = Make<THttpClient>(std::move(uri));
  client->SetConnectionTimeout(DefaultConnectionTimeout);
  client->SetSendTimeout(DefaultSendTimeout);
  client->SetResponseTimeout(DefaultResponseTimeout);
  return client;
}

}  // namespace Orvane
