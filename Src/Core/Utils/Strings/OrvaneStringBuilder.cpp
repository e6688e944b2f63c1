#include "Core/Utils/Strings/OrvaneStringBuilder.h"

#include "Core/Utils/Strings/StringReplace.h"
#include "Runtime/Exceptions.h"

namespace Orvane {

TOrvaneStringBuilder& TOrvaneStringBuilder::ReplaceNoCase(TextView oldValue, TextView newValue) {
  FText = FastReplace(FText, oldValue, newValue);
  return *this;
}

TOrvaneStringBuilder& TOrvaneStringBuilder::ReplaceNoCase(TextView oldValue, TextView newValue,
                                                          int startIndex, int count) {
  if (count == 0) return *this;
  if (startIndex < 0) throw EArgumentOutOfRangeException(u"StartIndex can not be negative");
  if (count < 0) throw EArgumentOutOfRangeException(u"Count can not be negative");
  size_t start = size_t(startIndex), length = size_t(count);
  if (start + length > FText.size())
    throw EArgumentOutOfRangeException(u"StartIndex and Count go beyond the text");
  FText.replace(start, length, FastReplace(TextView(FText).substr(start, length), oldValue, newValue));
  return *this;
}

}  // namespace Orvane
