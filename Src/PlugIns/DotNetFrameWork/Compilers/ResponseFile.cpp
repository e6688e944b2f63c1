#include "PlugIns/DotNetFrameWork/Compilers/ResponseFile.h"

#include "Core/Utils/Files/ToolFile.h"
#include "Core/Utils/Strings/StringQuotes.h"
#include "Runtime/CommandLine.h"
#include "Runtime/FileSystem.h"
#include "Runtime/Numbers.h"
#include "Runtime/Path.h"

#include <algorithm>

namespace Orvane::DotNet {

std::vector<Text> SplitList(TextView list, TextView separators) {
  const Text ends = Concat({separators, CrLf});
  std::vector<Text> entries;
  while (!list.empty()) {
    const size_t end = std::min(list.find_first_of(ends), list.size());
    if (const TextView entry = Trim(list.substr(0, end)); !entry.empty()) entries.emplace_back(entry);
    list.remove_prefix(std::min(end + 1, list.size()));
  }
  return entries;
}

Text ManifestName(const Text& rootNamespace, const Text& file, const Text& projectFolder) {
  Text name = Path::Relative(Path::Absolute(file, projectFolder), projectFolder);
  if (Path::IsAbsolute(name) || name.starts_with(u"..")) name = Path::Name(name);
  std::ranges::replace_if(name, Path::IsSeparator, u'.');
  return rootNamespace.empty() ? name : Concat({rootNamespace, u".", name});
}

TResponseFile::TResponseFile(const TPMAction& action, const TCompilation& job,
                             std::vector<TFileForCompiler>& writtenFiles)
    : FAction(action), FFolder(job.Folder), FHoldsSecrets(job.HoldsSecrets), FWrittenFiles(writtenFiles) {}

Text TResponseFile::Expand(TextView setting, const Text& value) {
  const TExpanded expanded = FAction.Expand(setting, Text(Trim(value)));
  FHoldsSecrets |= expanded.IsSecret();
  return expanded.Value;
}

void TResponseFile::AddSwitches(std::initializer_list<std::pair<TextView, bool>> switches) {
  for (auto& [name, isOn] : switches)
    if (isOn) Add(name);
}

void TResponseFile::AddOption(TextView option, TextView setting, const Text& value) {
  AddValue(option, setting, Expand(setting, value));
}

void TResponseFile::AddPath(TextView option, TextView setting, const Text& path) {
  AddValue(option, setting, PathForProgram(StripQuotes(Expand(setting, path))));
}

void TResponseFile::AddTexts(TextView option, TextView setting, const Text& lines, TextView separator) {
  AddValue(option, setting, Join(SplitList(Expand(setting, lines), {}), separator));
}

// The compiler takes another line, or what follows a blank, for another option.
void TResponseFile::AddValue(TextView option, TextView setting, const Text& value) {
  if (value.empty()) return;
  if (value.find_first_of(CrLf) != Text::npos) Fail(setting, u" can't have several lines");
  Add(Concat({option, u":", QuoteUnlessOneArgument(value)}));
}

void TResponseFile::AddPathList(TextView option, TextView setting, const Text& paths) {
  std::vector<Text> quoted;  // each by itself: quotes around them all would make one of them
  for (const Text& path : SplitList(Expand(setting, paths), u";,"))
    quoted.push_back(DoubleQuoteString(PathForProgram(path), true));
  if (!quoted.empty()) Add(Concat({option, u":", Join(quoted, u",")}));
}

void TResponseFile::AddPaths(TextView option, TextView setting, const Text& paths) {
  for (const Text& path : SplitList(Expand(setting, paths), u";,")) AddFile(Concat({option, u":"}), path);
}

void TResponseFile::AddFile(TextView option, const Text& path) {
  Add(Concat({option, DoubleQuoteString(PathForProgram(path), true)}));
}

void TResponseFile::AddResources(TextView option, const std::vector<TManagedResource>& resources) {
  for (auto& [file, name] : resources)
    Add(Concat({option, u":", DoubleQuoteString(PathForProgram(file), true), name.empty() ? u"" : u",",
                DoubleQuoteString(name, true)}));
}

TExpanded TResponseFile::Save() {
  TExpanded path = FFolder;
  path.Append(Path::Name(SaveBeside(u"pmresp.rsp", FLines, u"Could not create the response file: ")));
  return path;
}

// The first of "pmresp.rsp", "pmresp2.rsp" and so on that isn't the file of a compiler at work.
TFileForCompiler TResponseFile::ChooseFile(TextView name) const {
  const Text extension = Path::Extension(name), path = FFolder.Value + Path::ChangeExtension(name, {});
  TFileForCompiler file{path + extension, std::make_unique<TNamedMutex>()};
  for (int number = 2; !file.Name->TryAcquire(FileSystem::Canonical(file.Path), 0); number++)
    file.Path = Concat({path, IntToText(number), extension});
  return file;
}

// Without a byte-order mark, old compilers read the text in the ANSI code page.
Text TResponseFile::SaveBeside(TextView name, const std::vector<Text>& lines, TextView complaint) {
  TFileForCompiler file = ChooseFile(name);
  const Text path = file.Path;
  const Bytes content = Bytes(TEncoding::Utf8().Preamble()) + ToUtf8(Join(lines, CrLf) + Text(CrLf));
  try {
    SaveToolFile(path, content, FHoldsSecrets);
  } catch (const Exception&) {
    Fail(complaint, FFolder, Path::Name(path));
  }
  FWrittenFiles.push_back(std::move(file));
  return path;
}

// ---- What all languages have ----

namespace {

Text RecursionOf(const TCompilerOptions& options) {
  const Text &folder = options.RecurseDir, &files = options.RecurseFiles;
  const bool areApart = !folder.empty() && !files.empty() && !Path::IsSeparator(folder.back()) &&
                        !Path::IsSeparator(files.front());
  return Concat({folder, areApart ? u"\\" : u"", files});
}

}  // namespace

void AddCommonOptions(TResponseFile& file, const TCompilation& job, TextView defineSeparator) {
  constexpr TextView targets[] = {u"/target:exe", u"/target:library", u"/target:module", u"/target:winexe"};
  const TCompilerOptions& o = job.Options;
  file.Add(targets[size_t(o.Target)]);
  file.AddSwitches({{u"/optimize", o.Optimize}});
  file.AddPathList(u"/addmodule", u"Modules", o.Modules);
  for (const Text& reference : job.References) file.AddFile(u"/reference:", reference);
  file.AddSwitches({{u"/nologo", o.NoLogo},
                    {u"/debug:full", o.Debug == TDotNetDebugOptions::DebugFull},
                    {u"/debug:pdbonly", o.Debug == TDotNetDebugOptions::DebugPDBOnly}});
  file.AddTexts(u"/nowarn", u"No warnings", o.SupressWarnings, u",");
  file.AddSwitches({{u"/warnaserror+", o.WarnAsError}});
  file.AddTexts(u"/define", u"Define Preprocessor Symbols", o.Defines, defineSeparator);
  file.AddResources(u"/linkresource", job.LinkedResources);
  file.AddResources(u"/resource", job.Resources);
  if (o.Target == TDotNetTarget::Lib || o.Target == TDotNetTarget::Module)
    file.AddOption(u"/baseaddress", u"Base Address", o.BaseAddress);
  file.AddOption(u"/codepage", u"Code Page", o.CodePage);
  file.AddOption(u"/main", u"Main Class", o.MainClass);
  file.AddPath(u"/out", u"Output File", o.OutputFile);
  file.AddPath(u"/recurse", u"Recurse Directory", RecursionOf(o));
  file.AddSwitches({{u"/utf8output", o.OutputInUTF8}});
  for (const Text& source : job.Files) file.AddFile({}, source);
}

}  // namespace Orvane::DotNet
