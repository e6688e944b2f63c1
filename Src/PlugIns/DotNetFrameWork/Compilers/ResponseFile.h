#pragma once

#include "Core/Actions/Action.h"
#include "PlugIns/DotNetFrameWork/Compilers/Compilation.h"
#include "Runtime/FileMutex.h"

#include <memory>

namespace Orvane::DotNet {

// A file that a compiler reads. As long as this object lives, other compilers in the folder get files of
// other names.
struct TFileForCompiler {
  Text Path;
  std::unique_ptr<TNamedMutex> Name;
};

// The options of a compiler, one a line. They stand in a file, as command lines have a limit.
class TResponseFile {
public:
  // The action expands the texts, and fails when it can't expand one of them.
  TResponseFile(const TPMAction& action, const TCompilation& job,
                std::vector<TFileForCompiler>& writtenFiles);

  void Add(TextView line) { FLines.emplace_back(line); }
  void AddSwitches(std::initializer_list<std::pair<TextView, bool>> switches);
  // "/main:App", or nothing when the value is empty.
  void AddOption(TextView option, TextView setting, const Text& value);
  void AddPath(TextView option, TextView setting, const Text& path);
  // Joins the lines of the value by the separator.
  void AddTexts(TextView option, TextView setting, const Text& lines, TextView separator);
  // These take several paths, as SplitList cuts them. The first gives "/lib:a,\"b c\"", the other an option
  // for each.
  void AddPathList(TextView option, TextView setting, const Text& paths);
  void AddPaths(TextView option, TextView setting, const Text& paths);
  void AddFile(TextView option, const Text& path);
  void AddResources(TextView option, const std::vector<TManagedResource>& resources);

  TExpanded Save();  // gives its path
  // For lists that the compiler wants in a file of their own, beside this one.
  Text SaveBeside(TextView name, const std::vector<Text>& lines, TextView complaint);

private:
  Text Expand(TextView setting, const Text& value);
  void AddValue(TextView option, TextView setting, const Text& value);
  TFileForCompiler ChooseFile(TextView name) const;

  const TPMAction& FAction;
  const TExpanded FFolder;
  bool FHoldsSecrets;
  std::vector<TFileForCompiler>& FWrittenFiles;
  std::vector<Text> FLines;
};

// Adds the options that all languages have. The languages differ in the separator of the symbols that they
// define.
void AddCommonOptions(TResponseFile& file, const TCompilation& job, TextView defineSeparator);

// The entries of a list, in which each may also have a line of its own. Blanks around entries and empty
// entries are left out.
std::vector<Text> SplitList(TextView list, TextView separators);

}  // namespace Orvane::DotNet
