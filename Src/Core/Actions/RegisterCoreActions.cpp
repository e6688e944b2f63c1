#include "Core/Actions/RegisterCoreActions.h"

#include "Core/Actions/Packages/PackageLoadContext.h"
#include "Core/Utils/HostHooks.h"

namespace Orvane {

void RegisterCoreActions() {
  const IPackageLoadContext context(IsIDE());
  context.RegisterActions({});
}

}  // namespace Orvane
