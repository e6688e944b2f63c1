/*
 * Implements the filters by text, path, attributes, date and size. Prepare comes before the tests
 * of a refresh: the text and date filters expand their references there and keep the result for
 * TestMatch, which then only reads it. The attribute and size filters have nothing to prepare and
 * compare the file's entry with their settings directly. Where a setting is left empty, the text,
 * path and attribute filters let files pass.
 */
#include "Core/ProjectObjects/FileSets/Filters.h"

#include "Core/ProjectObjects/ActionInternal.h"
#include "Core/Utils/Dates/FileDate.h"
#include "Core/Utils/Files/FileReader.h"

#include <cmath>

namespace Orvane {

// ---- Text ----

void TPMFileSetTextFilter::Describe(ClassBuilder<TPMFileSetTextFilter>& c) {
  c.Base<TPMFileSetFilter>();
  c.Published(u"CompareText", &TPMFileSetTextFilter::FCompareText);
  c.Published(u"CaseSensitive", &TPMFileSetTextFilter::FCaseSensitive);
}

// Fills FExpandedText, which the tests use in place of FCompareText. False means that the
// expansion failed.
bool TPMFileSetTextFilter::Prepare(IPMActionInternal* action) {
  return TryExpandFor(action, u"FilterContains, Search Text", FCompareText, FExpandedText, false);
}

bool TPMFileSetTextFilter::IsIn(TextView text, TextView part) const {
  // Positions count from 1, so 0 means that the part doesn't occur.
  return (FCaseSensitive ? Pos(part, text) : PosText(part, text)) > 0;
}

void TPMFileSetFilterContains::Describe(ClassBuilder<TPMFileSetFilterContains>& c) {
  c.Base<TPMFileSetTextFilter>().StoredAs(u"tpmfilesetfiltercontains").Title(u"Contains");
}

bool TPMFileSetFilterContains::TestMatch(const TFileEntry& file, const Text& folder) const {
  // The test for an empty text comes first and spares reading the file, which is otherwise loaded
  // as a whole.
  return GetExpandedText().empty() || IsIn(TFileReader::LoadFromFile(folder + file.Name), GetExpandedText());
}

void TPMFileSetFilterPathContains::Describe(ClassBuilder<TPMFileSetFilterPathContains>& c) {
  c.Base<TPMFileSetTextFilter>().StoredAs(u"tpmfilesetfilterpathcontains").Title(u"Path Contains");
  c.Published(u"IsRegExp", &TPMFileSetFilterPathContains::FIsRegExp);
}

bool TPMFileSetFilterPathContains::Prepare(IPMActionInternal* action) {
  // Has to run first, since the expression is built from the text that it expands.
  if (!TPMFileSetTextFilter::Prepare(action)) return false;
  RegExOptions options;
  if (!GetCaseSensitive()) options.Include(RegExOption::IgnoreCase);
  // Built here so that the tests of a refresh share one expression instead of making one per file.
  FExpression = TRegularExpression(GetExpandedText(), options);
  return true;
}

bool TPMFileSetFilterPathContains::TestMatch(const TFileEntry& file, const Text& folder) const {
  if (GetExpandedText().empty()) return true;
  const Text path = folder + file.Name;
  // The expression sees the path with its own separators. Only the plain search below treats both
  // as equal, since a "\" in an expression is an escape and can't be replaced: the plain text
  // "src\obj" finds "/p/src/obj/a.o".
  if (FIsRegExp) return FExpression.IsMatch(path);
  return IsIn(ReplaceAll(path, u"\\", u"/"), ReplaceAll(GetExpandedText(), u"\\", u"/"));  // both separate
}

// ---- Attributes ----

namespace {

constexpr TextView AttributeLetters = u"RSHA";
// Runs parallel to AttributeLetters: the place of a letter there is the place of its attribute
// here, so change both together.
constexpr TFileAttribute LetteredAttributes[] = {TFileAttribute::faReadOnly, TFileAttribute::faSystem,
                                                 TFileAttribute::faHidden, TFileAttribute::faArchive};

}  // namespace

void TPMFileSetFilterAttribs::Describe(ClassBuilder<TPMFileSetFilterAttribs>& c) {
  c.Base<TPMFileSetFilter>().StoredAs(u"tpmfilesetfilterattribs").Title(u"Attributes");
  // Loading goes through the setter, which brings the text into the four places that TestMatch
  // relies on.
  c.Published(u"Attribs", &TPMFileSetFilterAttribs::FAttribs, &TPMFileSetFilterAttribs::SetAttribs);
  c.Help({u"Attribs=R read-only, S system, H hidden, A archive. A capital letter is wanted, a small one "
          u"is not: Rh"});
}

// "hR" and "Rh" both become "R.h.". Other characters are ignored, and of a letter given twice the
// last one counts, so "Rr" becomes "r...".
void TPMFileSetFilterAttribs::SetAttribs(const Text& attribs) {
  FAttribs = u"....";
  for (char16_t letter : attribs)
    if (size_t place = AttributeLetters.find(UpperAscii(letter)); place != TextView::npos)
      FAttribs[place] = letter;
}

bool TPMFileSetFilterAttribs::TestMatch(const TFileEntry& file, const Text&) const {
  // For "R.h." a file must be read-only and must not be hidden, while system and archive don't
  // matter. Before anything is set the text is empty, and the loop lets the file pass.
  for (size_t i = 0; i < FAttribs.size(); i++) {
    bool isWanted = FAttribs[i] == AttributeLetters[i];
    if (FAttribs[i] != u'.' && file.Attributes.Contains(LetteredAttributes[i]) != isWanted) return false;
  }
  return true;
}

// ---- Date ----

namespace {

// Rounds to the nearest second instead of cutting off: 1499 ms give 1, 1500 ms give 2.
int64_t ToWholeSeconds(TDateTime value) { return std::llround(double(ToUnixMilliseconds(value)) / 1000); }

TDateTime DateOf(const TFileEntry& file, TFileDateAttrib which) {
  switch (which) {
    case TFileDateAttrib::daCreated: return file.Created;
    case TFileDateAttrib::daAccessed: return file.Accessed;
    default: return file.Modified;
  }
}

// The name in a text that is nothing but a reference to one variable.
Text SoleVariableName(TextView text) {
  // Both "%Built%" and "$(Built)" give "Built". "%Built% 10:00" holds more than the reference and
  // gives an empty text, so it goes through expansion.
  static const TRegularExpression reference(uR"(^(?:%|\$\()([^%.!)]+)(?:%|\))$)");
  TMatch match = reference.Match(Trim(text));
  return match.GetSuccess() ? match.GetGroup(1).GetValue() : Text();
}

}  // namespace

void TPMFileSetFilterDate::Describe(ClassBuilder<TPMFileSetFilterDate>& c) {
  c.Base<TPMFileSetFilter>().StoredAs(u"tpmfilesetfilterdate").Title(u"Date/Time");
  c.Published(u"TheDateTime", &TPMFileSetFilterDate::FTheDateTime);
  c.Published(u"TheDateTimeAsStr", &TPMFileSetFilterDate::FTheDateTimeAsStr);
  c.Published(u"When", &TPMFileSetFilterDate::FWhen);
  c.Published(u"Granularity", &TPMFileSetFilterDate::FGranularity);
  c.Published(u"FileDateAttrib", &TPMFileSetFilterDate::FFileDateAttrib);
  c.Help({u"TheDateTime=The date to compare with",
          u"TheDateTimeAsStr=The same as a text, which may hold references; it counts first",
          u"When=Whether files of before, after or at that date are wanted",
          u"Granularity=How many seconds a date may be off",
          u"FileDateAttrib=Which date of the file counts. For \"changed since yesterday\", daModified: "
          u"daCreated is when the file came to this disk, so after a checkout all are new"});
}

bool TPMFileSetFilterDate::Prepare(IPMActionInternal* action) {
  // Zero stands for "no date from the text" and makes TestMatch fall back on FTheDateTime. Without
  // the reset, the date of an earlier refresh would stay in force.
  FExpandedDateTime = 0;
  // A variable that holds a date is spared the way through text.
  if (Text name = SoleVariableName(FTheDateTimeAsStr); action && !name.empty())
    if (Variant value = action->GetVariableValue(name); value.Type() == VariantType::Date) {
      FExpandedDateTime = value.ToDateTime();
      return true;
    }
  Text expanded;
  if (!TryExpandFor(action, u"Date/Time as string", FTheDateTimeAsStr, expanded, false)) return false;
  // Leaves the zero in place, so the fixed date counts.
  if (expanded.empty()) return true;
  auto report = [&](TextView text, TextView detail, TStatusTag tag) {
    if (action) action->SendMessage(Concat({text, detail}), tag);
  };
  try {
    FExpandedDateTime = TextToDateTime(expanded);
  } catch (const EConvertError& error) {
    report(u"Error converting string to date/time: ", error.Message(), TStatusTag::Error);
    // Stops the refresh, so that a mistyped date doesn't silently select by the fixed one.
    return false;
  }
  report(u"Date filter using date: ", DateTimeToText(FExpandedDateTime), TStatusTag::Information);
  return true;
}

bool TPMFileSetFilterDate::TestMatch(const TFileEntry& file, const Text&) const {
  int64_t date = ToWholeSeconds(ToFileDate(DateOf(file, FFileDateAttrib)));
  int64_t wanted = ToWholeSeconds(FExpandedDateTime != 0 ? FExpandedDateTime : FTheDateTime);
  // Widened before the addition, as the largest 32-bit granularity plus 1 would wrap to 0. With
  // granularity 0 and a wanted second of 100, swEqual takes 99 to 101, swBefore takes up to 101
  // and swAfter takes from 99, so the last two overlap around the wanted date.
  int64_t tolerance = int64_t(FGranularity) + 1;  // file dates know even seconds only
  switch (FWhen) {
    case TFilterWhen::swBefore: return date <= wanted + tolerance;
    case TFilterWhen::swAfter: return date >= wanted - tolerance;
    case TFilterWhen::swEqual: return std::abs(date - wanted) <= tolerance;
  }
  // Reached only with a value outside the enumeration; no file passes then.
  return false;
}

// ---- Size ----

void TPMFileSetFilterSize::Describe(ClassBuilder<TPMFileSetFilterSize>& c) {
  c.Base<TPMFileSetFilter>().StoredAs(u"tpmfilesetfiltersize").Title(u"Size");
  c.Published(u"Size", &TPMFileSetFilterSize::FSize);
  c.Published(u"CompareBy", &TPMFileSetFilterSize::FCompareBy);
  c.Published(u"Units", &TPMFileSetFilterSize::FUnits);
  c.Help({u"Size=The size to compare with",
          u"CompareBy=Whether smaller, larger or equal files are wanted"});
}

bool TPMFileSetFilterSize::TestMatch(const TFileEntry& file, const Text&) const {
  // Divides by 1024 once per step of the unit. With a unit value of 1, 1536 bytes become 1.5,
  // which is more than 1, less than 2 and equal to neither.
  double size = std::ldexp(double(file.Size), -10 * int(FUnits));  // with fractions: 1.5 KB is more than 1
  switch (FCompareBy) {
    case TSizeCompare::scLess: return size < FSize;
    case TSizeCompare::scMore: return size > FSize;
    // An exact comparison works because scaling by a power of two adds no rounding error. Only
    // whole multiples of the unit can be equal.
    case TSizeCompare::scEqual: return size == FSize;
  }
  return false;
}

}  // namespace Orvane
