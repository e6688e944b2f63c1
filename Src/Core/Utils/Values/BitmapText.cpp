#include "Core/Utils/Values/BitmapText.h"

#include "Runtime/Exceptions.h"
#include "Runtime/Numbers.h"

namespace Orvane {

Text TBitmapUtils::GetBitmapAsString(BytesView bitmap) { return BytesToHex(bitmap); }

void TBitmapUtils::SetBitmapFromString(TextView text, Bytes& bitmap) {
  auto bytes = TryHexBytes(text);
  if (!bytes) throw EConvertError(u"The text of a bitmap is not hexadecimal");
  bitmap = std::move(*bytes);
}

}  // namespace Orvane
