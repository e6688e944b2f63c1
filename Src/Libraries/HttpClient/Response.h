#pragma once

#include "Libraries/HttpClient/Forward.h"
#include "Libraries/HttpClient/HttpErrors.h"
#include "Runtime/Streams.h"
#include "Runtime/Strings.h"

#include <memory>

namespace Orvane {

class TPendingFile;

// What a server has answered. The body is in memory, or without a stream in the file that the request named.
class THttpResponse : public TObject {
public:
  explicit THttpResponse(int statusCode, Text errorMessage = {}, TextView headers = {}, const Text& fileName = {});
  ~THttpResponse() override;

  int GetStatusCode() const { return FStatusCode; }
  bool IsSuccess() const { return FStatusCode >= 200 && FStatusCode <= 299; }
  Text HttpResultString() const { return ReasonPhrase(FStatusCode); }
  Text GetErrorMessage() const;  // empty after a success

  Ref<TStrings> GetHeaders() { return {&FHeaders, *this}; }  // lines name=value
  Text GetContentType() const { return FHeaders.GetValue(u"Content-Type"); }
  const Ref<TContentDisposition>& GetContentDisposition() const { return FContentDisposition; }
  Text GetFileName() const;  // where the body is, or how the server would name it

  const Ref<TStream>& GetResponseStream() const { return FStream; }
  int64_t GetContentLength() const { return FStream ? FStream->GetSize() : 0; }
  bool GetIsStringResponse() const;  // the server names no file
  Text GetResponse() const;          // the body as text, if it is one
  // Without a file name, the file has the name that the server gave.
  void SaveTo(TextView folder, Text fileName = {}) const;

  // For the client, which fills the response.
  void SetContent(TStream* content);
  void SetHeaders(TextView headers);
  void SetStatusCode(int statusCode) { FStatusCode = statusCode; }
  void SetMaxResponseSize(uint64_t size) { FMaxResponseSize = size; }  // 0: no limit
  void WriteBuffer(BytesView bytes);  // raises EHttpClientException when it becomes too large
  void FinalizeContent();

private:
  TStrings FHeaders;
  std::unique_ptr<TPendingFile> FFile;  // until it is complete
  Ref<TStream> FStream;
  int FStatusCode;
  Text FFileName, FErrorMessage;
  Ref<TContentDisposition> FContentDisposition;
  uint64_t FMaxResponseSize = 0, FTotalBytesReceived = 0;
};

}  // namespace Orvane
