#pragma once

#include "Runtime/Strings.h"

namespace Orvane {

// A file, or the files in a folder that match a pattern, and the folder of a disc that they go to.
struct TFileSelection {
  TFileSelection() = default;
  // Reads what AsString gives; an empty line is an empty selection.
  explicit TFileSelection(TextView line);
  Text AsString() const;

  Text GetRegExprPattern() const;  // files have none, folders at least "*.*"
  Text GetSelection() const { return GenerateSelectionString(Path, GetRegExprPattern()); }
  static Text GenerateSelectionString(TextView path, TextView pattern);  // "C:\Data <*.txt>"

  // Adds the files that there are now, with those that are hidden.
  void ProcessSelection(TStrings& files) const;
  struct TSearch {
    Text Pattern;
    bool Recurses = false, IsRegExpr = false, IncludesHidden = false;
  };
  // Links to folders aren't followed; a folder that can't be read has no files.
  static void ProcessFolder(TStrings& files, TextView folder, const TSearch& search);

  Text Path, Size, RegExprPattern;
  Text Destination = u"\\";
  bool IsFolder = false, Recurse = false, IsRegExpr = false;
};

// A selection and its destination are the key of an entry: both are compared exactly.
class TFileSelectionList {
public:
  TFileSelectionList() = default;
  explicit TFileSelectionList(TextView fileName);
  explicit TFileSelectionList(const TStrings& lines);
  void SaveSelections(TStrings& lines) const;
  void SaveSelectionsToFile(TextView fileName) const;

  TFileSelection& AddSelection(TFileSelection selection) {
    return FSelections.emplace_back(std::move(selection));
  }
  bool DoesSelectionExist(TextView selection, TextView destination) const;
  TFileSelection* FindSelection(TextView selection, TextView destination);  // null: there is none
  void DeleteSelection(TextView selection, TextView destination);

  size_t GetSelectionCount() const { return FSelections.size(); }
  const TFileSelection& GetSelectionAtIndex(size_t index) const;
  auto begin() const { return FSelections.begin(); }
  auto end() const { return FSelections.end(); }

private:
  std::vector<TFileSelection> FSelections;
};

}  // namespace Orvane
