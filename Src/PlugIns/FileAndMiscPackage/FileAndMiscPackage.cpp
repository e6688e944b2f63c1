#include "Core/Actions/Packages/PackageExports.h"
#include "PlugIns/FileAndMiscPackage/Files/Checksums.h"
#include "PlugIns/FileAndMiscPackage/Files/CompareFiles.h"
#include "PlugIns/FileAndMiscPackage/Files/CopyFiles.h"
#include "PlugIns/FileAndMiscPackage/Files/CopyFileSet.h"
#include "PlugIns/FileAndMiscPackage/Files/DeleteFiles.h"
#include "PlugIns/FileAndMiscPackage/Files/Directories.h"
#include "PlugIns/FileAndMiscPackage/Files/FileAttributes.h"
#include "PlugIns/FileAndMiscPackage/Files/FileEditors.h"
#include "PlugIns/FileAndMiscPackage/Files/FileQueries.h"
#include "PlugIns/FileAndMiscPackage/Iterators/FileIterators.h"
#include "PlugIns/FileAndMiscPackage/Programs/RunProgram.h"

// Designers show categories and actions in this order.
void PMRegister(const Orvane::TPackageLoadContext& context) {
  using namespace Orvane;
  using namespace Orvane::Files;
  constexpr TextView files = u"Files & Directories", iterators = u"Iterators", windows = u"Windows OS";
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
      {files, ActionClass<TTouchFilesAction>, u"HTOUCHFILES", {Page<TouchFilesPage>}},
      {windows, ActionClass<TRunProgramAction>, u"HEXECUTEPROG"},
      {windows, ActionClass<TRunDosCMDAction>, u"HRUNDOS"},
      {files, ActionClass<TConcatAction>, u"HCONCAT", {Page<ConcatFilesPage>}},
      {u"Disk Management", ActionClass<TDiskInfoAction>, u"HDISKSPACE", {Page<DiskInfoPage>}},
      {files, ActionClass<TRenameDirAction>, u"HRENAMEFILE", {Page<RenameDirectoryPage>}},
      {files, ActionClass<TPMGetFileSizeAction>, u"FILESIZE", {Page<FileSizePage>}},
      {files, ActionClass<TPMFileCRCAction>, u"CRC32", {Page<TPMFileCRCAction::BuildPage>}},
      {files, ActionClass<TPMFileMD5Action>, u"MD5", {Page<TPMFileMD5Action::BuildPage>}},
      {files, ActionClass<TFileHashAction>, u"FILEHASH", {Page<FileHashPage>}},
      {files, ActionClass<TPMFileCompareAction>, u"FILECOMPARE", {Page<FileComparePage>}},
      {u"File Sets", ActionClass<TPMFileSetCopyMoveAction>, u"FILESETCOPY", {Page<CopyFileSetPage>}},
  });
  if (!context.GetIsIDE()) return;
  RegisterFileEditors();
  RegisterRunProgramEditors();
}
