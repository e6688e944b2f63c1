#include "PlugIns/FileAndMiscPackage/Texts/ReplaceText.h"

#include "Core/Actions/ActionScript.h"
#include "Core/Utils/Files/FileWriter.h"
#include "Core/Actions/Complaints.h"
#include "Runtime/FileMutex.h"
#include "Runtime/FileSystem.h"
#include "Runtime/LineBreaks.h"
#include "Runtime/Numbers.h"
#include "Runtime/RegularExpression.h"

namespace Orvane::Files {

void TTextReplaceAction::Describe(ClassBuilder<TTextReplaceAction>& c) {
  using T = TTextReplaceAction;
  c.Base<TPMAction>().Title(u"Text Replace (Deprecated)").HelpPage(1290, u"Plugins\\TextReplace.html");
  c.Published(u"Filename", &T::FFilename);
  c.Published(u"NewFileName", &T::FNewFileName);
  c.Published(u"DoReplaceVariables", &T::FDoReplaceVariables).Default();
  c.Published(u"DoReplaceText", &T::FDoReplaceText).Default();
  c.Published(u"SearchText", &T::FSearchText);
  c.Published(u"ReplaceText", &T::FReplaceText);
  c.Published(u"DoRepeat", &T::FDoRepeat).Default();
  c.Published(u"CaseSensitive", &T::FCaseSensitive).Default();
  c.Published(u"WholeWordsOnly", &T::FWholeWordsOnly).Default();
  c.Published(u"MatchRegularExpression", &T::FMatchRegularExpression).Default();
  c.Published(u"FailOnFewReplacements", &T::FFailOnFewReplacements).Default();
  c.Published(u"FailMinimumCount", &T::FFailMinimumCount).Default();
  c.Published(u"WriteBOM", &T::FWriteBOM).Default();
  c.Event(u"OnFindText", {{u"Count", u"Integer"},
                          {u"FoundText", u"string"},
                          {u"ReplaceText", u"string", Passing::InOut},
                          {u"DoReplace", u"Boolean", Passing::InOut}});
  c.Event(u"OnProcessLine", {{u"LineText", u"string", Passing::InOut}});
  c.Required(u"Filename", u"A filename has not been specified", &T::FFilename);
  c.Captions({u"[Replace Options]", u"DoReplaceVariables=Replace Variables?",
              u"DoReplaceText=Replace Explicit Text?", u"Filename=Filename", u"NewFilename=NewFilename",
              u"SearchText=Search Text", u"ReplaceText=Replace Text", u"DoRepeat=Repeat Replace?",
              u"CaseSensitive=Case Sensitive", u"WholeWordsOnly=Replace whole words only"});
  c.Help({u"CaseSensitive=Case Sensitive. Not with MatchRegularExpression",
          u"WriteBOM=With MatchRegularExpression: write a byte order mark, unless the text is plain ASCII",
          u"NewFileName=Gets the result. Without it, the file itself is changed",
          u"DoRepeat=The greatest number of replacements; 0 means no limit",
          u"SearchText=With DoReplaceText: what to find", u"ReplaceText=What takes its place",
          u"FailMinimumCount=With FailOnFewReplacements"});
  c.Needs({u"SearchText=DoReplaceText", u"FailMinimumCount=FailOnFewReplacements"});
}

// ---- Scripts ----

// What takes the place of what was found; nothing when it shall stay.
std::optional<Text> TTextReplaceAction::CallOnFindText(int32_t count, const Text& found, const Text& replacement) {
  TScriptCall call(*this, u"OnFindText");
  if (!call) return replacement;
  call[u"Count"] = count;
  call[u"FoundText"] = found;
  call[u"ReplaceText"] = replacement;
  call[u"DoReplace"] = true;
  call.Run();
  if (!call[u"DoReplace"].ToBool()) return std::nullopt;
  return call[u"ReplaceText"].ToText();
}

// The line as the script leaves it; nothing when there is no script.
std::optional<Text> TTextReplaceAction::CallOnProcessLine(TextView line) {
  TScriptCall call(*this, u"OnProcessLine");
  if (!call) return std::nullopt;
  call[u"LineText"] = line;
  call.Run();
  return call[u"LineText"].ToText();
}

// ---- The work ----

bool TTextReplaceAction::Execute() {
  FFound = FReplaced = 0;
  const TExpanded file = Expand(u"FileName", FFilename);
  // An empty variable must not have the file itself changed.
  const TExpanded newFile = FNewFileName.empty() ? TExpanded() : ExpandRequired(u"NewFileName", FNewFileName);
  if (!FileSystem::FileExists(file.Value)) Fail(u"File does not exist: ", file, ButThereIs(file));
  RefuseLineBreaks(u"NewFileName", FNewFileName, newFile);
  TryOrFail(u"Error: ", [&] { Edit(file, newFile); });
  if (FDoReplaceVariables) LogInfo(u"Variables replaced in file : ", FFilename);
  if (FDoReplaceText)
    LogInfo(IntToText(FFound), u" matches found, ", IntToText(FReplaced), u" replaced in file : ", FFilename);
  if (FFailOnFewReplacements && FReplaced < FFailMinimumCount)
    Fail(u"Failing because less than ", IntToText(FFailMinimumCount), u" replacements were made.");
  return true;
}

void TTextReplaceAction::Edit(const TExpanded& file, const TExpanded& newFile) {
  TWanted wanted = FDoReplaceText ? ExpandWanted() : TWanted();
  TFileMutex turn;  // two branches may change one file at a time
  turn.Acquire(newFile.empty() ? file.Value : newFile.Value);
  TTextFile text = TryOrRaise({}, file, [&] { return TFileReader::ReadFile(file.Value); });
  const TextView lineBreak = LineBreakForFile(file.Value, text);
  wanted.Replacement = WithLineBreaks(wanted.Replacement, lineBreak);
  if (FDoReplaceVariables)
    text.Content = WithLineBreaksKept(text.Content, ExpandExpression(text.Content), lineBreak);
  if (FDoReplaceText && FMatchRegularExpression) {
    text.Content = TryOrRaise(Concat({u"An error occurred matching the regular expression : ", CrLf}),
                              [&] { return ReplaceByExpression(text.Content, wanted); });
    text.Encoding = &TEncoding::Utf8();
    // Plain ASCII needs none, and many programs would refuse the file. The system wouldn't run a script with one.
    const bool mayHaveMark = text.HasByteOrderMark || !TEncoding::Ascii().CanEncode(text.Content);
    text.HasByteOrderMark = FWriteBOM && mayHaveMark && !IsRunnable(text.Content);
  } else if (FDoReplaceText) {
    text.Content = ReplaceInLines(text.Content, wanted);
  }
  if (newFile.empty() && FReplaced == 0 && !FDoReplaceVariables) return;
  const TExpanded& target = newFile.empty() ? file : newFile;
  TryOrRaise({}, target, [&] { TFileWriter::SaveToFile(target.Value, text); });
}

TTextReplaceAction::TWanted TTextReplaceAction::ExpandWanted() const {
  TWanted wanted{Expand(u"SearchText", FSearchText).Value, Expand(u"ReplaceText", FReplaceText).Value};
  if (wanted.Search.empty()) throw Exception(u"SearchText is empty");
  if (HasLineBreak(wanted.Search))
    throw Exception(u"Cannot search for text containing CR/LF characters");
  return wanted;
}

// Line breaks stay as they are, each of its kind.
Text TTextReplaceAction::ReplaceInLines(const Text& text, const TWanted& wanted) {
  Text output;
  size_t copied = 0;
  for (TextView line : SplitLines(text)) {
    if (!MayReplace()) break;
    const auto start = size_t(line.data() - text.data());
    output.append(text, copied, start - copied).append(ReplaceInLine(line, wanted));
    copied = start + line.size();
  }
  output.append(text, copied);
  return output;
}

Text TTextReplaceAction::ReplaceInLine(TextView line, const TWanted& wanted) {
  size_t at = FindIn(line, wanted.Search, 1);
  if (at == 0) return Text(line);
  if (const auto changed = CallOnProcessLine(line)) {
    FFound++;
    if (*changed != line) FReplaced++;
    return *changed;
  }
  Text output;
  size_t copied = 0;
  for (; at > 0 && MayReplace(); at = FindIn(line, wanted.Search, copied + 1)) {
    output += line.substr(copied, at - 1 - copied);
    copied = at - 1 + wanted.Search.size();
    const auto replacement = CallOnFindText(FFound++, wanted.Search, wanted.Replacement);
    if (replacement) FReplaced++;
    output += replacement ? *replacement : line.substr(at - 1, wanted.Search.size());
  }
  output.append(line.substr(copied));
  return output;
}

size_t TTextReplaceAction::FindIn(TextView line, TextView search, size_t start) const {
  const auto isBoundary = [&](size_t position) {
    constexpr TextView separators = u" \"'(),./:;[\\]";
    return position == 0 || position > line.size() || separators.find(line[position - 1]) != TextView::npos;
  };
  const auto find = FCaseSensitive ? Pos : PosText;
  size_t at = find(search, line, start);
  while (at > 0 && FWholeWordsOnly && !(isBoundary(at - 1) && isBoundary(at + search.size())))
    at = find(search, line, at + 1);
  return at;
}

Text TTextReplaceAction::ReplaceByExpression(const Text& text, const TWanted& wanted) {
  const TRegularExpression expression(wanted.Search, {RegExOption::IgnoreCase, RegExOption::MultiLine});
  Text output;
  size_t copied = 0;
  for (TMatch match = expression.Match(text); match.GetSuccess() && MayReplace(); match = match.NextMatch()) {
    const size_t begin = match.GetIndex() - 1;
    const auto replacement = CallOnFindText(++FFound, match.GetValue(), wanted.Replacement);
    if (replacement) FReplaced++;
    output.append(text, copied, begin - copied).append(replacement ? *replacement : match.GetValue());
    copied = begin + match.GetLength();
  }
  output.append(text, copied);
  return output;
}

// ---- The page ----

void ReplaceTextPage(PageBuilder& p) {
  constexpr TextView filter = u"Text Files (*.txt)|*.txt|INI Files (*.ini)|*.ini|All Files (*.*)|*.*";
  p.Section(u"Files");
  p.FileEdit(u"Filename", u"Select File", filter).Caption = u"Filename:";
  p.FileEdit(u"NewFileName", u"Select File", filter).Caption =
      u"New filename (leave blank to overwrite original file):";
  p.Section(u"Replace options");
  p.Check(u"DoReplaceVariables", u"Replace variables");
  p.Check(u"WriteBOM", u"Write byte order mark");
  const TControl& replaces = p.Check(u"DoReplaceText", u"Replace text");
  p.Section(u"Replace text options");
  TControl& matches = p.Check(u"MatchRegularExpression", u"Match search string as regular expression");
  for (TControl* control :
       {&p.Edit(u"SearchText", u"Search text:"), &p.Edit(u"ReplaceText", u"Replace text:"),
        &p.Spin(u"DoRepeat", 0, INT32_MAX, u"Max replacements:"), &p.Note(u"(0 = Unlimited)"), &matches,
        &p.Check(u"FailOnFewReplacements", u"Fail if less than"), &p.Spin(u"FailMinimumCount", 0, INT32_MAX),
        &p.Note(u"replacements made")})
    p.EnabledWhile(*control, replaces);
  for (TControl* control : {&p.Check(u"CaseSensitive", u"Case sensitive"),
                            &p.Check(u"WholeWordsOnly", u"Replace whole words only")})
    p.Rule(
        [&replaces, &matches, control] { control->IsEnabled = replaces.GetChecked() && !matches.GetChecked(); });
}

}  // namespace Orvane::Files
