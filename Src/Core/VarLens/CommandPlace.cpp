#include "Core/VarLens/CommandPlace.h"

#include "Runtime/FileSystem.h"

namespace Orvane {

Text TCommandPlace::Fit(const Text& value, TFileNames names, bool isOfFileSet) const {
  const bool isForShell = std::holds_alternative<TShellPlace>(FPlace);
  // A file set has put its names into quotes already; a shell reads on between double ones.
  if (isOfFileSet && value.starts_with(u'"')) return isForShell ? WithBackslashes(value, u"$`") : value;
  const bool isOneWord = IsQuoted() || names == TFileNames::One || FileSystem::Find(value, false);
  if (isOneWord) return std::visit([&](auto& place) { return place.Fit(value); }, FPlace);
  return isOfFileSet && isForShell && !value.starts_with(u'\'') ? WithBackslashes(value, ShellSigns) : value;
}

}  // namespace Orvane
