#pragma once

#include "Core/Options/OptionsService.h"
#include "PlugIns/HelpAndManualPackage/HelpFormats.h"

#include <array>

namespace Orvane {
class PageBuilder;
}

namespace Orvane::HelpAndManual {

// Where HelpMan.exe is, of each version.
struct TPMHM3Options : TPMOptionsObject {
  static void Describe(ClassBuilder<TPMHM3Options>& c);
  void LoadOptions(TPMOptionsStore& reader) override;
  const Text& LocationOf(THelpAndManualVersion version) const;
  static Text NameOf(THelpAndManualVersion version);  // of the option with the location
  std::array<Text, 8> Locations;  // from version 3 on
};
void RegisterHelpOptions();
void HelpOptionsPage(PageBuilder& p);

}  // namespace Orvane::HelpAndManual
