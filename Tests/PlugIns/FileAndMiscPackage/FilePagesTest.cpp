#include "PlugIns/PackageTest.h"

#include "Core/Scripting/ScriptingService.h"
#include "Forms/Dialog.h"
#include "Forms/PropertyPage.h"

using namespace Orvane;

namespace {

class FilePages : public TPackageTest {
protected:
  void Open(TextView actionName, const Settings& settings = {}) {
    FAction = New(actionName, settings);
    FPage = PageOf(FAction);
  }
  TControl& Control(TextView name) { return dynamic_cast<TPropertyPage&>(*FPage).Find(name); }
  // Which of these boxes are ticked, as "x-x".
  std::string Ticks(std::initializer_list<TextView> names) {
    std::string ticks;
    for (TextView name : names) ticks += Control(name).GetChecked() ? 'x' : '-';
    return ticks;
  }

  Ref<TPMAction> FAction;
  Ref<IPropertyPage> FPage;
};

}  // namespace

TEST_F(FilePages, OfWaysToTellAFileOneIsChosen) {
  Open(u"File/Fileset Iterator");
  auto ticks = [&] { return Ticks({u"Recurse", u"IncludeFilePath", u"IncludeRelativePath"}); };
  Control(u"IncludeFilePath").SetChecked(false);
  Control(u"Recurse").SetChecked(true);
  EXPECT_EQ(ticks(), "xx-");
  Control(u"IncludeRelativePath").SetChecked(true);
  EXPECT_EQ(ticks(), "--x");
  Control(u"IncludeFilePath").SetChecked(true);
  EXPECT_EQ(ticks(), "-x-");
  Control(u"Iterate FileSet").SetChecked(true);
  EXPECT_TRUE(Control(u"FileSetName").IsEnabled && !Control(u"FileSpec").IsEnabled);
}

TEST_F(FilePages, TheTimeToTouchWithComesFromOnePlace) {
  FProject->Define(u"When", u"");
  Open(u"Touch File(s)", {{u"VariableName", u"When"}, {u"DateTimeAsString", u"2026-03-07 10:00:01"}});
  EXPECT_EQ(Control(u"DateTime").GetText(), u"2026-03-07 10:00:01");
  Control(u"UseNow").SetChecked(true);
  EXPECT_EQ(Control(u"VariableName").GetText(), u"");
  Control(u"VariableName").SetText(u"When");
  EXPECT_FALSE(Control(u"UseNow").GetChecked());
}

TEST_F(FilePages, AFolderToMeasureEndsInASeparator) {
  Open(u"Get File Size");
  AssignSelectPathMethod([](const TPathDialog&) { return std::optional<Text>(u"/chosen"); });
  Control(u"FileName").SecondButtonClick();
  EXPECT_EQ(Control(u"FileName").GetText(), u"/chosen/");
  AssignSelectPathMethod(nullptr);
}

TEST_F(FilePages, ADriveThatIsNoLetterBecomesC) {
  Open(u"Get Disk Free Space", {{u"Drive", u"1"}});
  FPage->WriteActionData(FAction);
  EXPECT_EQ(ValueOf(FAction, u"Drive"), u"C");
}

TEST_F(FilePages, ANumberBeyondTheLimitsStaysUntilAnotherIsSet) {
  Open(u"Close Process", {{u"TimeoutLimit", u"3600"}});
  FPage->WriteActionData(FAction);
  EXPECT_EQ(ValueOf(FAction, u"TimeoutLimit"), u"3600");
  Control(u"TimeoutLimit").SetText(u"60");
  FPage->WriteActionData(FAction);
  EXPECT_EQ(ValueOf(FAction, u"TimeoutLimit"), u"60");
}

TEST_F(FilePages, AnItemThatIsChosenByItsPlaceCountsAtOnce) {
  Open(u"Execute Program");
  TControl& codePage = Control(u"Output Codepage");
  TControl& number = Control(u"OutputCodePage");
  for (const TextView name : {u"Custom", u"Default (OEM)"}) {
    codePage.SetItemIndex(IndexOfText(codePage.GetItems(), name));
    EXPECT_EQ(number.IsVisible, name == u"Custom");
  }
}

TEST_F(FilePages, ListsOfPathsAreFilledAndTidied) {
  Open(u"Robocopy", {{u"ExcludeFiles", u"*.a\r\n*.b"}});
  FPage = PageOf(FAction, 5);
  AssignSelectFilesMethod([](const TPathDialog&) { return std::vector<Text>{u"/c", u"/d", u"/C", u"*.A"}; });
  Control(u"Files...").ButtonClick();
  AssignSelectFilesMethod(nullptr);
  Control(u"ExcludeFiles").SetSelectedRows({1, 2});
  Control(u"Delete").ButtonClick();
  Control(u"ExcludeFiles").SetSelectedRow(0);
  AssignShowDialogMethod([](TDialog& dialog) { return dialog.Controls[0]->SetText(u"*.z"), true; });
  Control(u"Edit").ButtonClick();
  AssignShowDialogMethod(nullptr);
  FPage->WriteActionData(FAction);
  EXPECT_EQ(ValueOf(FAction, u"ExcludeFiles"), u"/d\r\n*.z\r\n");
}

TEST_F(FilePages, TheListIteratorOpensTheVariables) {
  Open(u"List Iterator");
  bool isOpen = false;
  AssignShowVariableEditorMethod([&] { isOpen = true; });
  Control(u"PMVariable").ButtonClick();
  AssignShowVariableEditorMethod(nullptr);
  EXPECT_TRUE(isOpen);
}

TEST_F(FilePages, ScriptsKnowTheNamesOfThePackage) {
  TScriptNames& constants = *CoreScriptingService().Constants();
  for (auto& [name, value] : std::map<Text, int64_t>{{u"lsTab", 1},
                                                     {u"rtExpandString", 4},
                                                     {u"HKEY_LOCAL_MACHINE", 2147483650},
                                                     {u"HKEY_CURRENT_CONFIG", 2147483653}})
    EXPECT_EQ(constants.Invoke(constants.GetIDOfName(name), {}).ToInt(), value) << ToUtf8(name);
  EXPECT_FALSE(constants.Contains(u"HKEY_PERFORMANCE_DATA"));
}
