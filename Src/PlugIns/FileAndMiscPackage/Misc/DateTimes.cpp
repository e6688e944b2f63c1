/*
 * Carries out two actions: one writes a date, moved by a period if wanted, into a variable as a
 * date or a text, the other writes the time between two dates as a text or a whole number. The
 * first checks its output variable and pattern, then gets the date, moves it and stores it in the
 * form that the type of the variable asks for. The second turns both dates into whole
 * milliseconds, subtracts them, and lets TSpan write the result or divides it by a unit. Both read
 * variables through DateIn, which hides secret values in its errors.
 */
#include "PlugIns/FileAndMiscPackage/Misc/DateTimes.h"

#include "Core/Actions/Complaints.h"
#include "Core/Utils/Dates/DateTimeUtils.h"
#include "Runtime/Numbers.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace Orvane::Files {

// What can't be read as a date may be a secret, which the error would quote.
static TDateTime DateIn(const TPMAction& action, const Text& variable) {
  // The second conversion also stands in the try, so its error passes through MessageOf as well.
  // As a count of days, 20240105 would lie some 55,000 years ahead, far above the limit of 9999.
  try {
    const Variant value = action.GetVariableValue(variable);
    const TDateTime date = value.ToDateTime();
    // Nobody means a number such as 20240105 as so many days. As a text, it is told to be no date.
    return DecodeDateTime(date).Year > 9999 ? TextToDateTime(value.ToText()) : date;
  } catch (const Exception& error) {
    throw EConvertError(MessageOf(error, action.IsVariableSecret(variable)));
  }
}

// ---- A date ----

void TDateTimeAction::Describe(ClassBuilder<TDateTimeAction>& c) {
  using T = TDateTimeAction;
  c.Base<TPMAction>().Title(u"Get DateTime").HelpPage(1560, u"Plugins\\GetDateTime.html");
  c.Published(u"PMVariable", &T::FPMVariable);
  c.Published(u"DateFormat", &T::FDateFormat);
  c.Published(u"DateSource", &T::FDateSource).Default();
  c.Published(u"TheDate", &T::FTheDate);
  c.Published(u"InputVariable", &T::FInputVariable);
  c.Published(u"ForceSeparators", &T::FForceSeparators).Default();
  c.Published(u"ManipulationType", &T::FManipulationType).Default();
  c.Published(u"ManipulationUnit", &T::FManipulationUnit).Default();
  c.Published(u"ManipulationValue", &T::FManipulationValue);
  // Older projects store the source of the date so.
  c.Computed<bool>(
       u"UseNow", [](const T& action) { return action.FDateSource == TDateSource::UseCurrent; },
       [](T& action, bool value) {
         // The old flag knew only two sources, so false means the specified date.
         action.FDateSource = value ? TDateSource::UseCurrent : TDateSource::UseSpecified;
       })
      .NotStored();
  c.Hide({u"UseNow"});
  c.Captions({u"[DateTime]", u"PMVariable=Output Variable", u"DateFormat=Date Format", u"UseNow=Use Now",
              u"TheDate=The Date", u"InputVariable=Input Variable", u"ForceSeparators=ForceSeparators",
              u"ManipulationType=Manipulation Type", u"ManipulationUnit=Manipulation Unit",
              u"ManipulationValue=Manipulation Value"});
  c.Help(
      {u"PMVariable=Variable to set",
       u"DateFormat=Date Format - eg. dd/mm/yyyy, d mmm yy, etc. Words stand in quotes: yyyy-mm-dd\"T\"hh:nn. "
       u"o is ISO 8601: 2024-03-05T16:07:09.000Z",
       u"ForceSeparators=Ignore regional settings for the separators and literally use the separators specified "
       u"in Date Format"});
  c.Needs({u"InputVariable=DateSource"});
}

