#include "PlugIns/DelphiPackage/Settings/CompilerOptions.h"

#include <gmock/gmock.h>

namespace Orvane::Delphi {

TEST(CompilerOptions, AlignmentIsToldInTwoWaysButStoredInOne) {
  const ClassInfo& type = ClassInfo::Of<TDelphiCompilerOptions>();
  const Property& alignFields = type.PropertyNamed(u"AlignFields");
  auto options = Make<TDelphiCompilerOptions>();
  EXPECT_EQ(alignFields.GetText(*options), u"True");
  alignFields.SetText(*options, u"False");
  EXPECT_EQ(options->RecordFieldAlign, TFieldAlign::fa1);
  type.PropertyNamed(u"RecordFieldAlign").SetText(*options, u"fa2");
  EXPECT_EQ(alignFields.GetText(*options), u"True");
  EXPECT_FALSE(alignFields.IsStored(*options));
}

}  // namespace Orvane::Delphi
