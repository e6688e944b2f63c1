#include "PlugIns/FileAndMiscPackage/Texts/FindText.h"

namespace Orvane::Files {
namespace {

bool IsTickedElsewhere(const TPropertyPage& page, TextView property) {
  const TControl* control = page.FindOnOtherPage(property);
  return control && control->IsEnabled && control->GetChecked();
}

}  // namespace

void FindTextPage(PageBuilder& p) {
  p.Name(u"Find String");
  p.Section(u"Source");
  const TControl& inFile = p.Radio(u"Search in file:");
  p.EnabledWhile(p.FileEdit(u"SourcePath", u"Select File to Find In", u"All Files|*.*"), inFile);
  const TControl& inVariable = p.Radio(u"UseVariable", u"True", u"Search in variable contents:");
  p.EnabledWhile(p.VariableList(u"PMVariable"), inVariable);
  const TControl& inFileSet = p.Radio(u"UseFileSet", u"True", u"Search in files from FileSet:");
  p.EnabledWhile(p.FileSetList(u"FileSetName"), inFileSet);

  p.Section(u"Search string");
  p.Memo(u"SearchString");
  TControl& caseSensitive = p.Check(u"CaseSensitive", u"Case sensitive");
  TControl& wholeWords = p.Check(u"WholeWords", u"Whole words only");
  const TControl& isExpression = p.Check(u"MatchRegExpr", u"Match as regular expression");
  TControl& wildcards = p.Check(u"MatchWildcards", u"Use wildcards * and ?");
  TControl& wholeLines = p.Check(u"WholeLinesOnly", u"Whole lines only");
  p.Rule([&] {
    const bool isPlain = !isExpression.GetChecked();
    if (wholeLines.GetChecked()) wholeWords.SetChecked(false);
    caseSensitive.IsEnabled = wildcards.IsEnabled = isPlain;
    wholeWords.IsEnabled = isPlain && !wholeLines.GetChecked();
    wholeLines.IsEnabled = isPlain && !wholeWords.GetChecked();
  });
  p.Section(u"Match instances:");
  p.Choice(u"MatchType", {u"All", u"First Only", u"Last Only"});
}

void FindTextReplacePage(PageBuilder& p) {
  p.Name(u"Replace");
  p.Section(u"Replace options");
  const TControl& none = p.Radio(u"ReplacementMode", u"trNone", u"Do not replace text");
  TControl& back = p.Radio(u"ReplacementMode", u"trOriginalFile", {});
  TControl& toFile = p.Radio(u"ReplacementMode", u"trDestinationFile", {});
  TControl& file = p.FileEdit(u"DestinationFile", u"Select Destination File", u"All Files (*.*)|*.*");
  TControl& toVariable = p.Radio(u"ReplacementMode", u"trDestinationVariable", {});
  TControl& variable = p.VariableList(u"DestinationVariable");
  TControl& mark = p.Check(u"WriteBOM", u"Always write Byte Order Mark. (Turn off to keep input file setting)");

  p.Section(u"Replacement string");
  TControl& replacement = p.Memo(u"ReplacementText");
  TControl& expands = p.Check(u"ExpandVarsWhenReplacing", u"Expand variable names in replacement string");
  TControl& substitutes = p.Check(u"Substitute", {});

  p.Rule([&] {
    replacement.IsEnabled = expands.IsEnabled = !none.GetChecked();
    mark.IsEnabled = back.GetChecked() || toFile.GetChecked();
  });
  p.Rule([&, &page = p.Page()] {
    const bool byExpression = IsTickedElsewhere(page, u"MatchRegExpr");
    substitutes.IsEnabled = replacement.IsEnabled && (byExpression || IsTickedElsewhere(page, u"MatchWildcards"));
    substitutes.Caption = byExpression ? u"Substitute regular expression matches (syntax is $&&, $0, $1, $2, etc.)"
                                       : u"Substitute wildcard matches (syntax is $1, $2, etc.)";
    toFile.IsEnabled = toVariable.IsEnabled = !IsTickedElsewhere(page, u"UseFileSet");
    file.IsEnabled = toFile.IsEnabled && toFile.GetChecked();
    variable.IsEnabled = toVariable.IsEnabled && toVariable.GetChecked();

    const bool fromVariable = IsTickedElsewhere(page, u"UseVariable");
    constexpr TextView writes = u"Replace text and write ";
    back.Caption = Concat({writes, fromVariable ? u"back to variable" : u"back to source file"});
    toFile.Caption = Concat({writes, fromVariable ? u"to file:" : u"to other file:"});
    toVariable.Caption = Concat({writes, fromVariable ? u"to other variable:" : u"to variable:"});
  });
}

void FindTextBehaviourPage(PageBuilder& p) {
  p.Name(u"Behaviour");
  p.Section(u"Behaviour");
  p.Radio(u"TextFindBehaviour", u"tfDontFail", u"Don't fail based on number of matches");
  // A limit with its words around it.
  const auto addLimit = [&p](TextView value, TextView property, TextView word) {
    TControl& fails = p.Radio(u"TextFindBehaviour", value, {});
    TControl& limit = p.Spin(property, INT32_MIN, INT32_MAX);
    TControl& unit = p.Note({});
    p.EnabledWhile(limit, fails);
    p.Rule([&, word = Text(word)] {
      const bool isOne = limit.GetText() == u"1";
      fails.Caption = Concat({u"Fail if there ", isOne ? u"is " : u"are ", word, u" than"});
      unit.Caption = isOne ? u"match." : u"matches.";
    });
  };
  addLimit(u"tfFailOnLess", u"FailMatchCount", u"LESS");
  addLimit(u"tfFailOnMore", u"FailOnMoreMatchCount", u"MORE");
  const TControl& counts = p.Radio(u"TextFindBehaviour", u"tfPutIntoVar", u"Put match count into variable");
  p.EnabledWhile(p.VariableList(u"PutCountIntoVar"), counts);

  p.Section(u"Matches");
  TControl& ofAll = p.Radio(u"FileSetCountAllMatches", u"True", u"Count total matches for all files");
  TControl& ofEach = p.Radio(u"FileSetCountAllMatches", u"False", u"Count matches for each file");
  p.Rule([&, &page = p.Page()] { ofAll.IsEnabled = ofEach.IsEnabled = IsTickedElsewhere(page, u"UseFileSet"); });
}

}  // namespace Orvane::Files
