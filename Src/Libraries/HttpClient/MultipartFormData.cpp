/*
 * Writes a multipart form into memory, part by part. A part is a delimiter line, its headers, a
 * blank line and the content; AddFile opens a file and leaves the rest to AddStream. GetStream has
 * to come last, since it writes the closing delimiter and gives the stream away.
 */
#include "Libraries/HttpClient/MultipartFormData.h"

#include "Libraries/HttpClient/MediaTypes.h"
#include "Runtime/Exceptions.h"
#include "Runtime/FileStream.h"
#include "Runtime/FileSystem.h"
#include "Runtime/Guid.h"
#include "Runtime/Path.h"

#include <algorithm>

namespace Orvane {
namespace {

// Eleven dashes, the 32 hex digits of a GUID and eleven dashes again make 54 characters, within
// the 70 that a boundary may have.
Text NewBoundary() {
  constexpr TextView dashes = u"-----------";
  Text digits = NewGUIDString();
  std::erase_if(digits, [](char16_t c) { return c == u'{' || c == u'-' || c == u'}'; });
  return Concat({dashes, digits, dashes});
}

// Quotes and line breaks would end the name, or its line.
Text QuotedParameter(TextView name, TextView value) {
  Text escaped;
  for (char16_t c : value) {
    if (c == u'"') escaped += u"%22";
    else if (c == u'\r') escaped += u"%0D";
    else if (c == u'\n') escaped += u"%0A";
    else escaped += c;
  }
  return Concat({u"; ", name, u"=\"", escaped, u"\""});
}

}  // namespace

TMultipartFormData::TMultipartFormData() : FBoundary(NewBoundary()) {}

void TMultipartFormData::WriteLine(TextView line) {
  if (!FDataStream) throw Exception(u"The form data was already taken");
  FDataStream->WriteAll(ToUtf8(line) + "\r\n");
}

void TMultipartFormData::BeginPart(TextView parameters) {
  WriteLine(u"--" + FBoundary);
  WriteLine(Concat({u"Content-Disposition: form-data", parameters}));
}

void TMultipartFormData::AddField(TextView name, TextView value) {
  BeginPart(QuotedParameter(u"name", name));
  WriteLine({});
  WriteLine(value);
}

void TMultipartFormData::AddFile(TextView fieldName, const Text& filePath, TextView contentType) {
  if (!FileSystem::FileExists(filePath)) throw EArgumentException(u"File not found: " + filePath);
  const auto file = Make<TFileStream>(filePath, FileMode::Read);
  AddStream(fieldName, *file, contentType, Path::Name(filePath));
}

void TMultipartFormData::AddStream(TextView fieldName, TStream& stream, TextView contentType, TextView fileName) {
  const Text fileParameter = fileName.empty() ? Text() : QuotedParameter(u"filename", fileName);
  BeginPart(QuotedParameter(u"name", fieldName) + fileParameter);
  WriteLine(u"Content-Type: " + (contentType.empty() ? MediaTypeOf(fileName) : Text(contentType)));
  WriteLine({});
  // The stream is copied from its start, wherever the caller left it, so it must be able to seek.
  stream.SetPosition(0);
  // Not null here: WriteLine has thrown before if the body was taken.
  FDataStream->CopyFrom(stream);
  WriteLine({});
}

Ref<TStream> TMultipartFormData::GetStream() {
  WriteLine(Concat({u"--", FBoundary, u"--"}));
  FDataStream->SetPosition(0);
  // The null left behind makes a later part, or a second call, fail in WriteLine.
  return std::exchange(FDataStream, nullptr);
}

}  // namespace Orvane
