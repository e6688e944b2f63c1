#pragma once

#include "PlugIns/DelphiPackage/Settings/CompilerVersions.h"

namespace Orvane::Delphi {

// Versions by their titles, in the order in which users choose from them.
using TCompilerChoices = std::vector<std::pair<Text, int64_t>>;

inline void AddCompilerChoices(TCompilerChoices& choices, TCompilerVersion first, TCompilerVersion last) {
  for (auto version = int64_t(first); version <= int64_t(last); version++)
    choices.emplace_back(CompilerOf(TCompilerVersion(version)).Title, version);
}

inline TCompilerChoices DelphiChoices() {
  TCompilerChoices choices;
  AddCompilerChoices(choices, TCompilerVersion::Delphi3, TCompilerVersion::Delphi7);
  AddCompilerChoices(choices, TCompilerVersion::Delphi2005, TCompilerVersion::Delphi13);
  return choices;
}

// With C++ Builder, but for its version 7.
inline TCompilerChoices CompilerChoices() {
  TCompilerChoices choices = DelphiChoices();
  AddCompilerChoices(choices, TCompilerVersion::BCB3, TCompilerVersion::BCB6);
  return choices;
}

}  // namespace Orvane::Delphi
