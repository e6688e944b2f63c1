#include "Runtime/Exceptions.h"

#include "Runtime/TypeName.h"

#include <cctype>
#include <cerrno>
#include <cstdlib>
#include <cstring>
#include <cxxabi.h>

namespace Orvane {
namespace {

// The last name of a class that is no template: "N6Orvane12TDelayActionE" has "TDelayAction". Nothing for others.
BytesView PlainTypeName(const char* mangled) {
  if (*mangled++ != 'N') return {};
  BytesView name;
  while (std::isdigit((unsigned char)*mangled)) {
    const size_t length = std::strtoul(mangled, const_cast<char**>(&mangled), 10);
    name = {mangled, length};
    mangled += length;
  }
  return *mangled == 'E' ? name : BytesView();
}

}  // namespace

Text TypeName(const std::type_info& type) {
  // The engine asks for hundreds of class names while it starts, and the library's full decoding of a name is
  // slow.
  if (BytesView name = PlainTypeName(type.name()); !name.empty()) return FromUtf8(name);
  char* readable = abi::__cxa_demangle(type.name(), nullptr, nullptr, nullptr);
  BytesView name = readable ? readable : type.name();
  size_t arguments = name.find('<');
  size_t space = name.rfind("::", arguments);
  if (space != BytesView::npos) name.remove_prefix(space + 2);
  Text result = FromUtf8(name);
  std::free(readable);
  return result;
}

Text Exception::ClassName() const { return TypeName(typeid(*this)); }

EOSError::EOSError(int code, TextView attempt) : EOSError(code, attempt, SystemMessage(code)) {}

EOSError::EOSError(int code, TextView attempt, const Text& reason)
    : Exception(attempt.empty() ? reason : Concat({attempt, u": ", reason})), FCode(code), FReason(reason) {}

Text SystemMessage(int code) {
  char buffer[256];
  return FromUtf8(strerror_r(code, buffer, sizeof buffer));
}

Text MessageOf(const std::exception& error) { return FromUtf8(error.what()); }

Text ReasonOf(const std::exception& error) {
  const auto* system = dynamic_cast<const EOSError*>(&error);
  return system ? system->Reason() : MessageOf(error);
}

void RaiseLastOSError(TextView attempt) { throw EOSError(errno, attempt); }

}  // namespace Orvane
