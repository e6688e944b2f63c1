#include "Core/Scripting/ScriptText.h"

#include "Core/Actions/Action.h"
#include "Core/Scripting/ScriptLanguage.h"
#include "Core/Utils/Files/FileReader.h"
#include "Runtime/FileSystem.h"
#include "Runtime/Numbers.h"
#include "Runtime/Path.h"

#include <algorithm>

namespace Orvane {
namespace {

int32_t CountLines(TextView text) {
  int32_t count = 1;
  for (size_t i = 0; i < text.size(); i++)
    count += text[i] == u'\n' || (text[i] == u'\r' && (i + 1 == text.size() || text[i + 1] != u'\n'));
  return count;
}

bool IsOfPlainFileName(char16_t c) {
  return (c >= u'a' && c <= u'z') || (c >= u'A' && c <= u'Z') || (c >= u'0' && c <= u'9') ||
         TextView(u".:\\/_").find(c) != TextView::npos;
}

// What stands behind the word: in quotes, or without blanks and the like.
Text UnitFile(TextView line) {
  line = Trim(line);
  if (line.starts_with(u'"')) return Text(line.substr(1, line.find(u'"', 1) - 1));
  return Text(line.begin(), std::ranges::find_if_not(line, IsOfPlainFileName));
}

Text FindUnit(const Text& file, const TPMAction* action) {
  const Text project = action ? action->GetProjectFileName() : Text();
  const Text beside = project.empty() ? file : Path::Absolute(file, Path::Folder(project));
  if (FileSystem::FileExists(beside)) return beside;
  if (FileSystem::FileExists(file)) return file;
  throw Exception(u"Unabled to load file : " + file);
}

}  // namespace

void TScriptText::AddLines(TextView text) {
  FText.append(text).append(CrLf);
  FCount += CountLines(text);
  if (!FParts.empty()) FParts.back().End = FText.size();
}

void TScriptText::AddFrame(TextView line) { AddLines(line); }

void TScriptText::Add(TextView part, TextView text) {
  FParts.push_back({Text(part), FCount, CountLines(text), 0});
  AddLines(text);
}

void TScriptText::AddUnits(const TScriptLanguage& language, TPMAction* action) {
  const Text marker = language.Comment + u"USEUNIT ";
  if (FText.find(marker) == Text::npos) return;
  const Text asked = FText;
  for (TextView line : SplitLines(asked)) {
    if (!line.starts_with(marker)) continue;
    const Text rest(line.substr(marker.size()));
    const Text file = UnitFile(action ? action->ExpandExpression(rest) : rest);
    AddFrame(marker + file);
    Add(Path::Name(file), TFileReader::LoadFromFile(FindUnit(file, action)));
  }
}

std::vector<TextView> TScriptText::Beginnings() const {
  std::vector<TextView> beginnings;
  for (const TPart& part : FParts) beginnings.push_back(TrimRight(TextView(FText).substr(0, part.End)));
  return beginnings;
}

Text TScriptText::DescribePosition(int32_t line, int32_t character) const {
  Text position;
  auto after = std::ranges::find_if(FParts, [&](auto& part) { return part.Before >= line; });
  if (line > 0 && !FParts.empty()) {
    const TPart& part = after == FParts.begin() ? *after : *(after - 1);
    // An error at the end of a part may show only in the next part.
    const int32_t own = std::clamp(line - part.Before, 1, part.Count);
    position = Concat({part.Name.empty() ? u"" : u"In ", part.Name, part.Name.empty() ? u"" : u", ", u"Line: ",
                       IntToText(own)});
  }
  if (character > 0) position += Concat({position.empty() ? TextView() : CrLf, u"Char : ", IntToText(character)});
  return position;
}

}  // namespace Orvane
