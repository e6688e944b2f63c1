/*
 * Holds an answer while the client fills it and afterwards. The constructor chooses between memory
 * and a pending file; WriteBuffer or SetContent then add the body, and FinalizeContent ends the
 * filling. From then on a body in memory is read through the stream, while one in a file has no
 * stream and is found by its name. The Content-Disposition header decides whether the body counts
 * as text.
 */
#include "Libraries/HttpClient/Response.h"

#include "Libraries/HttpClient/ContentDisposition.h"
#include "Runtime/FileSystem.h"
#include "Runtime/Path.h"
#include "Runtime/PendingFile.h"

#include <algorithm>

namespace Orvane {
namespace {

// "Name: value" as the lists keep it. A line without a colon has neither.
Text HeaderLine(TextView line) {
  const size_t colon = std::min(line.find(u':'), line.size());
  const bool hasValue = colon < line.size();
  return Concat(
      {hasValue ? Trim(line.substr(0, colon)) : u"", u"=", hasValue ? Trim(line.substr(colon + 1)) : u""});
}

bool IsRequestLine(TextView line) {
  return std::ranges::any_of(std::initializer_list<TextView>{u"GET ", u"POST ", u"PUT ", u"PATCH ", u"DELETE "},
                             [&](TextView method) { return StartsText(line, method); });
}

}  // namespace

THttpResponse::THttpResponse(int statusCode, Text errorMessage, TextView headers, const Text& fileName)
    : FStatusCode(statusCode), FFileName(fileName), FErrorMessage(std::move(errorMessage)) {
  for (TextView line : SplitLines(headers)) FHeaders.Add(HeaderLine(line));
  if (fileName.empty()) {
    FStream = Make<TMemoryStream>();
  } else {
    FFile = std::make_unique<TPendingFile>(fileName);
    FStream = FFile->GetStream();
  }
}

// Defined here because the unique_ptr needs the full type of TPendingFile, which the header only
// declares.
THttpResponse::~THttpResponse() = default;

Text THttpResponse::GetErrorMessage() const {
  if (!FErrorMessage.empty()) return FErrorMessage;
  return IsSuccess() ? Text() : HttpResultString();
}

Text THttpResponse::GetFileName() const {
  if (!FFileName.empty() || !FContentDisposition) return FFileName;
  return FContentDisposition->GetFileName();
}

bool THttpResponse::GetIsStringResponse() const {
  return !FContentDisposition || FContentDisposition->GetFileName().empty();
}

Text THttpResponse::GetResponse() const {
  // A body that was completed as a file has no stream, and gives an empty text.
  if (!FStream || !GetIsStringResponse()) return {};
  FStream->SetPosition(0);
  return FromUtf8(FStream->ReadToEnd());
}

void THttpResponse::SaveTo(TextView folder, Text fileName) const {
  if (fileName.empty() && FContentDisposition) fileName = FContentDisposition->GetFileName();
  if (fileName.empty())
    throw EArgumentException(
        u"Filename parameter is empty and content-disposition header did not provide a filename");
  TPendingFile file(Path::Join(folder, fileName));
  // Without a stream the body is complete in its own file, and is read back from there.
  const Ref<TStream> content = FStream ? FStream : Make<TFileStream>(FFileName, FileMode::Read);
  content->SetPosition(0);
  file.GetStream()->CopyFrom(*content);
  // Comes last, so that a copy that throws never completes the file.
  file.Complete();
}

// ---- Filling it ----

void THttpResponse::SetContent(TStream* content) {
  if (!content) return;
  content->SetPosition(0);
  // Appends to what is there already. The stream must still exist, so a body that goes to a file
  // can't be set after FinalizeContent.
  FStream->Seek(0, SeekOrigin::End);
  FStream->CopyFrom(*content);
  FStream->SetPosition(0);
}

void THttpResponse::SetHeaders(TextView headers) {
  // Status lines such as "HTTP/1.1 200 OK" have no colon and drop out here. Further calls add to
  // the headers that are there.
  for (TextView line : SplitLines(headers))
    if (!IsRequestLine(line) && line.find(u':') != TextView::npos) FHeaders.Add(HeaderLine(line));
  if (FHeaders.ContainsName(u"Content-Disposition"))
    FContentDisposition = Make<TContentDisposition>(FHeaders.GetValue(u"Content-Disposition"));
}

void THttpResponse::WriteBuffer(BytesView bytes) {
  if (!FStream) return;
  // Checked before writing, so the body never passes the limit by this way: with a limit of 100
  // and 90 received, 10 more bytes are written, but 11 throw and leave the 90.
  if (FMaxResponseSize > 0 && FTotalBytesReceived + bytes.size() > FMaxResponseSize)
    throw EHttpClientException(u"Response size exceeds maximum allowed size", heTooLarge);
  FStream->WriteAll(bytes);
  FTotalBytesReceived += bytes.size();
}

void THttpResponse::FinalizeContent() {
  if (!FFile) return FStream->SetPosition(0);
  // Lets go of the stream before the file is completed. For a file this method may run only once,
  // since the first line needs the stream on a further call.
  FStream = nullptr;
  FFile->Complete();
  FFile = nullptr;
}

}  // namespace Orvane
