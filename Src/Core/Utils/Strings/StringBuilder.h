#pragma once

#include "Runtime/Encoding.h"
#include "Runtime/Object.h"

namespace Orvane {

// A text in the making, which several may add to, and which can save itself.
class TPMStringBuilder : public TObject {
public:
  TPMStringBuilder() { Reset(); }

  void AddString(TextView value) { FText += value; }
  void AddLine(TextView value) { FText.append(value).append(CrLf); }
  void AddChar(char16_t value) { FText += value; }
  void Reset() { SetBufferLength(0), SetBufferLength(1024); }

  bool IsEmptyString() const { return FText.empty(); }
  const Text& AsString();  // gives back the memory that isn't needed

  // How much there is room for; set to what will be needed, it saves moving the text while it grows.
  size_t GetBufferLength() const { return FText.capacity(); }
  void SetBufferLength(size_t length);
  size_t GetActualLength() const { return FText.size(); }
  void SetActualLength(size_t length) { FText.resize(std::min(length, GetBufferLength())); }
  int32_t GetMyRefCount() const { return GetRefCount(); }

  // Without an encoding it is UTF-16, little-endian.
  void SaveToFile(TextView fileName, const TEncoding* encoding = nullptr) const {
    SaveToFile(fileName, true, encoding);
  }
  void SaveToFile(TextView fileName, bool writeBOM, const TEncoding* encoding) const;

private:
  Text FText;
};

inline Ref<TPMStringBuilder> CreateStringBuilder() { return Make<TPMStringBuilder>(); }

}  // namespace Orvane
