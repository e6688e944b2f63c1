#include "Core/Actions/Packages/PackageExports.h"

// Designers show categories and actions in this order.
void PMRegister(const Orvane::TPackageLoadContext& context) {
  using namespace Orvane;
  context.RegisterActions({});
}
