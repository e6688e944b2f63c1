#pragma once

#include "Core/Actions/ItemIterator.h"
#include "Forms/PropertyPage.h"

namespace Orvane::Files {

// Runs its children for each line of a file.
class TReadTextFileIterator : public TItemIterator {
public:
  static void Describe(ClassBuilder<TReadTextFileIterator>& c);

protected:
  bool BeforeFirstIteration() override;

private:
  Text FTextFileName;
};
void TextFileIteratorPage(PageBuilder& p);

enum class TIniIteratorMode { iiSections, iiValues };
inline void Describe(EnumBuilder<TIniIteratorMode>& e) { e.Members(u"iiSections iiValues"); }

// Runs its children for each section of an ini file, or for each value of one section.
class TIniFileIterator : public TItemIterator {
public:
  static void Describe(ClassBuilder<TIniFileIterator>& c);
  TIniFileIterator() { SetVariableNotCompulsory(true); }  // it has variables of its own

protected:
  bool BeforeFirstIteration() override;
  Variant GetCurrentValue() override;

private:
  bool IteratesValues() const { return FIteratorMode == TIniIteratorMode::iiValues; }
  std::vector<Text> ReadItems(const Text& file);

  Text FIniFilename, FSectionName;
  TIniIteratorMode FIteratorMode = TIniIteratorMode::iiSections;
  TVariableName FSectionsVar, FNameVariable, FValueVariable;
};
void IniFileIteratorPage(PageBuilder& p);

enum class TPMListSeparator { lsCRLF, lsTab, lsCharacter };
inline void Describe(EnumBuilder<TPMListSeparator>& e) { e.Members(u"lsCRLF lsTab lsCharacter"); }

// Runs its children for each text of a list.
class TPMListIterator : public TItemIterator {
public:
  static void Describe(ClassBuilder<TPMListIterator>& c);
  Text GetFormattedDescription() const override;

protected:
  bool BeforeFirstIteration() override;
  TValueTraits GetValueTraits() const override { return FTraits; }

private:
  std::vector<Text> ReadItems();

  TValueTraits FTraits;  // of the whole list
  TStrings FListOfItems;
  bool FSkipBlankLines = true;
  TPMListSeparator FListSeparator = TPMListSeparator::lsCRLF;
  Text FSeparatorChar = u",";
};
void ListIteratorPage(PageBuilder& p);
void ListSeparatorPage(PageBuilder& p);

}  // namespace Orvane::Files
