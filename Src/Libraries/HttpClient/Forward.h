/*
 * Names the HTTP classes so that headers needn't include each other.
 */
#pragma once

namespace Orvane {

class TContentDisposition;
class THttpClient;
class THttpResponse;
class TMultipartFormData;
class TRequest;
class TUriImpl;

}  // namespace Orvane
