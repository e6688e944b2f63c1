#include "Core/Actions/Packages/PackageExports.h"
#include "PlugIns/FileAndMiscPackage/Files/DeleteFiles.h"
#include "PlugIns/FileAndMiscPackage/Programs/RunProgram.h"
#include "PlugIns/FileAndMiscPackage/Settings/IniFiles.h"
#include "PlugIns/FileAndMiscPackage/Settings/LogVariables.h"
#include "PlugIns/FileAndMiscPackage/Settings/Registry.h"
#include "PlugIns/FileAndMiscPackage/Settings/ReplaceVariables.h"
#include "PlugIns/FileAndMiscPackage/Settings/SaveVariables.h"
#include "PlugIns/FileAndMiscPackage/Texts/FileVersion.h"
#include "PlugIns/FileAndMiscPackage/Texts/FindText.h"
#include "PlugIns/FileAndMiscPackage/Texts/ReplaceText.h"
#include "PlugIns/FileAndMiscPackage/Texts/TextFiles.h"
#include "PlugIns/FileAndMiscPackage/Texts/TextIterators.h"
#include "PlugIns/FileAndMiscPackage/Texts/TextLists.h"

// Designers show categories and actions in this order.
void PMRegister(const Orvane::TPackageLoadContext& context) {
  using namespace Orvane;
  using namespace Orvane::Files;
  constexpr TextView files = u"Files & Directories", settings = u"Registry & Ini", iterators = u"Iterators";
  constexpr TextView variables = u"Variables", misc = u"Misc";
  context.RegisterActions({
      {files, ActionClass<TDeleteFilesAction>, u"HDELETE_FILE", {Page<DeleteFilesPage>}},
      {files, ActionClass<TCleanDirectoryAction>, u"HDELETE_DIR", {Page<CleanDirectoryPage>}},
      {settings, ActionClass<TReadIniFileAction>, u"HREADINI", {Page<ReadIniFilePage>}},
      {settings, ActionClass<TWriteIniFileAction>, u"HWRITEINI", {Page<WriteIniFilePage>}},
      {settings, ActionClass<TEraseIniFileSectionAction>, u"HWRITEINI", {Page<EraseIniFileSectionPage>}},
      {u"Windows OS", ActionClass<TRunProgramAction>, u"HEXECUTEPROG"},
      {u"Windows OS", ActionClass<TRunDosCMDAction>, u"HRUNDOS"},
      {settings, ActionClass<TReadRegValueAction>, u"PMREADREG", {Page<ReadRegistryValuePage>}},
      {settings, ActionClass<TSetRegValueAction>, u"PMSETREG", {Page<SetRegistryValuePage>}},
      {settings, ActionClass<TDeleteRegValueAction>, u"PMDELREG", {Page<DeleteRegistryValuePage>}},
      {files, ActionClass<TPMCreateTextFileAction>, u"HCREATEFILE", {Page<CreateTextFilePage>}},
      {files, ActionClass<TPMWriteToTextFileAction>, u"WRITETOTEXTFILE", {Page<WriteToTextFilePage>}},
      {files, ActionClass<TPMReadTextFileAction>, u"READTEXTFILE", {Page<ReadTextFilePage>}},
      {iterators, ActionClass<TReadTextFileIterator>, u"READTEXTFILEITERATOR", {Page<TextFileIteratorPage>}},
      {iterators, ActionClass<TIniFileIterator>, u"INIFILEITERATOR", {Page<IniFileIteratorPage>}},
      {files, ActionClass<TPMExtractFileVerInfoAction>, u"EXTRACTFILEINFO", {Page<FileVersionPage>}},
      {iterators, ActionClass<TPMListIterator>, u"LISTITERATOR", {Page<ListIteratorPage>, Page<ListSeparatorPage>}},
      {files, ActionClass<TTextReplaceAction>, u"TEXTREPLACE", {Page<ReplaceTextPage>}},
      {variables, ActionClass<TPMVariablesSaveAction>, u"SAVEVARTOINI",
       {Page<SaveVariablesPage>, Page<SaveVariablesOptionsPage>}},
      {variables, ActionClass<TPMVariablesLoadAction>, u"LOADVARFROMINI",
       {Page<LoadVariablesPage>, Page<LoadVariablesOptionsPage>}},
      {misc, ActionClass<TPMTextFindAction>, u"TEXTFIND",
       {Page<FindTextPage>, Page<FindTextReplacePage>, Page<FindTextBehaviourPage>}},
      {variables, ActionClass<TPMLogVariablesAction>, u"LOGVARIABLEVALS", {Page<LogVariablesPage>}},
      {variables, ActionClass<TPMReplaceVariablesAction>, u"REPLACEVARS", {Page<ReplaceVariablesPage>}},
      {misc, ActionClass<TPMSortAction>, u"HSORT", {Page<SortTextPage>}},
      {misc, ActionClass<TPMTextGetLineAction>, u"HSORT", {Page<GetTextAtIndexPage>}},
  });
  if (!context.GetIsIDE()) return;
  RegisterIniFileEditors();
  RegisterRegistryEditors();
  RegisterRunProgramEditors();
}