Text TDateTimeAction::GetFormattedDescription() const {
  // Indexed by TManipulationUnit, so the order must be that of the enum.
  static constexpr TextView units[] = {u" sec", u" min", u" hrs", u" days", u" weeks", u" months", u" years"};
  Text source;
  switch (FDateSource) {
    case TDateSource::UseCurrent: source = u"current"; break;
    case TDateSource::UseSpecified: source = u"specified"; break;
    case TDateSource::UseInputVariable: source = u"input variable " + FInputVariable; break;
    case TDateSource::UseUTC: source = u"utc"; break;
  }
  const TextView sign = FManipulationType == TManipulationType::Add ? u"(+ " : u"(- ";
  // Brings its own space at the end, so the sentence has no gap without it. Adding 3 days reads:
  // Put current date/time (+ 3 days) into variable X.
  const Text moved = FManipulationValue.empty()
                         ? Text()
                         : Concat({sign, FManipulationValue, units[int(FManipulationUnit)], u") "});
  return Concat({u"Put ", source, u" date/time ", moved, u"into variable ", FPMVariable});
}

bool TDateTimeAction::Execute() {
  // The name and the pattern are checked first, so a wrong setting fails before the date is
  // fetched or moved.
  const Text variable = GetOutputVariable(), pattern = GetPattern();
  const TDateTime date = Move(GetDate());
  // A DateTime variable gets the date itself; others get it as text, formatted by the pattern.
  if (GetVariableType(variable) == TVariableType::btDateTime) {
    Store(variable, date, u"Error setting date time");
  } else {
    const Text text = TryOrFail(u"Error formating datetime : ", [&] { return ToText(date, pattern); });
    // The complaint quotes the text, so it is hidden here if the action is secret.
    const Text shown = IsSecret() ? Text(cHiddenSecret) : text;
    Store(variable, text, Concat({u"Error converting date time formatted string [", shown, u"]"}));
  }
  // Read back from the variable, so the log shows what it holds after any conversion. The variable
  // itself decides whether that is secret.
  const Text shown = IsVariableSecret(variable) ? Text(cHiddenSecret) : GetVariableAsString(variable);
  LogSuccess(u"Set Variable \"", FPMVariable, u"\" to \"", shown, u"\"");
  return true;
}

// Marks the variable as secret if the action is, and leaves the value out of the reported error
// then.
void TDateTimeAction::Store(const Text& variable, const Variant& value, TextView complaint) {
  try {
    SetVariable(variable, value, {.IsSecret = IsSecret()});
  } catch (const Exception& error) {
    Fail(complaint, u" to variable [", variable, u"]. Reported error [", MessageOf(error, IsSecret()), u"].");
  }
}

Text TDateTimeAction::GetOutputVariable() const {
  // The setting can hold an expression, so the checks look at what it expands to, without spaces
  // around it.
  const Text name(Trim(TryOrFail(u"Error Expanding String property (Variable) : ",
                                 [&] { return ExpandExpression(FPMVariable); })));
  if (name.empty()) Fail(u"Variable name must be specified!");
  if (!IsVariableDefined(name)) Fail(u"Variable : ", name, u" - does not exist!");
  return name;
}

// The pattern with its separators in quotes: what is quoted is written as it stands, whatever the region.
static Text WithForcedSeparators(TextView pattern) {
  Text forced;
  // Cuts off one piece in each turn: a quoted text, a marker for the halves of the day, or a
  // single character. A piece is at least one character long, so the loop ends.
  while (!pattern.empty()) {
    size_t length = 1;
    // A quoted text is copied whole, since quotes within it would break it. If the closing quote
    // is absent, find returns the greatest number, and the minimum takes the rest of the pattern.
    // The markers am/pm and a/p go whole as well, because their slash is no separator.
    if (pattern[0] == u'"' || pattern[0] == u'\'')
      length = std::min(pattern.find(pattern[0], 1), pattern.size() - 1) + 1;
    else if (StartsText(pattern, u"am/pm")) length = 5;
    else if (StartsText(pattern, u"a/p")) length = 3;
    const TextView piece = pattern.substr(0, length);
    // So dd/mm/yyyy hh:nn becomes dd"/"mm"/"yyyy hh":"nn.
    const TextView quote = piece == u":" || piece == u"/" ? u"\"" : u"";
    forced.append(quote).append(piece).append(quote);
    pattern.remove_prefix(length);
  }
  return forced;
}

