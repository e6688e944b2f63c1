#include "Core/VarLens/ValueTypes.h"

#include "Runtime/Numbers.h"

#include <algorithm>
#include <cmath>

namespace Orvane {
namespace ValueMembers {

using Owner = const TBaseDescriptor&;
using Parameters = const TParameters&;

Text TextOf(Owner owner) { return owner.GetValue().ToText(); }

Variant LengthOf(Owner owner, Parameters) { return int64_t(TextOf(owner).size()); }
Variant ToUpper(Owner owner, Parameters) { return UpperAscii(TextOf(owner)); }
Variant ToLower(Owner owner, Parameters) { return LowerAscii(TextOf(owner)); }
Variant Trimmed(Owner owner, Parameters) { return Trim(TextOf(owner)); }
Variant TrimmedLeft(Owner owner, Parameters) { return TrimLeft(TextOf(owner)); }
Variant TrimmedRight(Owner owner, Parameters) { return TrimRight(TextOf(owner)); }

Variant SubString(Owner owner, Parameters parameters) {
  Text text = TextOf(owner);
  if (parameters.size() < 2) return text;
  int start = std::max(ParameterToInt(parameters[0], 1), 1);
  int count = std::max(ParameterToInt(parameters[1], 0), 0);
  return Copy(text, size_t(start), size_t(count));
}

Variant Contains(Owner owner, Parameters parameters) {
  return parameters.size() == 1 && Pos(parameters[0], TextOf(owner)) > 0;
}

Variant Dummy(Owner owner, Parameters parameters) {
  Text text = TextOf(owner);
  return text.empty() || parameters.empty() ? text : text + parameters[0];
}

// As an integer, where there is one so large.
Variant ToWhole(double value) { return std::fabs(value) < 0x1p63 ? Variant(int64_t(value)) : Variant(value); }
Variant Round(Owner owner, Parameters) { return ToWhole(std::nearbyint(owner.GetValue().ToDouble())); }
Variant Floor(Owner owner, Parameters) { return ToWhole(std::floor(owner.GetValue().ToDouble())); }
Variant Ceil(Owner owner, Parameters) { return ToWhole(std::ceil(owner.GetValue().ToDouble())); }

template <int DateParts::*Part>
Variant PartOfDate(Owner owner, Parameters) {
  return double(DecodeDateTime(owner.GetValue().ToDateTime()).*Part);
}
Variant DateToUtc(Owner owner, Parameters) { return ToUtc(owner.GetValue().ToDateTime()); }
Variant DateToLocal(Owner owner, Parameters) { return ToLocal(owner.GetValue().ToDateTime()); }
Variant FormatDate(Owner owner, Parameters parameters) {
  return FormatDateTime(parameters.empty() ? Text() : parameters[0], owner.GetValue().ToDateTime());
}

constexpr TMember TextMembers[] = {
    {u"Length", IntegerType, LengthOf, TMember::Property},
    {u"ToUpper", TextResultType, ToUpper},
    {u"ToLower", TextResultType, ToLower},
    {u"Trim", TextResultType, Trimmed},
    {u"TrimLeft", TextResultType, TrimmedLeft},
    {u"TrimRight", TextResultType, TrimmedRight},
    {u"SubString", TextResultType, SubString},
    {u"Contains", BooleanType, Contains},
    {u"Dummy", TextResultType, Dummy, TMember::UnlistedFunction},
};

constexpr TMember TextResultMembers[] = {
    {u"Length", NumericType, LengthOf, TMember::Property},
    {u"ToUpper", TextResultType, ToUpper},
    {u"ToLower", TextResultType, ToLower},
    {u"Trim", TextResultType, Trimmed},
    {u"TrimLeft", TextResultType, TrimmedLeft},
    {u"TrimRight", TextResultType, TrimmedRight},
    {u"SubString", TextResultType, SubString},
    {u"Dummy", TextResultType, Dummy, TMember::UnlistedFunction},
};

constexpr TMember NumericMembers[] = {
    {u"Round", IntegerType, Round},
    {u"Floor", IntegerType, Floor},
    {u"Ceil", IntegerType, Ceil},
};

constexpr TMember DateTimeMembers[] = {
    {u"Day", NumericType, PartOfDate<&DateParts::Day>, TMember::Property},
    {u"Month", NumericType, PartOfDate<&DateParts::Month>, TMember::Property},
    {u"Year", NumericType, PartOfDate<&DateParts::Year>, TMember::Property},
    {u"Hour", NumericType, PartOfDate<&DateParts::Hour>, TMember::Property},
    {u"Minute", NumericType, PartOfDate<&DateParts::Minute>, TMember::Property},
    {u"Second", NumericType, PartOfDate<&DateParts::Second>, TMember::Property},
    {u"ToUTC", DateTimeType, DateToUtc, TMember::Property},
    {u"ToLocal", DateTimeType, DateToLocal, TMember::Property},
    {u"Format", TextResultType, FormatDate},
};

}  // namespace ValueMembers

constinit const TReferenceType TextType{u"string", ValueMembers::TextMembers};
constinit const TReferenceType TextResultType{u"string", ValueMembers::TextResultMembers};
constinit const TReferenceType NumericType{u"float", ValueMembers::NumericMembers};
constinit const TReferenceType IntegerType{u"integer"};
constinit const TReferenceType BooleanType{u"boolean"};
constinit const TReferenceType DateTimeType{u"datetime", ValueMembers::DateTimeMembers};

int ParameterToInt(TextView parameter, int fallback) {
  TextView digits = TrimLeft(parameter);
  size_t prefix = StartsText(digits, u"0x") ? 2 : digits.starts_with(u'$') ? 1 : 0;
  auto number = prefix ? std::optional<int64_t>(TryHex(digits.substr(prefix))) : TryInt(digits);
  return number && *number == int(*number) ? int(*number) : fallback;
}

}  // namespace Orvane
