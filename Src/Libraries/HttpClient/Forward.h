#pragma once

namespace Orvane {

class TContentDisposition;
class THttpClient;
class THttpResponse;
class TMultipartFormData;
class TRequest;
class TUriImpl;

using IContentDisposition = TContentDisposition;
using IHttpClient = THttpClient;
using IHttpRequest = TRequest;
using IHttpResponse = THttpResponse;
using IMultipartFormDataGenerator = TMultipartFormData;
using IUri = TUriImpl;

}  // namespace Orvane
