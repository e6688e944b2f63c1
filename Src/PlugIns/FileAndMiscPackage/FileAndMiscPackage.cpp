#include "Core/Actions/Packages/PackageExports.h"
#include "PlugIns/FileAndMiscPackage/Files/DeleteFiles.h"
#include "PlugIns/FileAndMiscPackage/Programs/RunProgram.h"

// Designers show categories and actions in this order.
void PMRegister(const Orvane::TPackageLoadContext& context) {
  using namespace Orvane;
  using namespace Orvane::Files;
  constexpr TextView files = u"Files & Directories";
  context.RegisterActions({
      {files, ActionClass<TDeleteFilesAction>, u"HDELETE_FILE", {Page<DeleteFilesPage>}},
      {files, ActionClass<TCleanDirectoryAction>, u"HDELETE_DIR", {Page<CleanDirectoryPage>}},
      {u"Windows OS", ActionClass<TRunProgramAction>, u"HEXECUTEPROG"},
      {u"Windows OS", ActionClass<TRunDosCMDAction>, u"HRUNDOS"},
  });
  if (context.GetIsIDE()) RegisterRunProgramEditors();
}
