#include "Core/Variables/Expanded.h"

#include "Runtime/ShellPlace.h"

namespace Orvane {

void TExpanded::Append(TextView text) {
  if (FileNames == TFileNames::One && !IsPlainWord(text)) FileNames = TFileNames::Some;
  Value += text;
  if (Masked) *Masked += text;
}

static bool IsPlainBesideNames(const TExpanded& text) {
  return text.FileNames != TFileNames::None || IsPlainWord(text.Value);
}

void TExpanded::Append(const TExpanded& other) {
  const TFileNames names = std::max(FileNames, other.FileNames);
  if (names != TFileNames::None)
    FileNames = IsPlainBesideNames(*this) && IsPlainBesideNames(other) ? names : TFileNames::Some;
  if (other.Masked && !Masked) Masked = Value;
  if (Masked) *Masked += other.Shown();
  Value += other.Value;
  IsLiteral |= other.IsLiteral;
}

}  // namespace Orvane
