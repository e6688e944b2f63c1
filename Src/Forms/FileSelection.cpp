#include "Forms/FileSelection.h"

#include "Core/Utils/Files/FileWriter.h"
#include "Runtime/FileSystem.h"
#include "Runtime/Path.h"
#include "Runtime/RegularExpression.h"

#include <algorithm>

namespace Orvane {
namespace {

Text YesOrNo(bool value) { return value ? u"YES" : u"NO"; }

std::vector<TFileEntry> EntriesOf(TextView folder) {
  try {
    return FileSystem::List(folder);
  } catch (const EOSError&) {
    return {};
  }
}

}  // namespace

TFileSelection::TFileSelection(TextView line) {
  if (line.empty()) return;
  TStrings fields;
  fields.SetCommaText(line);
  if (fields.GetCount() != 7)
    throw Exception(Concat({u"Invalid data, expecting 7 strings: \"", line, u"\""}));
  IsFolder = fields[0] == u"FOLDER";
  Size = fields[1];
  Path = fields[2];
  RegExprPattern = fields[3];
  Recurse = SameText(fields[4], u"YES");
  Destination = fields[5];
  IsRegExpr = SameText(fields[6], u"YES");
}

Text TFileSelection::AsString() const {
  std::vector<Text> fields{IsFolder ? u"FOLDER" : u"FILE",
                           Size,
                           Path,
                           GetRegExprPattern(),
                           YesOrNo(Recurse),
                           Destination,
                           YesOrNo(IsRegExpr)};
  for (Text& field : fields) field = Concat({u"\"", ReplaceAll(field, u"\"", u"\"\""), u"\""});
  return Join(fields, u",");
}

Text TFileSelection::GetRegExprPattern() const {
  if (!IsFolder) return {};
  return RegExprPattern.empty() ? u"*.*" : RegExprPattern;
}

Text TFileSelection::GenerateSelectionString(TextView path, TextView pattern) {
  return pattern.empty() ? Text(path) : Concat({path, u" <", pattern, u">"});
}

void TFileSelection::ProcessSelection(TStrings& files) const {
  if (IsFolder)
    ProcessFolder(files, Path, {GetRegExprPattern(), Recurse, IsRegExpr, true});
  else if (FileSystem::FileExists(Path))
    files.Add(Path);
}

void TFileSelection::ProcessFolder(TStrings& files, TextView folder, const TSearch& search) {
  const TRegularExpression expression(search.IsRegExpr ? search.Pattern : Text(), {RegExOption::IgnoreCase});
  const auto matches = [&](const Text& name) {
    return search.IsRegExpr ? expression.IsMatch(name) : FileSystem::MatchesMask(name, search.Pattern);
  };
  const Text start = Path::WithSeparator(folder);
  std::vector<Text> subfolders;
  for (const TFileEntry& entry : EntriesOf(start)) {
    if (entry.IsHiddenOrSystem() && !search.IncludesHidden) continue;
    const Text path = start + entry.Name;
    if (!entry.IsReachable) throw Exception(u"The name of a file can't be used: " + path);
    if (!entry.IsDirectory()) {
      if (matches(entry.Name)) files.Add(path);
    } else if (search.Recurses && !entry.IsLink())
      subfolders.push_back(path);
  }
  for (const Text& subfolder : subfolders) ProcessFolder(files, subfolder, search);
}

// ---- Lists ----

TFileSelectionList::TFileSelectionList(const TStrings& lines) {
  for (auto& line : lines)
    if (!Trim(line.String).empty()) AddSelection(TFileSelection(line.String));
}

TFileSelectionList::TFileSelectionList(TextView fileName) {
  const Text text = TFileReader::LoadFromFile(fileName);
  for (TextView line : SplitLines(text))
    if (!Trim(line).empty()) AddSelection(TFileSelection(line));
}

void TFileSelectionList::SaveSelections(TStrings& lines) const {
  lines.Clear();
  for (const TFileSelection& selection : FSelections) lines.Add(selection.AsString());
}

void TFileSelectionList::SaveSelectionsToFile(TextView fileName) const {
  TStrings lines;
  SaveSelections(lines);
  TFileWriter::SaveToFile(fileName, lines.GetText(), true);
}

TFileSelection* TFileSelectionList::FindSelection(TextView selection, TextView destination) {
  const auto found = std::ranges::find_if(FSelections, [&](const TFileSelection& each) {
    return each.GetSelection() == selection && each.Destination == destination;
  });
  return selection.empty() || found == FSelections.end() ? nullptr : &*found;
}

bool TFileSelectionList::DoesSelectionExist(TextView selection, TextView destination) const {
  return const_cast<TFileSelectionList&>(*this).FindSelection(selection, destination);
}

void TFileSelectionList::DeleteSelection(TextView selection, TextView destination) {
  if (const TFileSelection* found = FindSelection(selection, destination))
    FSelections.erase(FSelections.begin() + (found - FSelections.data()));
}

const TFileSelection& TFileSelectionList::GetSelectionAtIndex(size_t index) const {
  if (index >= FSelections.size()) throw Exception(u"Index out of bounds");
  return FSelections[index];
}

}  // namespace Orvane
