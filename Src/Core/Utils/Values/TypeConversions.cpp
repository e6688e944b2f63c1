#include "Core/Utils/Values/TypeConversions.h"

#include "Runtime/Exceptions.h"

namespace Orvane {

char16_t HexToChar(TextView text) {
  if (text.size() != 2) throw Exception(Concat({u"Bad format of HexStr : ", text}));
  if (auto code = TryHex(text)) return char16_t(*code);
  throw EConvertError(Concat({u"'", text, u"' is not a valid integer value"}));
}

}  // namespace Orvane
