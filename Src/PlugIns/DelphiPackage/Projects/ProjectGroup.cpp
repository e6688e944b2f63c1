#include "PlugIns/DelphiPackage/Projects/ProjectGroup.h"

#include "Core/Utils/Files/FileReader.h"
#include "Core/Utils/Strings/StringQuotes.h"
#include "Runtime/NameSearch.h"
#include "Runtime/Path.h"

#include <algorithm>

namespace Orvane::Delphi {

// ---- Reading ----

namespace {

void AddProjects(std::vector<Text>& projects, TextView words) {
  for (Text& word : Split(words, u' ')) {
    if (word == u"\\") return;
    if (!word.empty()) projects.push_back(std::move(word));
  }
}

void TakeSource(std::vector<Text>& projects, TextView rule, const Text& folder) {
  const size_t colon = rule.find(u':');
  if (colon == TextView::npos || SameText(rule.substr(0, colon), u"default")) return;
  const int32_t project = IndexOfText(projects, rule.substr(0, colon));
  if (project >= 0)
    projects[size_t(project)] = Path::Absolute(Trim(rule.substr(colon + 1)), folder);
}

}  // namespace

std::vector<Text> ReadProjectGroup(const Text& fileName) {
  const Text text = TFileReader::LoadFromFile(fileName);
  std::vector<TextView> lines = SplitLines(text);
  std::ranges::transform(lines, lines.begin(), Trim);
  auto line = std::ranges::find_if(lines, [](TextView each) { return each.starts_with(u"PROJECTS"); });
  if (line == lines.end())
    throw Exception(u"It has no line with PROJECTS. Only .bpg files of Delphi 7 and earlier can be read.");
  std::vector<Text> projects;
  const size_t sign = line->find(u'=');
  if (sign != TextView::npos) AddProjects(projects, line->substr(sign + 1));
  while (line->ends_with(u'\\')) {
    if (++line == lines.end()) throw Exception(u"The file ends within the list of projects.");
    AddProjects(projects, *line);
  }

  while (++line != lines.end()) TakeSource(projects, *line, Path::Folder(fileName));
  return projects;
}

// ---- The loop ----

void TBPGFileIterator::Describe(ClassBuilder<TBPGFileIterator>& c) {
  using T = TBPGFileIterator;
  c.Base<TItemIterator>().Title(u"BPG File Iterator").HelpPage(7580, u"Plugins\\BPGIterator.html");
  c.Computed<TVariableName>(
       u"Variable", [](const T& t) { return TVariableName(TextView(t.GetPMVariable())); },
       [](T& t, const TVariableName& value) { t.SetPMVariable(value); })
      .NotStored();
  c.Published(u"BPGFile", &T::FBPGFile);
  c.Hide({u"Variable"});
  c.Help({u"BPGFile=A .bpg file, as Delphi 7 and earlier have them"});
}

bool TBPGFileIterator::BeforeFirstIteration() {
  const TExpanded file = TryOrEndLoop(u"Error Expanding File Spec : ",
                                      [&] { return ExpandText(FBPGFile).Changed(StripQuotes); });
  SetItems(TryOrEndLoop(Concat({u"Error while reading BPG File \"", file.Shown(), u"\": "}),
                        [&] { return ReadProjectGroup(file.Value); }));
  return true;
}

void ProjectGroupPage(PageBuilder& p) {
  p.FileEdit(u"BPGFile", u"Select File", u"BPG Files(*.bpg)|*.bpg").Caption = u"BPG file :";
  p.VariableList(u"Variable", u"Variable :");
}

}  // namespace Orvane::Delphi
