#pragma once

#include "Core/Actions/Action.h"
#include "Core/Utils/Files/FileReader.h"
#include "Forms/PropertyPage.h"

namespace Orvane::Files {

// Replaces a text or variables in a file. Newer projects use TPMTextFindAction.
class TTextReplaceAction : public TPMAction {
public:
  static void Describe(ClassBuilder<TTextReplaceAction>& c);
  Text GetFormattedDescription() const override { return GetActionName(); }
  bool Execute() override;

protected:

private:
  struct TWanted {
    Text Search, Replacement;
  };
  void Edit(const TExpanded& file, const TExpanded& newFile);
  TWanted ExpandWanted() const;
  bool MayReplace() const { return FDoRepeat == 0 || FReplaced < FDoRepeat; }

  Text ReplaceInLines(const Text& text, const TWanted& wanted);
  Text ReplaceInLine(TextView line, const TWanted& wanted);
  size_t FindIn(TextView line, TextView search, size_t start) const;
  Text ReplaceByExpression(const Text& text, const TWanted& wanted);
  std::optional<Text> CallOnProcessLine(TextView line);
  std::optional<Text> CallOnFindText(int32_t count, const Text& found, const Text& replacement);

  Text FFilename, FNewFileName, FSearchText, FReplaceText;
  bool FDoReplaceVariables = false, FDoReplaceText = false, FCaseSensitive = true, FWholeWordsOnly = false;
  bool FMatchRegularExpression = false, FFailOnFewReplacements = false, FWriteBOM = true;
  int32_t FDoRepeat = 0, FFailMinimumCount = 1;

  int32_t FFound = 0, FReplaced = 0;  // in this run
};
void ReplaceTextPage(PageBuilder& p);

}  // namespace Orvane::Files