Text TDateTimeAction::GetPattern() const {
  Text pattern = TryOrFail(u"Error Expanding String property (DateFormat) : ",
                           [&] { return ExpandExpression(FDateFormat); });
  // Spaces alone count as empty too, but other patterns keep the spaces around them.
  if (Trim(pattern).empty()) Fail(u"A Date Format must be specified!");
  return FForceSeparators ? WithForcedSeparators(pattern) : pattern;
}

TDateTime TDateTimeAction::GetDate() const {
  switch (FDateSource) {
    case TDateSource::UseCurrent: return Now();
    case TDateSource::UseSpecified: return FTheDate;
    case TDateSource::UseUTC: return UtcNow();
    // Leaves the switch for the return below, which can fail and so has its own complaint.
    case TDateSource::UseInputVariable: break;
  }
  return TryOrFail(u"Error getting datetime from input variable : ",
                   [&] { return DateIn(*this, FInputVariable); });
}

namespace {

// The day stays, unless the month is too short for it.
TDateTime AddMonths(TDateTime date, int64_t count) {
  DateParts parts = DecodeDateTime(date);
  // Counts months from the year 0, with January as 0 within each year, so that a division and a
  // remainder give year and month back.
  const int64_t months = parts.Year * int64_t(12) + parts.Month - 1 + count;
  constexpr int64_t firstMonth = 12, lastMonth = 9999 * 12 + 11;
  // The limits are January of the year 1 and December 9999. Checked before the numbers are
  // narrowed to int.
  if (months < firstMonth || months > lastMonth) throw EConvertError(u"There is no such year");
  parts.Year = int(months / 12);
  parts.Month = int(months % 12) + 1;
  // January 31, 2024 plus one month is month 24289, which is February 2024; the day becomes 29.
  parts.Day = std::min(parts.Day, DaysInMonth(parts.Year, parts.Month));
  return EncodeDateTime(parts);
}

TDateTime AddUnits(TDateTime date, int64_t count, TManipulationUnit unit) {
  // Only seconds to weeks have a fixed length. Months and years would index past the end of the
  // table, so they must be handled before it is used.
  static constexpr int64_t seconds[] = {1, 60, 3600, 86'400, 7 * 86'400};
  if (unit == TManipulationUnit::Months) return AddMonths(date, count);
  if (unit == TManipulationUnit::Years) return AddMonths(date, count * 12);
  // The date counts days, so 36 hours become 129600 / 86400 = 1.5. The product is formed in 64
  // bits, where even the largest 32-bit count of weeks fits.
  const double days = double(count * seconds[int(unit)]) / 86'400;
  return EncodeDateTime(DecodeDateTime(date + days));  // raises where no calendar reaches
}

}  // namespace

TDateTime TDateTimeAction::Move(TDateTime date) {
  const TExpanded value = Expand(u"Manipulation Value", FManipulationValue);
  if (value.empty()) {
    // An untouched setting is the normal case and needs no word; one that expands to nothing may
    // be a surprise.
    if (!FManipulationValue.empty()) LogWarning(u"Manipulation Value is empty, so the date stays");
    return date;
  }
  const bool adds = FManipulationType == TManipulationType::Add;
  try {
    // Kept in 64 bits although a 32-bit number is read, so that changing the sign can't overflow,
    // even for the lowest value.
    const int64_t count = TextToInt32(Trim(value.Value));
    const TDateTime moved = AddUnits(date, adds ? count : -count, FManipulationUnit);
    const Text shown = value.IsSecret() ? value.Shown() : IntToText(adds ? count : std::abs(count));
    LogInfo(adds ? u"Added " : u"Subtracted ", shown, u" ",
            LowerAscii(EnumInfo::Of<TManipulationUnit>().NameOf(int64_t(FManipulationUnit))));
    return moved;
  } catch (const EConvertError&) {
    // A year out of range from AddMonths ends here too. Fail doesn't return, so there is no result
    // to give.
    Fail(u"Error converting manipulation value to integer: ", value);
  }
}

