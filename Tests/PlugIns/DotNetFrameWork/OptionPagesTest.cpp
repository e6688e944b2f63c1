#include "PlugIns/PackageTest.h"

#include "Core/Options/OptionsService.h"
#include "Forms/PropertyPage.h"

using namespace Orvane;

namespace {

class OptionPages : public TPackageTest {};

}  // namespace

TEST_F(OptionPages, LeaveOptionsAloneThatNobodyChanges) {
  OptionsService()->LoadOptions();
  int count = 0;
  for (int i = 0; i < OptionsService()->GetCount(); i++) {
    auto options = OptionsService()->GetOptionsByIndex(i);
    for (auto makePage : options->GetInfo().Pages) {
      auto page = Cast<TPropertyPage>(makePage());
      page->ReadOptions(*options);
      page->WriteOptions(*options);
      EXPECT_FALSE(options->IsModified()) << ToUtf8(options->GetName());
      count++;
    }
  }
  EXPECT_GE(count, 5);
}
