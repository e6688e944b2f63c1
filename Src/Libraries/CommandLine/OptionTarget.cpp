/*
 * Turns the text given for an option into a typed value, with one SetOptionValue overload for each
 * target type. Booleans are looked up in two word lists, numbers go through the runtime's parsers,
 * and text is copied as it is.
 */
#include "Libraries/CommandLine/OptionTarget.h"

#include "Runtime/NameSearch.h"
#include "Runtime/Numbers.h"

#include <algorithm>

namespace Orvane {
namespace {

constexpr TextView TrueStrings[] = {u"True",   u"T",       u"+", u"Yes", u"Y", u"On",
                                    u"Enable", u"Enabled", u"1", u"-1",  u""};
constexpr TextView FalseStrings[] = {u"False", u"F", u"-", u"No", u"N", u"Off", u"Disable", u"Disabled", u"0"};

}  // namespace

bool IsBoolean(TextView text) { return IsOneOf(text, TrueStrings) || IsOneOf(text, FalseStrings); }

bool StringToBoolean(TextView text) {
  // Text in neither list throws here, so false from the next step can only mean a word of
  // FalseStrings.
  if (!IsBoolean(text)) throw Exception(u"Invalid value, not boolean");
  return IsOneOf(text, TrueStrings);
}

void SetOptionValue(bool& value, const Text& text) { value = StringToBoolean(text); }
void SetOptionValue(int& value, const Text& text) { value = TextToInt32(text); }
void SetOptionValue(int64_t& value, const Text& text) { value = TextToInt(text); }
void SetOptionValue(double& value, const Text& text) { value = TextToDouble(text); }
void SetOptionValue(Text& value, const Text& text) { value = text; }

}  // namespace Orvane
