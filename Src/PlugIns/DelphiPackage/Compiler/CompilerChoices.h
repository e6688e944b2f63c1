#pragma once

#include "PlugIns/DelphiPackage/Compiler/CompilerVersions.h"

namespace Orvane::Delphi {

// The versions in the order in which users choose from them, by their titles. C++ Builder 7 isn't offered.
inline std::vector<std::pair<Text, int64_t>> CompilerChoices() {
  std::vector<std::pair<Text, int64_t>> choices;
  const auto add = [&](TCompilerVersion first, TCompilerVersion last) {
    for (auto version = int64_t(first); version <= int64_t(last); version++)
      choices.emplace_back(CompilerOf(TCompilerVersion(version)).Title, version);
  };
  add(TCompilerVersion::Delphi3, TCompilerVersion::Delphi7);
  add(TCompilerVersion::Delphi2005, TCompilerVersion::Delphi13);
  add(TCompilerVersion::BCB3, TCompilerVersion::BCB6);
  return choices;
}

}  // namespace Orvane::Delphi
