#include "Runtime/Exceptions.h"

#include "Runtime/TypeName.h"

#include <cerrno>
#include <cstdlib>
#include <cstring>
#include <cxxabi.h>

namespace Orvane {

Text TypeName(const std::type_info& type) {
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

EOSError::EOSError(int code, TextView attempt)
    : Exception(attempt.empty() ? SystemMessage(code) : Concat({attempt, u": ", SystemMessage(code)})), FCode(code) {}

Text SystemMessage(int code) {
  char buffer[256];
  return FromUtf8(strerror_r(code, buffer, sizeof buffer));
}

void RaiseLastOSError(TextView attempt) { throw EOSError(errno, attempt); }

}  // namespace Orvane
