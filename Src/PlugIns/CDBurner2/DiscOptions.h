#pragma once

#include "Core/Options/OptionsService.h"
#include "Runtime/Strings.h"

namespace Orvane {
class PageBuilder;
}

namespace Orvane::Discs {

// Actions name a burner by an alias, so that projects run on machines with other drives. Here each machine says
// which of its drives that is.
struct TPMCDOptions : TPMOptionsObject {
  static void Describe(ClassBuilder<TPMCDOptions>& c);
  void LoadOptions(TPMOptionsStore& reader) override;
  void SaveOptions(TPMOptionsStore& writer) const override;

  bool CaptureAllDebugMsgs = false;
  int32_t DefaultMaxImageSize = 640;    // in megabytes
  TStrings BurnerAliases, BurnerList;  // the second has the drive of each: its path, a blank and its name
};
void RegisterDiscOptions();
void DiscOptionsPage(PageBuilder& p);

// The drive of an alias as the options describe it, or a text that says why there is none.
Text AliasToBurner(const Text& alias);

}  // namespace Orvane::Discs
