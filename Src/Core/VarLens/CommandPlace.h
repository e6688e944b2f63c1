#pragma once

#include "Core/Variables/Expanded.h"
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
  // Where the value of a variable begins that stands here. Between quotes it is a text of its own, and may be a command
  // for another program.
  TCommandPlace OfValue() const;
  // The value as it must be written here, between the rest of the text.
  Text Fit(const Text& value, TFileNames names, bool isOfFileSet, const TExpanded& before, TextView behind) const;

private:
  bool IsForShell() const { return std::holds_alternative<TShellPlace>(FPlace); }

  bool FIsInText = false;  // which stands between quotes
  std::variant<TCommandLinePlace, TShellPlace> FPlace;
};

}  // namespace Orvane
