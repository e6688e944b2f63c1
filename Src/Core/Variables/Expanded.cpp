#include "Core/Variables/Expanded.h"

#include "Runtime/ShellPlace.h"

namespace Orvane {

void TExpanded::Append(TextView text) {
  if (FileNames == TFileNames::One && !IsPlainWord(text)) FileNames = TFileNames::Some;
  Value += text;
  if (Masked) *Masked += text;
}

void TExpanded::Append(const TExpanded& other) {
  const bool isBesideNames = FileNames == TFileNames::None && other.FileNames != TFileNames::None;
  if (isBesideNames) FileNames = IsPlainWord(Value) ? other.FileNames : TFileNames::Some;
  else if (other.FileNames != TFileNames::None) FileNames = std::max(FileNames, other.FileNames);
  else if (FileNames == TFileNames::One && !IsPlainWord(other.Value)) FileNames = TFileNames::Some;
  if (other.Masked && !Masked) Masked = Value;
  if (Masked) *Masked += other.Shown();
  Value += other.Value;
  IsLiteral |= other.IsLiteral;
}

}  // namespace Orvane
