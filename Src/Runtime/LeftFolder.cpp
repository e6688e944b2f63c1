#include "Runtime/LeftFolder.h"

#include <fcntl.h>
#include <unistd.h>

namespace Orvane {

TLeftFolder::TLeftFolder() : FPath(getcwd(nullptr, 0), std::free), FHandle(open(".", O_PATH | O_CLOEXEC)) {}

TLeftFolder::~TLeftFolder() {
  // By its path first: the script may have made the folder anew.
  [[maybe_unused]] const bool isBack = (FPath && chdir(FPath.get()) == 0) || fchdir(FHandle) == 0;
  close(FHandle);
}

}  // namespace Orvane
