#pragma once

#include "Runtime/Text.h"

#include <concepts>

namespace Orvane {

enum class TYAMLValueType {
  vtNull, vtBoolean, vtInteger, vtFloat, vtString, vtSequence, vtMapping, vtSet, vtTimestamp, vtAlias
};

// Scalars are kept as texts. This is what the texts mean.
struct TYAMLScalars {
  // What a text is when it stands without quotes, and without blanks around it.
  static TYAMLValueType KindOf(TextView text);
  // Whether a text may stand without quotes: it has few special characters, and no reserved one at its start.
  static bool IsPlainText(TextView text);
  static bool IsJSONNumber(TextView text);

  // These read the text of a value, with or without blanks around it, and raise when it is of another kind.
  static bool ToBoolean(TextView text);
  static int64_t ToInteger(TextView text);  // one above the greatest keeps its bits, as if it were unsigned
  static double ToFloat(TextView text);
  static int64_t ToCurrency(TextView text);  // in ten-thousandths

  static Text FromFloat(double value);
  static Text FromCurrency(int64_t amount);
};

// What a caller can put into a collection: the kind and the text of a truth value, a number or a text.
struct TYAMLScalar {
  TYAMLValueType Type;
  Text Value;

  template <std::same_as<bool> T>
  TYAMLScalar(T value) : Type(TYAMLValueType::vtBoolean), Value(value ? u"true" : u"false") {}
  template <std::signed_integral T>
  TYAMLScalar(T value) : TYAMLScalar(int64_t(value), nullptr) {}
  template <std::unsigned_integral T> requires(!std::same_as<T, bool>)
  TYAMLScalar(T value) : TYAMLScalar(uint64_t(value), nullptr) {}
  template <std::floating_point T>
  TYAMLScalar(T value) : Type(TYAMLValueType::vtFloat), Value(TYAMLScalars::FromFloat(double(value))) {}
  TYAMLScalar(Text value) : Type(TYAMLValueType::vtString), Value(std::move(value)) {}
  TYAMLScalar(TextView value) : TYAMLScalar(Text(value)) {}
  TYAMLScalar(const char16_t* value) : TYAMLScalar(Text(value)) {}

private:
  TYAMLScalar(int64_t value, std::nullptr_t);
  TYAMLScalar(uint64_t value, std::nullptr_t);
};

}  // namespace Orvane