Text TDateTimeAction::ToText(TDateTime date, const Text& pattern) const {
  // The letter o alone, in either case, is a format of its own and not a pattern. The flag tells
  // whether the date is already in UTC.
  if (LowerAscii(pattern) == u"o") return TDateTimeUtils::DateToISO8601(date, FDateSource == TDateSource::UseUTC);
  return FormatDateTime(pattern, date);
}

// ---- The time between two ----

void TDateDiffAction::Describe(ClassBuilder<TDateDiffAction>& c) {
  using T = TDateDiffAction;
  c.Base<TPMAction>().Title(u"Get DateTime Difference");
  c.Published(u"StartDateVariableName", &T::FStartDateVariableName);
  c.Published(u"EndDateSource", &T::FEndDateSource).Default();
  c.Published(u"EndDateVariableName", &T::FEndDateVariableName);
  c.Published(u"ResultVariableName", &T::FResultVariableName);
  c.Published(u"ResultType", &T::FResultType).Default();
  c.Published(u"TimeFormat", &T::FTimeFormat).Default();
  c.Needs({u"EndDateVariableName=EndDateSource"});
}

namespace {

// A date is a floating-point count of days. Rounding to whole milliseconds makes the difference of
// two dates exact.
int64_t ToMilliseconds(TDateTime date) { return std::llround(date * MillisecondsPerDay); }

// A span of time in the ways that people write it.
class TSpan {
public:
  // Splits a span that must not be negative, as the signs would spread over the parts. 93'784'005
  // gives 1 day, 2 hours, 3 minutes, 4 seconds and 5 milliseconds.
  explicit TSpan(int64_t milliseconds)
      : FTotal(milliseconds), FParts{milliseconds / MillisecondsPerDay, milliseconds / 3'600'000 % 24,
                                     milliseconds / 60'000 % 60, milliseconds / 1000 % 60, milliseconds % 1000} {}

  Text Format(TTimeFormat format) const {
    const auto [days, hours, minutes, seconds, rest] = FParts;
    // The short formats have no days, so these are counted as hours: 1 day and 2 hours are 26.
    const int64_t allHours = days * 24 + hours;
    const Text h = IntToText(allHours), m = IntToText(minutes), s = IntToText(seconds), ms = IntToText(rest);
    const Text threeDigits = IntToText(rest, 3);
    const bool hasMinutes = FTotal > 0 && minutes > 0;
    switch (format) {
      case TTimeFormat::Default: return InWords(2);
      case TTimeFormat::Full: return InWords(std::size(FParts));
      // Shows the two greatest units only: the span of 93'784'005 is 26h 3m, and 65'000 is 1m 5s.
      case TTimeFormat::ShortAbbreviated:
        if (allHours > 0) return Concat({h, u"h ", m, u"m"});
        if (hasMinutes) return Concat({m, u"m ", s, u"s"});
        return FTotal > 0 ? Concat({s, u"s ", ms, u"ms"}) : Text(u"0 ms");
      // Leaves out leading units that are zero: 93'784'005 gives 26:3:4.005, and 65'000 gives
      // 1:5.000. An empty span gives an empty text here and in the padded form.
      case TTimeFormat::ShortColon:
        if (allHours > 0) return Concat({h, u":", m, u":", s, u".", threeDigits});
        if (hasMinutes) return Concat({m, u":", s, u".", threeDigits});
        return FTotal > 0 ? Concat({s, u".", threeDigits}) : Text();
      case TTimeFormat::ShortColonPadded: {
        const Text clock = Concat({IntToText(seconds, 2), u".", threeDigits});
        // Hours get three digits, the other units two: 93'784'005 gives 026:03:04.005.
        if (allHours > 0) return Concat({IntToText(allHours, 3), u":", IntToText(minutes, 2), u":", clock});
        if (hasMinutes) return Concat({IntToText(minutes, 2), u":", clock});
        return FTotal > 0 ? clock : Text();
      }
      case TTimeFormat::FullTimeAbbreviated: break;
    }
    // Once a unit is shown, the smaller ones follow even if they are zero: one hour is 1h 0m 0s
    // 0ms, and an empty span is 0ms.
    return Concat({allHours > 0 ? h + u"h " : u"", allHours > 0 || minutes > 0 ? m + u"m " : u"",
                   allHours > 0 || minutes > 0 || seconds > 0 ? s + u"s " : u"", ms, u"ms"});
  }

private:
  // From the greatest unit that there is: "1 day, 2 hours".
  Text InWords(size_t count) const {
    static constexpr TextView units[] = {u" day", u" hour", u" minute", u" second", u" millisecond"};
    constexpr size_t last = std::size(units) - 1;
    // Skips leading zeros but stops at the milliseconds, so an empty span still has a unit to
    // show.
    size_t first = 0;
    while (first < last && FParts[first] <= 0) first++;
    Text words;
    // Takes up to count units from the first one on, zeros included: with two, exactly one day is
    // "1 day, 0 hours", and 65'000 is "1 minute, 5 seconds".
    for (size_t i = first; i < std::min(first + count, std::size(units)); i++)
      words += Concat({i > first ? u", " : u"", IntToText(FParts[i]), units[i], FParts[i] == 1 ? u"" : u"s"});
    return first == last ? words + u" " : words;  // so projects know it
  }

  const int64_t FTotal;
  const std::array<int64_t, 5> FParts;
};

}  // namespace

// Returns the end minus the start in milliseconds, negative if the end comes first.
int64_t TDateDiffAction::GetSpan() const {
  const Text start = ExpandRequired(u"StartDateVariableName", FStartDateVariableName).Value;
  const TDateTime begin = DateIn(*this, start);
  if (FEndDateSource == TEndDateSource::dsNow) return ToMilliseconds(Now()) - ToMilliseconds(begin);
  const Text end = Expand(u"EndDateVariableName", FEndDateVariableName).Value;
  if (GetVariableType(end) != TVariableType::btDateTime) Fail(u"Variable [", end, u"] type is not DateTime");
  return ToMilliseconds(DateIn(*this, end)) - ToMilliseconds(begin);
}

bool TDateDiffAction::Execute() {
  const int64_t span = GetSpan();
  if (FResultType == TResultType::Formatted) {
    // TSpan takes no negative numbers, so the sign is put before its text.
    const Text sign = span < 0 ? u"-" : u"";  // the dates may stand in the other order
    Store(sign + TSpan(std::abs(span)).Format(FTimeFormat), TVariableType::btString, u"String");
    return true;
  }
  // Years and months are those of the calendar on average.
  static constexpr int64_t units[] = {1,         31'557'600'000, 2'629'800'000, MillisecondsPerDay,
                                      3'600'000, 60'000,         1000,          1};
  // Indexed by TResultType; the first entry belongs to Formatted, which has returned above. The
  // division drops the rest, and the sign is dropped too: 400 days are 1 year or 13 months.
  Store(std::abs(span) / units[int(FResultType)], TVariableType::btInteger, u"Integer");
  return true;
}

void TDateDiffAction::Store(const Variant& value, TVariableType type, TextView typeName) {
  const Text name = ExpandRequired(u"ResultVariableName", FResultVariableName).Value;
  const TVariableType actual = GetVariableType(name);
  // A variant takes either result; any other variable must have exactly the type of the result, or
  // the action fails before it is changed.
  if (actual != type && actual != TVariableType::btVariant)
    Fail(u"Variable [", name, u"] type is not ", typeName, u" or Variant");
  SetVariable(name, value);
  LogSuccess(u"Variable [", name, u"] set to [", value.ToText(), u"].");
}

}  // namespace Orvane::Files
