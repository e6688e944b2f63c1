#include "Core/Actions/Packages/PackageExports.h"
#include "Core/Scripting/ScriptingService.h"
#include "PlugIns/FileAndMiscPackage/Files/Checksums.h"
#include "PlugIns/FileAndMiscPackage/Files/CompareFiles.h"
#include "PlugIns/FileAndMiscPackage/Files/CopyFiles.h"
#include "PlugIns/FileAndMiscPackage/Files/CopyFileSet.h"
#include "PlugIns/FileAndMiscPackage/Files/DeleteFiles.h"
#include "PlugIns/FileAndMiscPackage/Files/Directories.h"
#include "PlugIns/FileAndMiscPackage/Files/FileAttributes.h"
#include "PlugIns/FileAndMiscPackage/Files/FileEditors.h"
#include "PlugIns/FileAndMiscPackage/Files/FileQueries.h"
#include "PlugIns/FileAndMiscPackage/Images/ChangeImages.h"
#include "PlugIns/FileAndMiscPackage/Iterators/FileIterators.h"
#include "PlugIns/FileAndMiscPackage/Misc/DateTimes.h"
#include "PlugIns/FileAndMiscPackage/Misc/MutexAction.h"
#include "PlugIns/FileAndMiscPackage/Misc/RandomNumber.h"
#include "PlugIns/FileAndMiscPackage/Misc/RunScript.h"
#include "PlugIns/FileAndMiscPackage/Programs/Robocopy.h"
#include "PlugIns/FileAndMiscPackage/Programs/RobocopyPages.h"
#include "PlugIns/FileAndMiscPackage/Programs/RunProgram.h"
#include "PlugIns/FileAndMiscPackage/Programs/ShellActions.h"
#include "PlugIns/FileAndMiscPackage/Programs/XCopy.h"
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

namespace {

void RegisterScriptNames() {
  using namespace Orvane;
  TCoreScriptingService& scripts = CoreScriptingService();
  scripts.RegisterEnumConstants<Files::TPMListSeparator>();
  scripts.RegisterEnumConstants<Files::TRegValueType>();
  const EnumInfo& roots = EnumInfo::Of<TRegistryRoot>();
  for (int i = 0; i < roots.Count(); i++)
    scripts.RegisterConstant(roots.NameOf(i), int64_t(NumberOf(TRegistryRoot(i))));
}

}  // namespace

