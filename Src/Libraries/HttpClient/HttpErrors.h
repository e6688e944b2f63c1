#pragma once

#include "Runtime/Exceptions.h"

namespace Orvane {

// Why a request has failed, by the numbers that hosts know.
enum THttpError : uint32_t {
  heHandlingFailed = 1,  // the answer couldn't be kept, or the body not be read
  heInvalidParameter = 87,
  heTooLarge = 122,
  heTimeout = 12002,
  heInternalError = 12004,
  heInvalidUrl = 12005,
  heUnrecognizedScheme = 12006,
  heNameNotResolved = 12007,
  heLoginFailure = 12015,
  heCancelled = 12017,
  heCannotConnect = 12029,
  heConnectionError = 12030,
  heClientCertificateNeeded = 12044,
  heInvalidServerResponse = 12152,
  heInvalidHeader = 12153,
  heRedirectFailed = 12156,
  heSecureChannelError = 12157,
  heSecureFailure = 12175,  // the server's certificate
  heHeadersTooLarge = 12182,
};

class EHttpClientException : public Exception {
public:
  EHttpClientException(Text message, uint32_t errorCode) : Exception(std::move(message)), ErrorCode(errorCode) {}
  const uint32_t ErrorCode;
};

// "Prefix: text of the code"
Text ClientErrorToString(TextView prefix, uint32_t errorCode);

// The numbers of the standard, and what they mean.
Text ReasonPhrase(int statusCode);

}  // namespace Orvane
