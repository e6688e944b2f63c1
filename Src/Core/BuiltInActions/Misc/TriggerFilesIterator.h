#pragma once

#include "Core/Actions/BaseIterator.h"

namespace Orvane {

// Runs its children for each file whose change has started the build.
class TTrigerFilesIteratorAction : public TPMBaseIterator {
public:
  static void Describe(ClassBuilder<TTrigerFilesIteratorAction>& c);

protected:
  bool BeforeFirstIteration() override;
  Variant GetCurrentValue() override;
  TValueTraits GetValueTraits() const override { return {.IsLiteral = true, .FileNames = TFileNames::One}; }

private:
  const TVariableName& GetFileNameVariable() const { return FFileNameVariable; }
  void SetFileNameVariable(const TVariableName& value);

  TVariableName FFileNameVariable, FVersionVariable, FUserNameVariable, FCommentVariable, FActionVariable;
};

}  // namespace Orvane
