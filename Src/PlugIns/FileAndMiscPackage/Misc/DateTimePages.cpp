/*
 * Builds the forms for two actions: one that puts a date into a variable, and one that measures
 * the time between two dates. Controls are tied to properties by name, and the rules then adapt
 * captions, lists and enabled states to what is chosen. Validators return a complaint, or an empty
 * text when all is well. The lists of variables come from the action that the page edits, so they
 * fit its surroundings.
 */
#include "PlugIns/FileAndMiscPackage/Misc/DateTimes.h"

#include "Core/Variables/VariableScope.h"

#include <algorithm>

namespace Orvane::Files {

// ---- A date ----

static void AddDateSources(PageBuilder& p) {
  // The four radio buttons of this section share the property DateSource, and each stands for one
  // of its values.
  p.Section(u"Date/Time");
  p.Radio(u"DateSource", u"UseCurrent", u"Use current date/time (when action is run)");
  const TControl& specific = p.Radio(u"DateSource", u"UseSpecified", u"Use specific date/time");
  TControl& date = p.DateTime(u"TheDate");
  const TControl& utc = p.Radio(u"DateSource", u"UseUTC", u"Use current UTC date/time (when action is run)");
  const TControl& byVariable = p.Radio(u"DateSource", u"UseInputVariable", u"Use DateTime Variable");
  TControl& variable = p.VariableList(u"InputVariable");
  // Stays empty until the rule below fills it.
  TControl& example = p.Note({});
  p.EnabledWhile(date, specific);
  p.EnabledWhile(variable, byVariable);
  // The variable matters only while its radio button is chosen, so an empty one is no error
  // otherwise.
  p.Validate([&] {
    return byVariable.GetChecked() && variable.GetText().empty() ? Text(u"No Input variable selected") : Text();
  });
  // DateTimePage creates the control for DateFormat only after this function, so it is looked up
  // by name when the rule runs and can't be captured here.
  p.Rule([&, &page = p.Page()] {
    const Text pattern = page.GetAction()->ExpandExpression(page.Find(u"DateFormat").GetText(), false);
    // A date that can't be read, such as one half typed, falls back to the current time. So does
    // the input variable, whose value isn't looked up for the example.
    const TDateTime chosen = specific.GetChecked() ? TryDateTime(date.GetText()).value_or(Now()) : Now();
    example.IsVisible = !pattern.empty();
    example.Caption = u"Example: " + FormatDateTime(pattern, utc.GetChecked() ? UtcNow() : chosen);
  });
}

void DateTimePage(PageBuilder& p) {
  p.Name(u"GetDateTime");
  AddDateSources(p);
  p.Section(u"Options");
  TControl& output = p.VariableList(u"PMVariable", u"Put into variable");
  TControl& type = p.Note({});
  TControl& pattern = p.Edit(u"DateFormat", u"Date/Time format (not available for DateTime Variables)");
  pattern.Hint = u"Date Format";
  // Shows the type of the output variable. A DateTime variable takes the date itself and no text,
  // so the format is disabled for it; while no variable is chosen, it stays enabled.
  p.Rule([&, &page = p.Page()] {
    const bool isChosen = !output.GetText().empty();
    const TVariableType chosen = page.GetAction()->GetVariableType(output.GetText());
    type.Caption = isChosen ? TVariableTypeHelper::Name(chosen) : Text();
    pattern.IsEnabled = !isChosen || chosen != TVariableType::btDateTime;
  });
  p.Validate([&] { return output.GetText().empty() ? Text(u"No Output variable selected") : Text(); });
  p.Check(u"ForceSeparators", u"Force date separators");

  p.Section(u"Manipulate date/time");
  p.Note(
      u"This allows you to add or subtract a period of time to/from the date before it is output to the variable");
  p.Choice(u"ManipulationType", {u"Add", u"Subtract"});
  // In the same order as the tables in DateTimes.cpp that are indexed by the unit, from seconds to
  // years.
  p.Choice(u"ManipulationUnit", {u"Seconds", u"Minutes", u"Hours", u"Days", u"Weeks", u"Months", u"Years"});
  p.Edit(u"ManipulationValue");
}

// ---- The time between two ----

namespace {

std::vector<Text> TextsOf(const TStrings& lines) {
  std::vector<Text> texts;
  for (auto& [text, object] : lines) texts.push_back(text);
  return texts;
}

// Has the form that NameList expects, so the page can ask for the names by itself.
std::vector<Text> DateVariables(TPMAction& action) {
  TStrings names;
  action.GetDateTimeVariables(names, false);
  return TextsOf(names);
}

// The variables that can take a text, or a number.
std::vector<Text> ResultVariables(TPMAction& action, bool forText) {
  using enum TVariableScope;
  using enum TVariableType;
  // Variants are always offered; beside them strings for the formatted result and integers for the
  // numbers. This matches the types that TDateDiffAction accepts when it stores the result.
  TStrings names;
  action.GetVariablesList(names, true, {vtLocal, vtParameters, vtProject}, false,
                          {btVariant, forText ? btString : btInteger});
  std::vector<Text> texts = TextsOf(names);
  // An empty entry on top lets the user choose no variable.
  texts.insert(texts.begin(), Text());
  return texts;
}

}  // namespace

void DateDifferencePage(PageBuilder& p) {
  p.Name(u"Date Diff");
  p.Section(u"DateTime Difference");
  p.NameList(u"StartDateVariableName", u"Start DateTime Variable", DateVariables);
  p.Section(u"End DateTime Source");
  p.Radio(u"EndDateSource", u"dsNow", u"Now");
  const TControl& byVariable = p.Radio(u"EndDateSource", u"dsVariable", u"Variable");
  TControl& end = p.NameList(u"EndDateVariableName", {}, DateVariables);
  p.EnabledWhile(end, byVariable);
  // Clears the name of the end variable unless that source is chosen. Otherwise the action would
  // keep a name that it doesn't use.
  p.Bind(
      u"EndDateVariableName", end, [](TPMAction&) {},
      [&](TPMAction& action) {
        if (!byVariable.GetChecked()) action.GetClass().PropertyNamed(u"EndDateVariableName").SetText(action, {});
      });

  p.Section(u"Output");
  const TControl& result =
      p.Choice(u"ResultType", {u"Formatted", u"Years", u"Months", u"Days", u"Hours", u"Minutes", u"Seconds",
                               u"MilliSeconds"}, u"Output Format");
  TControl& format = p.Choice(u"TimeFormat", {u"Default", u"Full", u"Short Abbreviated", u"Short Colon Separated",
                                              u"Short Colon Separated Zero Padded", u"Full Time Abbreviated"},
                              u"Format Type");
  TControl& example = p.Note({});
  TControl& output = p.VariableList(u"ResultVariableName", u"Output Variable");
  p.Rule([&, &page = p.Page()] {
    // One example for each entry of TimeFormat, in the same order, as the index of the choice
    // picks it.
    static constexpr TextView examples[] = {
        u"1 minute 5 seconds", u"2 hours 1 minute 5 seconds", u"1m 5s", u"1:5.23", u"1:05:023", u"2h 1m 5s 23ms"};
    // Formatted is the first entry of ResultType; the others give a plain number, to which no time
    // format applies.
    const bool isText = result.GetItemIndex() == 0;
    format.IsEnabled = isText;
    // The index is negative while nothing is selected; the first example stands in then.
    example.Caption = examples[std::max(format.GetItemIndex(), 0)];
    // Read before the list is replaced and set again afterwards, so the choice outlives the new
    // list.
    const Text chosen = output.GetText();
    std::vector<Text> offered = ResultVariables(*page.GetAction(), isText);
    // A name that isn't defined is added to the list, so that it still shows instead of vanishing
    // when the page opens.
    const bool isLost = !page.GetAction()->IsVariableDefined(chosen);
    output.SetItems(isLost ? Including(std::move(offered), {chosen}) : std::move(offered));
    output.SetText(chosen);
  });
}

}  // namespace Orvane::Files
