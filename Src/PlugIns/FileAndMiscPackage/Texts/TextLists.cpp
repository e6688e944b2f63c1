#include "PlugIns/FileAndMiscPackage/Texts/TextLists.h"

#include "Core/Utils/Files/FileReader.h"
#include "Core/Utils/Machine/WindowsUtils.h"
#include "Core/Utils/Strings/NaturalSort.h"
#include "Core/Utils/Strings/StringEdit.h"
#include "Core/Utils/Strings/StringExtract.h"
#include "Core/Actions/Complaints.h"
#include "Runtime/LineBreaks.h"
#include "Runtime/Numbers.h"

#include <algorithm>
#include <random>

namespace Orvane::Files {

// ---- What both have in common ----

void TTextListAction::Describe(ClassBuilder<TTextListAction>& c) {
  using T = TTextListAction;
  c.Base<TPMAction>();
  c.Published(u"UseFile", &T::FUseFile).Default();
  c.Published(u"FileName", &T::FFileName);
  c.Published(u"SourceText", &T::FSourceText);
  c.Published(u"ExpandVars", &T::FExpandVars).Default();
  c.Published(u"OutVariable", &T::FOutVariable);
  c.Required(u"FileName", u"Input file not specified",
             [](const T& t) { return !t.FUseFile || !t.FFileName.empty(); });
  c.Required(u"Variable", u"Output variable not specified", &T::FOutVariable);
  c.Captions({u"UseFile=Use Input File", u"SourceText=Source Text", u"ExpandVars=Expand Variables",
              u"OutVariable=Variable"});
}

// ---- Get Text At Index ----

void TPMTextGetLineAction::Describe(ClassBuilder<TPMTextGetLineAction>& c) {
  using T = TPMTextGetLineAction;
  c.Base<TTextListAction>().Title(u"Get Text At Index");
  c.Published(u"LineToGet", &T::FLineToGet).Default();
  c.Published(u"LineIndex", &T::FLineIndex).Default();
  c.Published(u"LineSepType", &T::FLineSepType).Default();
  c.Published(u"CustomLineSepChar", &T::FCustomLineSepChar).Default();
  c.Captions({u"FileName=Filename", u"LineToGet=Line To Get", u"LineIndex=Line Index",
              u"LineSepType=Seperator Type", u"CustomLineSepChar=Custom Seperator Char"});
  c.Help({u"LineIndex=With tlIndex. The first has the index 0", u"CustomLineSepChar=With tlsCustom"});
  c.Needs({u"LineIndex=LineToGet", u"CustomLineSepChar=LineSepType"});
}

Text TPMTextGetLineAction::GetFormattedDescription() const {
  return Concat({u"Get [", GetPosition(), u"] from [", FUseFile ? FFileName : u"text list", u"], output to [%",
                 FOutVariable, u"%]"});
}

Text TPMTextGetLineAction::GetPosition() const {
  if (FLineToGet == TPMLine::tlIndex) return u"Index " + IntToText(FLineIndex);
  return FLineToGet == TPMLine::tlFirst ? u"First" : u"Last";
}

Text TPMTextGetLineAction::GetSeparator() const {
  static constexpr TextView separators[] = {CrLf, u"\r", u"\n", u"\t"};
  return FLineSepType == TPMLineSep::tlsCustom ? Text(1, FCustomLineSepChar)
                                               : Text(separators[size_t(FLineSepType)]);
}

bool TPMTextGetLineAction::Execute() {
  if (FOutVariable.empty()) Fail(u"Output variable not set");
  const Text source = LoadSource();
  if (source.empty()) Fail(u"Unable to read line [", GetPosition(), u"]. No text was provided.");
  TExpanded text = FExpandVars ? ExpandRequired(u"Source Text", source) : TExpanded(source);
  const Text separator = GetSeparator();
  if (separator == CrLf) text.Value = WithLineBreaks(text.Value, CrLf);  // files of Linux have lines, too
  if (!text.Value.ends_with(separator)) text.Value += separator;

  int32_t index = FLineToGet == TPMLine::tlIndex ? FLineIndex : 0;
  if (FLineToGet == TPMLine::tlLast)
    for (size_t at = Pos(separator, text.Value); (at = Pos(separator, text.Value, at + separator.size())) > 0;)
      index++;
  const Text item = index < 0 ? Text() : StrBetween(text.Value, separator, separator, index, 1);
  if (item.empty()) Fail(u"Not text was found at index [", IntToText(index), u"]");
  const TExpanded result = text.With(item);
  SetVariable(FOutVariable, result);
  LogSuccess(u"Text at [", GetPosition(), u"] position is [", result, u"]");
  return true;
}

Text TPMTextGetLineAction::LoadSource() {
  if (!FUseFile) {
    LogInfo(u"Loaded text.");
    return FSourceText;
  }
  const TExpanded file = ExpandRequired(u"FileName", FFileName);
  try {
    Text text = TFileReader::LoadFromFile(file.Value);
    LogInfo(u"Loaded text from [", file, u"].");
    return text;
  } catch (const Exception& error) {
    Fail(u"Unable to load [", file, u"]. Error that occurred [", ReasonOf(error), u"]");
  }
}

// ---- Sort ----

void TPMSortAction::Describe(ClassBuilder<TPMSortAction>& c) {
  using T = TPMSortAction;
  c.Base<TTextListAction>().Title(u"Sort Text List").HelpPage(33000, u"Plugins\\SortText.html");
  c.Published(u"SortType", &T::FSortType).Default();
  c.Published(u"Ascending", &T::FAscending).Default();
  c.Captions({u"FileName=FileName", u"SortType=Sort Method", u"Ascending=Ascending Order"});
  c.Help({u"FileName=Specify the name of a text file to read",
          u"UseFile=Check this option to read from a text file, otherwise enter text to sort in Source Text",
          u"SourceText=The text list to sort",
          u"ExpandVars=Check this option to expand variables in the source text",
          u"SortType=Choose the sorting algorithm.  Natural sorts like Explorer.",
          u"Ascending=Check this to sort in ascending order, otherwise sort in descending order.",
          u"OutVariable=Specify the variable to write the resultant sorted text to"});
}

Text TPMSortAction::GetFormattedDescription() const {
  const Text source = FUseFile ? Concat({u"file [", FFileName, u"] "}) : u"text list ";
  return Concat({u"Sort ", source, GetSortText(), u", output to %", FOutVariable, u"%"});
}

Text TPMSortAction::GetSortText() const {
  if (FSortType == TPMSortType::stRandom) return u"randomly";
  static constexpr TextView kinds[] = {u"natural", u"ASCII", u"case sensitive ASCII"};
  return Concat({u"in ", FAscending ? u"ascending " : u"descending ", kinds[size_t(FSortType)], u" order"});
}

bool TPMSortAction::Execute() {
  if (FOutVariable.empty()) Fail(u"Output variable not set");
  const TExpanded file = FUseFile ? ExpandRequired(u"FileName", FFileName) : TExpanded();
  const auto load = [&] {
    const Text complaint = ShownTexts(u"Cannot open file \"", file, u"\": ");
    return TExpanded(TryOrRaise(complaint, [&] { return TFileReader::LoadFromFile(file.Value); }));
  };
  const TExpanded text = FUseFile      ? TryOrFail({}, load)
                         : FExpandVars ? ExpandRequired(u"Source Text", FSourceText)
                                       : TExpanded(FSourceText);
  std::vector<TextView> lines = SplitLines(text.Value);
  LogInfo(u"Loaded text", FUseFile ? u" from " : u"", file, u", ", IntToText(int64_t(lines.size())),
          u" lines found");
  Sort(lines);
  Text sorted;
  for (TextView line : lines) sorted.append(line).append(CrLf);
  sorted.resize(sorted.size() - (lines.empty() ? 0 : CrLf.size()));
  SetVariable(FOutVariable, text.With(sorted));
  LogSuccess(u"Text sorted ", GetSortText());
  return true;
}

void TPMSortAction::Sort(std::vector<TextView>& lines) const {
  if (FSortType == TPMSortType::stRandom) {
    std::mt19937 generator(uint32_t(lines.size()) + TWindowsUtils::TickCount());
    for (size_t i = lines.size(); i-- > 0;)
      std::swap(lines[i], lines[std::uniform_int_distribution<size_t>(0, i)(generator)]);
    return;
  }
  auto compare = [this, count = 0u](TextView a, TextView b) mutable {
    if (++count % 65536 == 0) FailIfStopped();
    if (FSortType == TPMSortType::stNatural) return XPSortCompareStrings(a, b);
    return FSortType == TPMSortType::stASCII ? CompareText(a, b) : a.compare(b);
  };
  std::ranges::stable_sort(
      lines, [&](TextView a, TextView b) { return (FAscending ? compare(a, b) : compare(b, a)) < 0; });
}

// ---- Pages ----

namespace {

// The source of both: a file, or what is typed.
void AddTextSource(PageBuilder& p, TextView filter) {
  p.Section(u"Text to sort");
  p.Radio(u"UseFile", u"True", u"File");
  if (filter.empty()) p.Edit(u"FileName").Hint = u"Directory";
  else p.FileEdit(u"FileName", u"Select File", filter).Hint = u"Directory";
  p.Radio(u"UseFile", u"False", u"Text list");
  p.Memo(u"SourceText");
  p.Check(u"ExpandVars", u"Expand variables");
}

}  // namespace

void GetTextAtIndexPage(PageBuilder& p) {
  p.Name(u"Get Line Options");
  AddTextSource(p, {});
  const TControl& line = p.Choice(u"LineToGet", {u"First", u"Index", u"Last"}, u"Item to get :");
  TControl& index = p.Spin(u"LineIndex", 0, INT32_MAX);
  const TControl& kind = p.Choice(u"LineSepType", {u"CRLF", u"CR", u"LF", u"Tab", u"Custom"}, u"Seperator :");
  TControl& separator = p.Edit(u"CustomLineSepChar");
  p.Rule([&] {
    index.IsVisible = line.GetText() == u"Index";
    separator.IsVisible = kind.GetText() == u"Custom";
  });
  p.VariableList(u"OutVariable", u"Output variable");
}

void SortTextPage(PageBuilder& p) {
  p.Name(u"Sort options");
  AddTextSource(p, u"Text Files (*.txt)|*.txt|All Files (*.*)|*.*");
  p.Section(u"Sort algorithm");
  const TControl& kind =
      p.Choice(u"SortType", {u"Natural sort", u"ASCII sort", u"ASCII case sensitive sort", u"Random"});
  TControl& up = p.Radio(u"Ascending", u"True", u"Ascending");
  TControl& down = p.Radio(u"Ascending", u"False", u"Descending");
  p.Rule([&] { up.IsEnabled = down.IsEnabled = kind.GetText() != u"Random"; });
  p.Section(u"Output variable");
  p.VariableList(u"OutVariable");
}

}  // namespace Orvane::Files
