#include "Core/Actions/Packages/PackageExports.h"
#include "Core/Serialization/SerializationRegistry.h"
#include "PlugIns/DelphiPackage/Compiler/CompilerOptions.h"

// Designers show categories and actions in this order.
void PMRegister(const Orvane::TPackageLoadContext& context) {
  using namespace Orvane;
  TSerializationRegistry::RegisterClass<Delphi::TDelphiCompilerOptions>();
  context.RegisterActions({});
}
