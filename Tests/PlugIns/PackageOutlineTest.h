#pragma once

#include "Core/Actions/Packages/PackageLoadContext.h"
#include "Core/Actions/Packages/PackageLoader.h"
#include "Core/OutlinedProject.h"

namespace Orvane {

// Runs outlines with actions of the package, for what needs a whole project: loops, file sets, scripts.
class TPackageOutlineTest : public TOutlineTest {
protected:
  static void SetUpTestSuite() {
    TOutlineTest::SetUpTestSuite();
    CorePackageLoaderService()->LoadPackage(FromUtf8(TEST_PLUGIN_PATH), TPackageLoadContext(true));
  }

  TemporaryFolder FFolder;
};

}  // namespace Orvane
