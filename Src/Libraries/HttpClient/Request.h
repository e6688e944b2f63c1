#pragma once

#include "Libraries/HttpClient/Uri.h"
#include "Runtime/Enumeration.h"
#include "Runtime/Streams.h"
#include "Runtime/Strings.h"

#include <functional>

namespace Orvane {

enum class THttpMethod { GET, POST, PUT, PATCH, DELETE };
inline void Describe(EnumBuilder<THttpMethod>& e) { e.Members(u"GET POST PUT PATCH DELETE"); }
Text HttpMethodToString(THttpMethod method);

// How many bytes of the body have come, and how many there will be: 0 when the server doesn't say.
using THttpProgress = std::function<void(uint64_t received, uint64_t total)>;

// Collects what to ask of a server. A client makes it, and sends it by any method:
//
//   auto request = client->CreateRequest(u"/builds/{id}")->AddUrlSegement(u"id", u"7")->WithAccept(u"text/plain");
//   auto response = client->Get(request);
//
// It always goes to the host and port of that client, also when it was made from an address of its own.
//
// Parameters are the query of a GET. Other methods send them as a form, or as the query beside another body.
class TRequest : public TObject {
public:
  TRequest(const THttpClient& client, Ref<TUriImpl> uri);  // keeps this very address
  TRequest(const THttpClient& client, TextView resource);

  Ref<TStrings> GetHeaders() { return {&FHeaders, *this}; }
  Ref<TStrings> GetParameters() { return {&FRequestParams, *this}; }
  Ref<TStrings> GetUrlSegments() { return {&FUrlSegments, *this}; }

  Text GetContentType() const { return FHeaders.GetValue(u"Content-Type"); }
  Text GetAccept() const { return FHeaders.GetValue(u"Accept"); }
  Text GetAcceptCharSet() const { return FHeaders.GetValue(u"Accept-Charset"); }
  Text GetAcceptEncoding() const { return FHeaders.GetValue(u"Accept-Encoding"); }
  Text GetAcceptLanguage() const { return FHeaders.GetValue(u"Accept-Language"); }
  void SetContentType(TextView value) { FHeaders.SetValue(u"Content-Type", value); }
  void SetAccept(TextView value) { FHeaders.SetValue(u"Accept", value); }
  void SetAcceptCharSet(TextView value) { FHeaders.SetValue(u"Accept-Charset", value); }
  void SetAcceptEncoding(TextView value) { FHeaders.SetValue(u"Accept-Encoding", value); }
  void SetAcceptLanguage(TextView value) { FHeaders.SetValue(u"Accept-Language", value); }

  THttpMethod GetHttpMethod() const { return FHttpMethod; }
  void SetHttpMethod(THttpMethod value) { FHttpMethod = value; }
  Text GetResource() const { return FURI->GetAbsolutePath(); }
  void SetResource(TextView value);
  const Text& GetSaveAsFile() const { return FSaveAsFile; }
  void SetSaveAsFile(Text value) { FSaveAsFile = std::move(value); }
  bool GetFollowRedirects() const { return FFollowRedirects; }
  void SetFollowRedirects(bool value) { FFollowRedirects = value; }
  bool GetAllowHttpDowngrade() const { return FAllowHttpDowngrade; }  // a redirect from https to http
  void SetAllowHttpDowngrade(bool value) { FAllowHttpDowngrade = value; }

  // In milliseconds; 0 waits without limit.
  int GetConnectionTimeout() const { return FConnectionTimeout; }
  int GetSendTimeout() const { return FSendTimeout; }
  int GetResponseTimeout() const { return FResponseTimeout; }  // for the whole request
  void SetConnectionTimeout(int value) { FConnectionTimeout = value; }
  void SetSendTimeout(int value) { FSendTimeout = value; }
  void SetResponseTimeout(int value) { FResponseTimeout = value; }

  // An empty value takes the name away.
  Ref<TRequest> WithHeader(TextView name, TextView value);
  Ref<TRequest> WithParameter(TextView name, TextView value);
  Ref<TRequest> AddUrlSegement(TextView name, TextView value);  // stands for {name} in the resource, as it is
  Ref<TRequest> WithAccept(TextView value) { return WithHeader(u"Accept", value); }
  Ref<TRequest> WithAcceptEncoding(TextView value) { return WithHeader(u"Accept-Encoding", value); }
  Ref<TRequest> WithAcceptCharSet(TextView value) { return WithHeader(u"Accept-Charset", value); }
  Ref<TRequest> WithAcceptLanguage(TextView value) { return WithHeader(u"Accept-Language", value); }
  Ref<TRequest> WithContentType(TextView contentType, TextView charSet = {});
  Ref<TRequest> WithBody(TextView text, const TEncoding& encoding = TEncoding::Utf8());
  Ref<TRequest> WithBody(Ref<TStream> stream, const TEncoding* encoding = nullptr);
  // An empty field name becomes the file's name, an empty content type that of the file's extension.
  Ref<TRequest> WithFile(Text filePath, Text fieldName = {}, Text contentType = {});
  Ref<TRequest> ForceFormData(bool value);  // parameters as multipart data also without files
  Ref<TRequest> WillSaveAsFile(Text fileName);
  Ref<TRequest> WillFollowRedirects();
  Ref<TRequest> WillNotFollowRedirects();
  Ref<TRequest> WithProgress(THttpProgress progress);  // told on the thread that sends

  // What is sent. The body is built once, when it is first asked for, and then always handed out from its start.
  Ref<TStream> GetBody();
  int64_t GetContentLength();
  Text GetCharSet() const;
  Text GetPathToSend() const;  // with the query, escaped
  const THttpProgress& GetProgress() const { return FProgress; }

private:
  struct TUpload {
    Text FieldName, FilePath, ContentType;
  };
  Text EncodedParameters() const;
  Ref<TStream> BuildFormData();

  THttpMethod FHttpMethod = THttpMethod::GET;
  TStrings FHeaders, FRequestParams, FUrlSegments;
  std::vector<TUpload> FFiles;
  Ref<TStream> FContent;
  bool FHasOwnContent = false;  // not made of parameters
  Text FSaveAsFile;
  const TEncoding* FEncoding = nullptr;
  bool FForceFormData = false, FFollowRedirects = true, FAllowHttpDowngrade = false;
  int FConnectionTimeout, FSendTimeout, FResponseTimeout;
  Ref<TUriImpl> FURI;
  THttpProgress FProgress;
};

}  // namespace Orvane
