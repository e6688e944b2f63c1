#pragma once

#include <cstdlib>
#include <memory>

namespace Orvane {

// The folder that a script leaves. The thread that ends this object is back there, with all that share its folder.
class TLeftFolder {
public:
  TLeftFolder();
  TLeftFolder(const TLeftFolder&) = delete;
  ~TLeftFolder();
  bool HasWayBack() const { return FHandle >= 0; }

private:
  const std::unique_ptr<char, decltype(&std::free)> FPath;
  const int FHandle;
};

}  // namespace Orvane
