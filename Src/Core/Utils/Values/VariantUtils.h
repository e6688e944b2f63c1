#pragma once

#include "Runtime/Variant.h"

namespace Orvane {

struct TVariantUtils {
  static int64_t VarToInt(const Variant& value) { return value.ToInt(); }  // 0 for null
  static bool VarIsEmptyOrNull(const Variant& value) { return value.IsEmptyOrNull(); }
  static bool VarCanConvertToString(const Variant& value) { return value.CanConvertToText(); }
  static Text VarTypeName(VariantType type);  // as users know it
};

}  // namespace Orvane
