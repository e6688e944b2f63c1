#pragma once

#include "Core/Actions/Action.h"
#include "Forms/PropertyPage.h"

namespace Orvane::Files {

// The base of actions that make something of a list of texts, from a file or from their settings, for a variable.
class TTextListAction : public TPMAction {
public:
  static void Describe(ClassBuilder<TTextListAction>& c);
  TTextListAction() { SetExpandActionLogTitle(false); }  // it names the variable as "%Name%"

protected:
  bool FUseFile = false, FExpandVars = true;
  Text FFileName, FSourceText;
  TVariableName FOutVariable;
};

enum class TPMLine { tlFirst, tlIndex, tlLast };
inline void Describe(EnumBuilder<TPMLine>& e) { e.Members(u"tlFirst tlIndex tlLast"); }
enum class TPMLineSep { tlsCRLF, tlsCR, tlsLF, tlsTab, tlsCustom };
inline void Describe(EnumBuilder<TPMLineSep>& e) { e.Members(u"tlsCRLF tlsCR tlsLF tlsTab tlsCustom"); }

class TPMTextGetLineAction : public TTextListAction {
public:
  static void Describe(ClassBuilder<TPMTextGetLineAction>& c);
  Text GetFormattedDescription() const override;
  bool Execute() override;

private:
  Text GetPosition() const;
  Text GetSeparator() const;
  Text LoadSource();

  TPMLine FLineToGet = TPMLine::tlFirst;
  int32_t FLineIndex = 0;
  TPMLineSep FLineSepType = TPMLineSep::tlsCRLF;
  char16_t FCustomLineSepChar = u',';
};
void GetTextAtIndexPage(PageBuilder& p);

enum class TPMSortType { stNatural, stASCII, stASCIICaseSensitive, stRandom };
inline void Describe(EnumBuilder<TPMSortType>& e) {
  e.Members(u"stNatural stASCII stASCIICaseSensitive stRandom");
}

class TPMSortAction : public TTextListAction {
public:
  static void Describe(ClassBuilder<TPMSortAction>& c);
  Text GetFormattedDescription() const override;
  bool Execute() override;

private:
  Text GetSortText() const;
  void Sort(std::vector<TextView>& lines) const;

  TPMSortType FSortType = TPMSortType::stNatural;
  bool FAscending = true;
};
void SortTextPage(PageBuilder& p);

}  // namespace Orvane::Files
