#pragma once

#include "Core/BuiltInActions/DecisionAction.h"
#include "Forms/PropertyPage.h"
#include "Runtime/FileSystem.h"

namespace Orvane::Files {

// Compares two files. A difference fails the action, or decides whether its children run.
class TPMFileCompareAction : public TDecisionAction<TPMAction> {
public:
  static void Describe(ClassBuilder<TPMFileCompareAction>& c);
  Text GetFormattedDescription() const override;
  bool Execute() override;

private:
  bool HaveSameDate(const TFileEntry& a, const TFileEntry& b);
  bool HaveSameSize(const TFileEntry& a, const TFileEntry& b);
  bool HaveSameContent(const TExpanded& a, const TExpanded& b);
  bool Conclude(bool areDifferent);

  Text FFileA, FFileB;
  bool FCompareDate = false, FCompareSize = false, FCompareMD5 = true, FFail = false, FInverted = false;
};
void FileComparePage(PageBuilder& p);

enum class TDestExistsAct { FailIfExists, AppendIfExists, OverwriteIfExists };
inline void Describe(EnumBuilder<TDestExistsAct>& e) {
  e.Members(u"FailIfExists AppendIfExists OverwriteIfExists");
}

// Joins one or two files into a new file, or adds them to the end of a file.
class TConcatAction : public TPMAction {
public:
  static void Describe(ClassBuilder<TConcatAction>& c);
  Text GetFormattedDescription() const override;
  bool Execute() override;

private:
  bool Appends() const { return FDestExistsAction == TDestExistsAct::AppendIfExists; }
  std::vector<TExpanded> ExpandSources();
  void Write(const std::vector<TExpanded>& sources, const TExpanded& target);

  Text FSourceFile1, FSourceFile2, FDestinationFile;
  TDestExistsAct FDestExistsAction = TDestExistsAct::FailIfExists;
};
void ConcatFilesPage(PageBuilder& p);

}  // namespace Orvane::Files
