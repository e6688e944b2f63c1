#pragma once

#include "Core/VarLens/Members.h"

namespace Orvane {

// The types of values, with the functions that references may apply to them.
extern const TReferenceType TextType;        // of a text that is there
extern const TReferenceType TextResultType;  // of one that a call returns
extern const TReferenceType NumericType;
extern const TReferenceType IntegerType;
extern const TReferenceType BooleanType;
extern const TReferenceType DateTimeType;

// Parameters are texts. This reads one as a whole number, decimal or "0x1F" or "$1F".
int ParameterToInt(TextView parameter, int fallback);

class TValueDescriptor : public TTypedDescriptor<> {
public:
  TValueDescriptor(const TReferenceType& type, Variant value)
      : TTypedDescriptor(type), FValue(std::move(value)) {}
  Variant GetValue() const override { return FValue; }

private:
  const Variant FValue;
};

}  // namespace Orvane
