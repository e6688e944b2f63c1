#pragma once

#include "Core/Variables/ValueTraits.h"
#include "Runtime/CommandLine.h"
#include "Runtime/ShellPlace.h"

#include <variant>

namespace Orvane {

// A place in a command that is being put together, for the names of files. Others have chosen them: they mustn't add
// arguments, nor commands. What people have written around them stays as it is.
class TCommandPlace {
public:
  explicit TCommandPlace(bool isForShell) {
    if (isForShell) FPlace = TShellPlace();
  }
  void Read(TextView text) {
    std::visit([&](auto& place) { place.Read(text); }, FPlace);
  }
  bool IsQuoted() const {
    return std::visit([](auto& place) { return place.IsQuoted(); }, FPlace);
  }
  // The value as it must be written here.
  Text Fit(const Text& value, TFileNames names, bool isOfFileSet) const;

private:
  std::variant<TCommandLinePlace, TShellPlace> FPlace;
};

}  // namespace Orvane
