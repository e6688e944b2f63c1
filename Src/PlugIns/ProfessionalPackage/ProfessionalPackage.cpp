#include "Core/Actions/Packages/PackageExports.h"
#include "PlugIns/ProfessionalPackage/ExportPackage.h"
#include "PlugIns/ProfessionalPackage/FileDependency.h"
#include "PlugIns/ProfessionalPackage/SpellCheck.h"

void PMRegister(const Orvane::TPackageLoadContext& context) {
  using namespace Orvane;
  using namespace Orvane::Professional;
  context.RegisterActions({
      {u"Files & Directories",
       ActionClass<TFileDependencyAction>,
       u"FILEDEP",
       {Page<DependencyFilesPage>, Page<DependencyDatePage>}},
      {u"Misc",
       ActionClass<TPMSpellCheckAction>,
       u"HSPELL",
       {Page<SpellCheckSourcePage>, Page<SpellCheckOptionsPage>, Page<SpellCheckDictionariesPage>}},
      {u"Misc", ActionClass<TPMTaskbenchEncryptPkgAction>, u"HEXPORTPMAP", {Page<ExportPackagePage>}},
  });
}
