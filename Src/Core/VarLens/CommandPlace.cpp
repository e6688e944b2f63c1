#include "Core/VarLens/CommandPlace.h"

#include "Runtime/FileSystem.h"

namespace Orvane {
namespace {

bool IsPath(const Text& value) { return FileSystem::Find(value, false).has_value(); }

bool IsOneWord(const TExpanded& text) {
  return text.FileNames == TFileNames::One || (text.FileNames == TFileNames::None && IsPlainWord(text.Value));
}

}  // namespace

TCommandPlace TCommandPlace::OfValue() const {
  if (!IsQuoted()) return *this;
  TCommandPlace place(IsForShell());
  place.FIsInText = true;
  return place;
}

Text TCommandPlace::Fit(const Text& value, TFileNames names, bool isOfFileSet, const TExpanded& before,
                        TextView behind) const {
  const auto* shell = std::get_if<TShellPlace>(&FPlace);
  // A file set has put its names into quotes already; a shell reads on between double ones.
  if (isOfFileSet && value.starts_with(u'"')) return shell ? shell->FitQuoted(value) : value;
  // A text between quotes may be a message, which needs no quotes around names, or a command for another program.
  const bool isOneWord = FIsInText ? !IsOneWord(before) && IsPath(value) : names == TFileNames::One || IsPath(value);
  if (IsQuoted() || isOneWord)
    return shell ? shell->Fit(value) : std::get<TCommandLinePlace>(FPlace).Fit(value, behind.starts_with(u'"'));
  return isOfFileSet && shell && !value.starts_with(u'\'') ? WithBackslashes(value, ShellSigns) : value;
}

}  // namespace Orvane
