#pragma once

#include "Core/Actions/Action.h"
#include "Forms/PropertyPage.h"
#include "PlugIns/ProfessionalPackage/Dictionary.h"

namespace Orvane::Professional {

enum class TSpellCheckSource { scFile, scFileSet, scText };
inline void Describe(EnumBuilder<TSpellCheckSource>& e) { e.Members(u"scFile scFileSet scText"); }

// Looks for words that no dictionary knows: in a file, in those of a set, or in a text.
class TPMSpellCheckAction : public TPMAction {
public:
  static void Describe(ClassBuilder<TPMSpellCheckAction>& c);
  bool Execute() override;

private:
  struct TCheck {
    TDictionary Dictionary;
    TWordList Ignored, Unknown;
    int32_t UnreadFiles = 0;
  };
  void LoadWords(TCheck& check) const;
  void CheckFileSet(TCheck& check);
  void CheckFile(TCheck& check, const TExpanded& file);
  void CheckText(TCheck& check, const Text& text);
  void SaveUnknownWords(TCheck& check, const TExpanded& file);

  TSpellCheckSource FSource = TSpellCheckSource::scFile;
  Text FSourceFile, FSourceFileSet, FSourceText;
  bool FFailIfUnknownWordsFound = true, FWriteUnknownWordsToFile = false;
  Text FUnknownWordFile;
  bool FIgnoreWordsInFile = false, FIgnoreWordsInText = false, FLogUnknownWords = false;
  Text FIgnoreWordsFile, FIgnoreWordsText;
  TWordRules FRules;
  TStrings FDictionaries;
};

void SpellCheckSourcePage(PageBuilder& p);
void SpellCheckOptionsPage(PageBuilder& p);
void SpellCheckDictionariesPage(PageBuilder& p);

}  // namespace Orvane::Professional
