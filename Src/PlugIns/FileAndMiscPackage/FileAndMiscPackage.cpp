#include "Core/Actions/Packages/PackageExports.h"
#include "PlugIns/FileAndMiscPackage/RunProgram.h"

void PMRegister(const Orvane::TPackageLoadContext& context) {
  using namespace Orvane;
  using namespace Orvane::Files;
  context.RegisterActions({
      {u"Windows OS", ActionClass<TRunProgramAction>, u"HEXECUTEPROG"},
      {u"Windows OS", ActionClass<TRunDosCMDAction>, u"HRUNDOS"},
  });
  if (context.GetIsIDE()) RegisterRunProgramEditors();
}
