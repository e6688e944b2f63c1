#include "Libraries/HttpClient/HttpErrors.h"

#include "Runtime/Numbers.h"

#include <algorithm>

namespace Orvane {
namespace {

struct TCodeText {
  uint32_t Code;
  const char16_t* Meaning;
};

constexpr TCodeText ErrorTexts[] = {
    {12001, u"Out of handles."},
    {12002, u"Timeout."},
    {12004, u"Internal error."},
    {12005, u"Invalid url."},
    {12006, u"Unrecognized scheme."},
    {12007, u"Name not resolved."},
    {12009, u"Invalid option."},
    {12011, u"Option not settable."},
    {12012, u"Shutdown."},
    {12015, u"Login failure."},
    {12017, u"Operation cancelled."},
    {12018, u"Incorrect handle type."},
    {12019, u"Incorrect handle state."},
    {12029, u"Cannot connect."},
    {12030, u"Connection error."},
    {12032, u"Resend Request."},
    {12037, u"A required certificate is not within its validity period."},
    {12038, u"A certificate CN name does not match the passed value."},
    {12044, u"The server requires SSL client Authentication."},
    {12045, u"A certificate chain was processed, but terminated in a root certificate that is not trusted by "
            u"the trust provider."},
    {12057, u"Certificate revocation cannot be checked because the revocation server was offline."},
    {12100, u"Cannot call before open."},
    {12101, u"Cannot call before send."},
    {12102, u"Cannot call after send."},
    {12103, u"Cannot call after open."},
    {12150, u"Header not found."},
    {12152, u"Invalid server response."},
    {12153, u"Invalid header"},
    {12154, u"Invalid query request."},
    {12155, u"Header already exists"},
    {12156, u"Redirect failed."},
    {12157, u"An error occurred with a secure channel."},
    {12166, u"An error occurred executing the script code in the Proxy Auto-Configuration (PAC) file."},
    {12167, u"The PAC file cannot be downloaded."},
    {12169, u"Invalid certificate."},
    {12170, u"A certificate has been revoked"},
    {12172, u"Not Initialized."},
    {12175, u"One or more errors were found in the Secure Sockets Layer (SSL) certificate sent by the server."},
    {12178, u"A proxy for the specified URL cannot be located."},
    {12179, u"A certificate is not valid for the requested usage"},
    {12180, u"a proxy for the specified URL cannot be located."},
    {12181, u"A larger number of headers were present in a response than WinHTTP could receive."},
    {12182, u"The size of headers received exceeds the limit for the request handle"},
    {12183, u"An overflow condition is encountered in the course of parsing chunked encoding."},
    {12184, u"An incoming response exceeds an internal WinHTTP size limit."},
    {12185, u"The context for the SSL client certificate does not have a private key associated with it. The "
            u"client certificate may have been imported to the computer without the private key."},
    {12186, u"The application does not have the required privileges to access the private key associated with "
            u"the client certificate."},
    {0x8000FFFF, u"Unexpected value"},
};

constexpr TCodeText ReasonPhrases[] = {
    {100, u"Continue"},
    {101, u"Switching Protocols"},
    {200, u"OK"},
    {201, u"Created"},
    {202, u"Accepted"},
    {203, u"Non-Authoritative Information"},
    {204, u"No Content"},
    {205, u"Reset Content"},
    {206, u"Partial Content"},
    {300, u"Multiple Choices"},
    {301, u"Moved Permanently"},
    {302, u"Moved Temporarily"},
    {303, u"See Other"},
    {304, u"Not Modified"},
    {305, u"Use Proxy"},
    {400, u"Bad Request"},
    {401, u"Unauthorized"},
    {402, u"Payment Required"},
    {403, u"Forbidden"},
    {404, u"Not Found"},
    {405, u"Method Not Allowed"},
    {406, u"Not Acceptable"},
    {407, u"Proxy Authentication Required"},
    {408, u"Request Time-out"},
    {409, u"Conflict"},
    {410, u"Gone"},
    {411, u"Length Required"},
    {412, u"Precondition Failed"},
    {413, u"Request Entity Too Large"},
    {414, u"Request-URI Too Large"},
    {415, u"Unsupported Media Type"},
    {416, u"Range Not Satisfiaable"},
    {417, u"Expectation Failed"},
    {418, u"I'm a teapot"},
    {422, u"Unprocessable Entity"},
    {425, u"Too Early"},
    {426, u"Upgrade Required"},
    {429, u"Too Many Requests"},
    {431, u"Request Header Fields Too Large"},
    {451, u"Unavailable for Legal Reasons"},
    {500, u"Internal Server Error"},
    {501, u"Not Implemented"},
    {502, u"Bad Gateway"},
    {503, u"Service Unavailable"},
    {504, u"Gateway Time-out"},
    {505, u"HTTP Version not supported"},
    {506, u"Variant Also Negotiates"},
    {507, u"Insuffcient Storage"},
    {508, u"Loop Detected"},
    {510, u"Not Extended"},
    {511, u"Network Authentication Required"},
};

template <size_t Count>
const TCodeText* FindCode(const TCodeText (&table)[Count], uint32_t code) {
  const auto found = std::ranges::find(table, code, &TCodeText::Code);
  return found == std::end(table) ? nullptr : found;
}

}  // namespace

Text ClientErrorToString(TextView prefix, uint32_t errorCode) {
  const TCodeText* known = FindCode(ErrorTexts, errorCode);
  return Concat({prefix, u": ", known ? known->Meaning : u"Unknown Error 0x" + HexText(errorCode, 8)});
}

Text ReasonPhrase(int statusCode) {
  const TCodeText* known = FindCode(ReasonPhrases, uint32_t(statusCode));
  return known ? known->Meaning : u"Unknown error.";
}

}  // namespace Orvane
