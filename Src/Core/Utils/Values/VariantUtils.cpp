#include "Core/Utils/Values/VariantUtils.h"

namespace Orvane {

Text TVariantUtils::VarTypeName(VariantType type) {
  static constexpr TextView names[] = {
      u"Integer", u"Integer", u"Integer", u"Integer", u"Single",  u"Double",   u"Currency",
      u"Date",    u"String",  u"Object",  u"Error",   u"Boolean", u"Variant",  u"Variant",
      u"Double",  u"Integer", u"Integer", u"Byte",    u"Word",    u"Cardinal", u"Int64"};
  if (type == VariantType::NarrowText || type == VariantType::Text) return u"String";
  size_t code = size_t(type) & 0xFFF;  // without the flag of arrays
  return Text(code < std::size(names) ? names[code] : u"OleVariant");
}

}  // namespace Orvane
