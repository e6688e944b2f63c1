#include "PlugIns/PackageTest.h"

#include "Core/Actions/ActionEditing.h"
#include "Forms/Dialog.h"
#include "Forms/PropertyPage.h"
#include "Runtime/Finally.h"

using namespace Orvane;
using testing::Contains;
using testing::ElementsAre;

namespace {

class FileVersion : public TPackageTest {
protected:
  void SetUp() override {
    FProject->Define(u"Version", u"before");
    FProject->Define(u"Product", u"before");
  }
  const Text FLibrary = FromUtf8(TEST_FILES_DIR "/../../Runtime/Versions/Library.dll");
};

}  // namespace

TEST_F(FileVersion, IsPutIntoVariables) {
  const Settings settings{{u"FileName", FLibrary}, {u"VerInfoList", u"FILE version=Version\r\nNone=Product"}};
  const auto messages = Run(u"Extract Version Info", settings, true);
  EXPECT_THAT(messages, Contains(u"W Version Information None not found"));
  EXPECT_EQ(messages.back(), u"S Version information successfully retrieved");
  EXPECT_EQ(FProject->ValueOf(u"Version"), u"2.5.0.65535");
  EXPECT_EQ(FProject->ValueOf(u"Product"), u"");
}

TEST_F(FileVersion, WhatIsMissingFailsAndChangesNothing) {
  Settings settings{{u"FileName", FLibrary}, {u"VerInfoList", u"FileVersion=Version\r\nNone=Product"},
                    {u"IgnoreIfNotFound", u"False"}};
  EXPECT_THAT(Run(u"Extract Version Info", settings, false), Contains(u"E Version Information None not found"));
  settings[u"FileName"] = FFolder.File(u"a.txt", "text");
  EXPECT_THAT(Run(u"Extract Version Info", settings, false).back(), u"E Getting file version information failed");
  EXPECT_EQ(FProject->ValueOf(u"Version"), u"before");
  settings[u"IgnoreVerBlockMissing"] = u"True";
  Run(u"Extract Version Info", settings, true);
  EXPECT_EQ(FProject->ValueOf(u"Version"), u"");
  settings[u"VerInfoList"] = u"FileVersion=Nowhere";
  EXPECT_THAT(Run(u"Extract Version Info", settings, false),
              ElementsAre(u"E Variable : Nowhere - is not defined"));
}

TEST_F(FileVersion, RowsAreAddedAndFilledInADialog) {
  auto action = New(u"Extract Version Info", {{u"VerInfoList", u"FileVersion=Version"}});
  auto page = PageOf(action);
  auto& controls = dynamic_cast<TPropertyPage&>(*page);
  TControl& grid = controls.Find(u"VerInfoList");
  controls.Find(u"Add").ButtonClick();
  const Finally restore([] { AssignShowDialogMethod(nullptr); });
  AssignShowDialogMethod([](TDialog& dialog) {
    dialog.Controls[0]->SetText(u"My Name");
    dialog.Controls[1]->SetText(u"Product");
    return true;
  });
  grid.CellButtonClick(1);
  page->WriteActionData(action);
  EXPECT_EQ(ValueOf(action, u"VerInfoList"), u"FileVersion=Version\r\nMy Name=Product\r\n");
  EXPECT_FALSE(controls.Find(u"Delete").IsEnabled);
  grid.SetSelectedRow(0);
  controls.Find(u"Delete").ButtonClick();
  page->WriteActionData(action);
  EXPECT_EQ(ValueOf(action, u"VerInfoList"), u"My Name=Product\r\n");

  Cast<IActionRenameVariableReferences>(action)->RenameVariableReference(TStrings{u"Product=Other"});
  EXPECT_EQ(ValueOf(action, u"VerInfoList"), u"My Name=Other\r\n");
}
