#pragma once

#include "Core/Actions/Action.h"
#include "Forms/PropertyPage.h"

namespace Orvane::Files {

enum class TDateSource { UseCurrent, UseSpecified, UseInputVariable, UseUTC };
inline void Describe(EnumBuilder<TDateSource>& e) {
  e.Members(u"UseCurrent UseSpecified UseInputVariable UseUTC");
}
enum class TManipulationType { Add, Subtract };
inline void Describe(EnumBuilder<TManipulationType>& e) { e.Members(u"Add Subtract"); }
enum class TManipulationUnit { Seconds, Minutes, Hours, Days, Weeks, Months, Years };
inline void Describe(EnumBuilder<TManipulationUnit>& e) {
  e.Members(u"Seconds Minutes Hours Days Weeks Months Years");
}

// Puts a date into a variable, as itself or as a text, and may move it before.
class TDateTimeAction : public TPMAction {
public:
  static void Describe(ClassBuilder<TDateTimeAction>& c);
  Text GetFormattedDescription() const override;
  bool Execute() override;

private:
  Text GetOutputVariable() const;
  Text GetPattern() const;
  TDateTime GetDate() const;
  TDateTime Move(TDateTime date);
  Text ToText(TDateTime date, const Text& pattern) const;
  void Store(const Text& variable, const Variant& value, TextView complaint);
  bool IsSecret() const {  // as what it is made of
    return FDateSource == TDateSource::UseInputVariable && IsVariableSecret(FInputVariable);
  }

  TVariableName FPMVariable, FInputVariable;
  Text FDateFormat = u"ddMMyyyy", FManipulationValue;
  TDateSource FDateSource = TDateSource::UseCurrent;
  TDateTime FTheDate = Now();
  bool FForceSeparators = false;
  TManipulationType FManipulationType = TManipulationType::Add;
  TManipulationUnit FManipulationUnit = TManipulationUnit::Seconds;
};
void DateTimePage(PageBuilder& p);

enum class TEndDateSource { dsNow, dsVariable };
inline void Describe(EnumBuilder<TEndDateSource>& e) { e.Members(u"dsNow dsVariable"); }
enum class TResultType { Formatted, Years, Months, Days, Hours, Minutes, Seconds, MilliSeconds };
inline void Describe(EnumBuilder<TResultType>& e) {
  e.Members(u"Formatted Years Months Days Hours Minutes Seconds MilliSeconds");
}
enum class TTimeFormat { Default, Full, ShortAbbreviated, ShortColon, ShortColonPadded, FullTimeAbbreviated };
inline void Describe(EnumBuilder<TTimeFormat>& e) {
  e.Members(u"Default Full ShortAbbreviated ShortColon ShortColonPadded FullTimeAbbreviated");
}

// Puts the time between two dates into a variable, as a number or as a text.
class TDateDiffAction : public TPMAction {
public:
  static void Describe(ClassBuilder<TDateDiffAction>& c);
  bool Execute() override;

private:
  int64_t GetSpan() const;  // in milliseconds
  void Store(const Variant& value, TVariableType type, TextView typeName);

  TVariableName FStartDateVariableName, FEndDateVariableName, FResultVariableName;
  TEndDateSource FEndDateSource = TEndDateSource::dsNow;
  TResultType FResultType = TResultType::Formatted;
  TTimeFormat FTimeFormat = TTimeFormat::Default;
};
void DateDifferencePage(PageBuilder& p);

}  // namespace Orvane::Files