// Designers show categories and actions in this order.
void PMRegister(const Orvane::TPackageLoadContext& context) {
  using namespace Orvane;
  using namespace Orvane::Files;
  constexpr TextView files = u"Files & Directories", iterators = u"Iterators", settings = u"Registry & Ini";
  constexpr TextView windows = u"Windows OS", variables = u"Variables", misc = u"Misc";
  context.RegisterActions({
      {files, ActionClass<TFileExistsAction>, u"HCHECKFILE", {Page<FileExistsPage>}},
      {files, ActionClass<TCreateDirectoryAction>, u"HCREATE_DIR", {Page<CreateDirectoryPage>}},
      {files, ActionClass<TDeleteDirectoryAction>, u"HDELETE_DIR", {Page<DeleteDirectoryPage>}},
      {files, ActionClass<TPMMoveDirectoryAction>, u"HMOVEDIR", {Page<MoveDirectoryPage>}},
      {files, ActionClass<TCleanDirectoryAction>, u"HDELETE_DIR", {Page<CleanDirectoryPage>}},
      {files, ActionClass<TDeleteFilesAction>, u"HDELETE_FILE", {Page<DeleteFilesPage>}},
      {files, ActionClass<TCopyFilesAction>, u"HCOPYFILES", {Page<CopyFilesPage>}},
      {files, ActionClass<TMoveFilesAction>, u"HMOVEFILES", {Page<MoveFilesPage>}},
      {files, ActionClass<TSetFileAttributesAction>, u"HSETFILEATTRIB", {Page<SetFileAttributesPage>}},
      {iterators, ActionClass<TFileIterator>, u"HFILEITERATOR", {Page<FileIteratorPage>}},
      {iterators, ActionClass<TFolderIterator>, u"FOLDERITERATOR", {Page<FolderIteratorPage>}},
      {settings, ActionClass<TReadIniFileAction>, u"HREADINI", {Page<ReadIniFilePage>}},
      {settings, ActionClass<TWriteIniFileAction>, u"HWRITEINI", {Page<WriteIniFilePage>}},
      {settings, ActionClass<TEraseIniFileSectionAction>, u"HWRITEINI", {Page<EraseIniFileSectionPage>}},
      {misc, ActionClass<TPMScriptAction>, u"SCRIPTACTION"},
      {files, ActionClass<TTouchFilesAction>, u"HTOUCHFILES", {Page<TouchFilesPage>}},
      {windows, ActionClass<TRunProgramAction>, u"HEXECUTEPROG", {Page<RunProgramPage>}},
      {windows,
       ActionClass<TRunDosCMDAction>,
       u"HRUNDOS",
       {Page<RunDosCommandPage>, Page<RunDosCommandReadMePage>}},
      {files, ActionClass<TConcatAction>, u"HCONCAT", {Page<ConcatFilesPage>}},
      {u"Disk Management", ActionClass<TDiskInfoAction>, u"HDISKSPACE", {Page<DiskInfoPage>}},
      {misc, ActionClass<TDateTimeAction>, u"HDATETIME", {Page<DateTimePage>}},
      {misc, ActionClass<TDateDiffAction>, u"HDATETIME", {Page<DateDifferencePage>}},
      {settings, ActionClass<TReadRegValueAction>, u"PMREADREG", {Page<ReadRegistryValuePage>}},
      {settings, ActionClass<TSetRegValueAction>, u"PMSETREG", {Page<SetRegistryValuePage>}},
      {settings, ActionClass<TDeleteRegValueAction>, u"PMDELREG", {Page<DeleteRegistryValuePage>}},
      {files, ActionClass<TRenameDirAction>, u"HRENAMEFILE", {Page<RenameDirectoryPage>}},
      {files, ActionClass<TPMCreateTextFileAction>, u"HCREATEFILE", {Page<CreateTextFilePage>}},
      {files, ActionClass<TPMWriteToTextFileAction>, u"WRITETOTEXTFILE", {Page<WriteToTextFilePage>}},
      {files, ActionClass<TPMGetFileSizeAction>, u"FILESIZE", {Page<FileSizePage>}},
      {windows, ActionClass<TPMIfCOMClassRegistered>, u"HIFCOMREG", {Page<IfComponentRegisteredPage>}},
      {files,
       ActionClass<TPMXCopyAction>,
       u"HXCOPY",
       {Page<XCopyPage>, Page<XCopyOptionsPage>, Page<XCopyAttributesPage>, Page<XCopyExclusionsPage>}},
      {files,
       ActionClass<TPMRobocopyCopyAction>,
       u"ROBOCOPYICON",
       {Page<RobocopyPage>, Page<RobocopyCopyOptionsPage>, Page<RobocopyIncludePage>, Page<RobocopyExcludePage>,
        Page<RobocopyIncludeFilesPage>, Page<RobocopyExcludeFilesPage>, Page<RobocopyExcludeFoldersPage>,
        Page<RobocopyLogPage>}},
      {files,
       ActionClass<TPMRobocopyJobAction>,
       u"ROBOCOPYJOB",
       {Page<RobocopyPage>, Page<RobocopyJobFilesPage>, Page<RobocopyLogPage>}},
      {files,
       ActionClass<TPMRobocopyMoveAction>,
       u"ROBOCOPYMOVE",
       {Page<RobocopyPage>, Page<RobocopyMoveOptionsPage>, Page<RobocopyIncludePage>, Page<RobocopyExcludePage>,
        Page<RobocopyIncludeFilesPage>, Page<RobocopyExcludeFilesPage>, Page<RobocopyExcludeFoldersPage>,
        Page<RobocopyLogPage>}},
      {files,
       ActionClass<TPMRobocopyMirrorAction>,
       u"ROBOCOPYMIRROR",
       {Page<RobocopyPage>, Page<RobocopyIncludePage>, Page<RobocopyExcludePage>, Page<RobocopyIncludeFilesPage>,
        Page<RobocopyExcludeFilesPage>, Page<RobocopyExcludeFoldersPage>, Page<RobocopyMirrorOptionsPage>,
        Page<RobocopyLogPage>}},
      {files, ActionClass<TPMReadTextFileAction>, u"READTEXTFILE", {Page<ReadTextFilePage>}},
      {iterators, ActionClass<TReadTextFileIterator>, u"READTEXTFILEITERATOR", {Page<TextFileIteratorPage>}},
      {iterators, ActionClass<TIniFileIterator>, u"INIFILEITERATOR", {Page<IniFileIteratorPage>}},
      {files, ActionClass<TPMExtractFileVerInfoAction>, u"EXTRACTFILEINFO", {Page<FileVersionPage>}},
      {iterators,
       ActionClass<TPMListIterator>,
       u"LISTITERATOR",
       {Page<ListIteratorPage>, Page<ListSeparatorPage>}},
      {files, ActionClass<TPMFileCRCAction>, u"CRC32", {Page<TPMFileCRCAction::BuildPage>}},
      {files, ActionClass<TPMFileMD5Action>, u"MD5", {Page<TPMFileMD5Action::BuildPage>}},
      {files, ActionClass<TFileHashAction>, u"FILEHASH", {Page<FileHashPage>}},
      {windows, ActionClass<TPMShellExecute>, u"HSHELLEXECUTE", {Page<ShellExecutePage>}},
      {files, ActionClass<TTextReplaceAction>, u"TEXTREPLACE", {Page<ReplaceTextPage>}},
      {variables,
       ActionClass<TPMVariablesSaveAction>,
       u"SAVEVARTOINI",
       {Page<SaveVariablesPage>, Page<SaveVariablesOptionsPage>}},
      {variables,
       ActionClass<TPMVariablesLoadAction>,
       u"LOADVARFROMINI",
       {Page<LoadVariablesPage>, Page<LoadVariablesOptionsPage>}},
      {misc,
       ActionClass<TPMTextFindAction>,
       u"TEXTFIND",
       {Page<FindTextPage>, Page<FindTextReplacePage>, Page<FindTextBehaviourPage>}},
      {files, ActionClass<TPMFileCompareAction>, u"FILECOMPARE", {Page<FileComparePage>}},
      {variables, ActionClass<TPMLogVariablesAction>, u"LOGVARIABLEVALS", {Page<LogVariablesPage>}},
      {windows, ActionClass<TPMCloseProcessAction>, u"CLOSEPROCESS", {Page<CloseProcessPage>}},
      {u"File Sets", ActionClass<TPMFileSetCopyMoveAction>, u"FILESETCOPY", {Page<CopyFileSetPage>}},
      {variables, ActionClass<TPMReplaceVariablesAction>, u"REPLACEVARS", {Page<ReplaceVariablesPage>}},
      {misc, ActionClass<TPMRandomNumberAction>, u"FILESIZE", {Page<RandomNumberPage>}},
      {misc, ActionClass<TPMSortAction>, u"HSORT", {Page<SortTextPage>}},
      {misc, ActionClass<TPMTextGetLineAction>, u"HSORT", {Page<GetTextAtIndexPage>}},
      {misc,
       ActionClass<TPMImagesAction>,
       u"IMAGEACTION",
       {Page<ImageSourcePage>, Page<ImageOutputPage>, Page<ImageRotationPage>, Page<ImageSizePage>}},
      {misc,
       ActionClass<TPMJPEGLosslessTransformAction>,
       u"IMAGEACTION",
       {Page<JpegFilesPage>, Page<JpegTransformPage>}},
      {misc, ActionClass<TPMMutexAction>, u"MUTEXACTION", {Page<MutexPage>}},
  });
  RegisterRobocopyOptions();
  RegisterScriptNames();
  if (!context.GetIsIDE()) return;
  RegisterFileEditors();
  RegisterIniFileEditors();
  RegisterRegistryEditors();
  RegisterRunProgramEditors();
  OptionsService()->RegisterOptionPages(u"Archivers", u"Robocopy", {OptionPage<RobocopyOptionsPage>});
}
