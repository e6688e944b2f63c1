#pragma once

#include "Core/Actions/Packages/PackageLoadContext.h"
#include "Core/Actions/Packages/PackageLoader.h"
#include "Runtime/Encoding.h"
#include "Runtime/FileSystem.h"

namespace Orvane {

inline void LoadAllPackages() {
  static const bool once = [] {
    for (auto& entry : FileSystem::List(FromUtf8(PACKAGES_DIR), u"*.bpl"))
      CorePackageLoaderService()->LoadPackage(Concat({FromUtf8(PACKAGES_DIR "/"), entry.Name}),
                                              TPackageLoadContext(true));
    return true;
  }();
  (void)once;
}

}  // namespace Orvane
