/*
 * Gathers headers, parameters, files and a body, and works out from them what goes over the wire.
 * The query of the address is moved into the parameters at construction, so that GetPathToSend and
 * GetBody can decide by the method whether they travel in the path or in a form. GetBody keeps
 * what it builds and sets the content type on the way, so it has to be called before the headers
 * are read, and after the last parameter or file is added.
 */
#include "Libraries/HttpClient/Request.h"

#include "Libraries/HttpClient/HttpClient.h"
#include "Libraries/HttpClient/MultipartFormData.h"
#include "Libraries/HttpClient/UrlEncoding.h"
#include "Runtime/Exceptions.h"
#include "Runtime/Numbers.h"
#include "Runtime/Path.h"

#include <unicode/ucnv.h>

namespace Orvane {
namespace {

Ref<TUriImpl> UriOfResource(const THttpClient& client, TextView resource) {
  Text base = client.GetBaseUri();
  if (!base.ends_with(u'/')) base += u'/';
  if (resource.starts_with(u'/')) resource.remove_prefix(1);
  Ref<TUriImpl> uri;
  Text error;
  if (!TUriFactory::TryParseWithError(Concat({base, resource}), uri, error))
    throw EArgumentException(u"Invalid Uri : " + error);
  return uri;
}

Text ReplaceIgnoringCase(Text text, TextView part, TextView by) {
  // PosText counts from 1 and gives 0 when nothing is found. The search goes on behind the
  // inserted text, so a value that contains its own placeholder can't loop forever.
  for (size_t at = 1; (at = PosText(part, text, at)) > 0; at += by.size()) text.replace(at - 1, part.size(), by);
  return text;
}

Text RegisteredCharSet(const TEncoding& encoding) {
  const Bytes name = "windows-" + ToUtf8(IntToText(encoding.CodePage()));
  for (const char* standard : {"MIME", "IANA"}) {
    // Set anew for each standard, because ICU functions return at once when they are handed an
    // earlier failure.
    UErrorCode error = U_ZERO_ERROR;
    if (const char* registered = ucnv_getStandardName(name.c_str(), standard, &error)) return FromUtf8(registered);
  }
  return FromUtf8(name);
}

}  // namespace

Text HttpMethodToString(THttpMethod method) { return EnumInfo::Of<THttpMethod>().NameOf(int64_t(method)); }

TRequest::TRequest(const THttpClient& client, Ref<TUriImpl> uri)
    : FConnectionTimeout(client.GetConnectionTimeout()), FSendTimeout(client.GetSendTimeout()),
      FResponseTimeout(client.GetResponseTimeout()), FURI(std::move(uri)) {
  // Decoded here because EncodedParameters escapes them again; otherwise "%20" would be sent as
  // "%2520".
  for (auto& [name, value] : FURI->GetQueryParams()) FRequestParams.SetValue(UrlDecode(name), UrlDecode(value));
}

TRequest::TRequest(const THttpClient& client, TextView resource)
    : TRequest(client, UriOfResource(client, resource)) {}

// The address keeps its path without the leading slash, so the comparison serves as the offset: 1
// skips a slash, 0 takes the text whole.
void TRequest::SetResource(TextView value) { FURI->SetPath(Text(value.substr(value.starts_with(u'/')))); }

// ---- Collecting ----

Ref<TRequest> TRequest::WithHeader(TextView name, TextView value) {
  FHeaders.SetValue(name, value);
  return this;
}

Ref<TRequest> TRequest::WithParameter(TextView name, TextView value) {
  FRequestParams.SetValue(name, value);
  return this;
}

Ref<TRequest> TRequest::AddUrlSegement(TextView name, TextView value) {
  FUrlSegments.SetValue(name, value);
  return this;
}

Ref<TRequest> TRequest::WithContentType(TextView contentType, TextView charSet) {
  const Text parameter = charSet.empty() ? Text() : Concat({u"; charset=", charSet});
  return WithHeader(u"Content-Type", Concat({contentType, parameter}));
}

Ref<TRequest> TRequest::WithBody(TextView text, const TEncoding& encoding) {
  return WithBody(Make<TMemoryStream>(encoding.GetBytes(text)), &encoding);
}

Ref<TRequest> TRequest::WithBody(Ref<TStream> stream, const TEncoding* encoding) {
  FContent = std::move(stream);
  FHasOwnContent = bool(FContent);
  // Only the pointer is kept, so the encoding must live as long as the request. Null means that no
  // charset is added to the content type.
  FEncoding = encoding;
  return this;
}

Ref<TRequest> TRequest::WithFile(Text filePath, Text fieldName, Text contentType) {
  // The name has to be taken before filePath is moved from. The file itself isn't opened until the
  // form is built, so a missing one is reported only then.
  if (fieldName.empty()) fieldName = Path::Name(filePath);
  FFiles.push_back({std::move(fieldName), std::move(filePath), std::move(contentType)});
  return this;
}

Ref<TRequest> TRequest::ForceFormData(bool value) {
  FForceFormData = value;
  return this;
}

Ref<TRequest> TRequest::WillSaveAsFile(Text fileName) {
  FSaveAsFile = std::move(fileName);
  return this;
}

Ref<TRequest> TRequest::WillFollowRedirects() {
  FFollowRedirects = true;
  return this;
}

Ref<TRequest> TRequest::WillNotFollowRedirects() {
  FFollowRedirects = false;
  return this;
}

Ref<TRequest> TRequest::WithProgress(THttpProgress progress) {
  FProgress = std::move(progress);
  return this;
}

// ---- What is sent ----

Ref<TStream> TRequest::GetBody() {
  if (FHttpMethod == THttpMethod::GET) return nullptr;
  // A body that was given goes before files and parameters. After the first build FContent is set
  // as well, so neither branch runs again.
  if (!FContent && (!FFiles.empty() || FForceFormData)) {
    FContent = BuildFormData();
  } else if (!FContent && !FRequestParams.IsEmpty()) {
    FEncoding = &TEncoding::Utf8();
    SetContentType(u"application/x-www-form-urlencoded");
    FContent = Make<TMemoryStream>(ToUtf8(EncodedParameters()));
  }
  // Callers share this one stream; rewinding lets it be read for its size and sent again after a
  // redirect.
  if (FContent) FContent->SetPosition(0);
  return FContent;
}

Ref<TStream> TRequest::BuildFormData() {
  const auto form = TMultipartFormDataFactory::Create();
  for (int i = 0; i < FRequestParams.GetCount(); i++)
    form->AddField(FRequestParams.GetName(i), FRequestParams.GetValueFromIndex(i));
  for (auto& [fieldName, filePath, contentType] : FFiles) form->AddFile(fieldName, filePath, contentType);
  // The content type carries the boundary of this very form, which doesn't outlive the method.
  SetContentType(form->GetContentType());
  return form->GetStream();
}

int64_t TRequest::GetContentLength() {
  const auto body = GetBody();
  return body ? body->GetSize() : 0;
}

Text TRequest::GetCharSet() const { return FEncoding ? RegisteredCharSet(*FEncoding) : Text(); }

Text TRequest::EncodedParameters() const {
  std::vector<Text> pairs;
  for (int i = 0; i < FRequestParams.GetCount(); i++)
    pairs.push_back(
        Concat({UrlEncode(FRequestParams.GetName(i)), u"=", UrlEncode(FRequestParams.GetValueFromIndex(i))}));
  return Join(pairs, u"&");
}

Text TRequest::GetPathToSend() const {
  const bool isGet = FHttpMethod == THttpMethod::GET;
  Text path = GetResource();
  for (int i = 0; isGet && i < FUrlSegments.GetCount(); i++)
    path = ReplaceIgnoringCase(path, Concat({u"{", FUrlSegments.GetName(i), u"}"}),
                               FUrlSegments.GetValueFromIndex(i));
  path = EscapePath(path);
  // Any other request has its parameters in the form already, and would send them twice. A GET of
  // "/builds/{id}" with the segment id=7 and the parameter a=1 becomes "/builds/7?a=1".
  if ((isGet || FHasOwnContent) && !FRequestParams.IsEmpty()) path += u'?' + EncodedParameters();
  return path;
}

}  // namespace Orvane
