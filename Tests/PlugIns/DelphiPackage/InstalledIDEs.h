#pragma once

#include "Core/Options/OptionsService.h"
#include "PlugIns/DelphiPackage/IDE/DelphiOptions.h"
#include "Runtime/Registry.h"
#include "Support.h"

#include <gmock/gmock.h>

namespace Orvane::Delphi {

// Tests plant IDEs and tools by ImportRegistry; nothing of them is left for the next one.
class TInstalledIDEs : public testing::Test {
protected:
  void SetUp() override { RegisterDelphiOptions(); }
  void TearDown() override {
    for (auto root : {TRegistryRoot::HKEY_CURRENT_USER, TRegistryRoot::HKEY_LOCAL_MACHINE})
      TRegistryKey(root, u"Software").DeleteWithSubkeys();
    OptionsService()->ReleaseOptions();
  }
  TemporaryFolder FFolder;
};

}  // namespace Orvane::Delphi
