/*
 * Drives the version info page through its controls and checks what can be edited, what is shown
 * and what is written back to an action. The fixture reads a small action of its own into the page
 * before each test. A test then changes controls and looks either at other controls or at the
 * action after WriteActionData. Where the action itself is changed, the page has to be activated
 * or read again to take notice.
 */
#include "PlugIns/DelphiPackage/Pages/CompilerPages.h"

#include "Core/Project/Project.h"
#include "Core/ProjectObjects/PropertySetTypeRegistry.h"
#include "Core/Startup.h"
#include "Core/Targets/TargetCollection.h"
#include "PlugIns/DelphiPackage/Projects/ProjectSettings.h"

#include <gmock/gmock.h>

namespace Orvane::Delphi {

// Has a version, and does nothing with it.
class TVersionedAction : public TPMAction {
public:
  static void Describe(ClassBuilder<TVersionedAction>& c) {
    using T = TVersionedAction;
    c.Base<TPMAction>().Title(u"Versioned");
    static constexpr TextView Names[] = {
        u"IncludeVerInfo", u"AutoIncBuild", u"UseVersionFromDOF", u"IsDebug", u"IsPreRelease", u"IsSpecial",
        u"IsPrivate", u"IsDLL", u"AutoUpdateFileVersion", u"AutoUpdateProductVersion",
        u"LinkProductVersionToFileVersion", u"IncludeCompileDate", u"UpdateDofFile", u"UpdateVersionInfoKeys",
        u"UsePropertySet"};
    // The index is captured by value, so each property keeps its own flag after the loop. The
    // order of the names is therefore the order of Flags, and a name added here needs another
    // element there.
    for (size_t i = 0; i < std::size(Names); ++i)
      c.Computed<bool>(Names[i], [i](const T& action) { return action.Flags[i]; },
                       [i](T& action, bool value) { action.Flags[i] = value; });
    c.Published(u"MajorVersion", &T::Major);
    c.Published(u"MinorVersion", &T::Minor);
    c.Published(u"ReleaseVersion", &T::Release);
    c.Published(u"BuildVersion", &T::Build);
    c.Published(u"Locale", &T::Locale);
    c.Published(u"CodePage", &T::CodePage);
    c.Published(u"VersionInfoKeys", &T::Keys);
    c.Published(u"VersionInfoPropertySetName", &T::PropertySet);
    c.Published(u"UseProjectSettings", &T::Sources);
  }
  bool Execute() override { return true; }

  // Sets the first element alone, so IncludeVerInfo starts as true and the other flags as false.
  std::array<bool, 15> Flags{true};
  int32_t Major = 2, Minor = 1, Release = 0, Build = 417, Locale = 1031, CodePage = 1252;
  // FileVersion is row 1 of the table and agrees with the four numbers above. InternalName has no
  // value, which must survive being read and written.
  Text Keys = u"CompanyName=Blue Heron\r\nFileVersion=2.1.0.417\r\nInternalName=\r\n", PropertySet;
  TPMUseProjectSettings Sources;
};

class VersionInfoPage : public testing::Test {
protected:
  static void SetUpTestSuite() {
    InitCore();
    ClassInfo::Of<TVersionedAction>();
  }
  VersionInfoPage() { FPage->ReadActionData(FAction); }
  TControl& Find(TextView property) { return FPage->Find(property); }

  Ref<TVersionedAction> FAction = Make<TVersionedAction>();
  // Qualified, because inside this class the bare name means the fixture.
  Ref<TPropertyPage> FPage = Make<TPropertyPage>(&Delphi::VersionInfoPage);
};

TEST_F(VersionInfoPage, TheFileVersionFollowsTheNumbersWhenItIsTold) {
  // The new number alone leaves the key at 417. Checking the box brings it to 418 at once, with no
  // further edit.
  Find(u"BuildVersion").SetText(u"418");
  EXPECT_EQ(Find(u"VersionInfoKeys").GetRows()[1][1], u"2.1.0.417");
  Find(u"AutoUpdateFileVersion").SetChecked(true);
  EXPECT_EQ(Find(u"VersionInfoKeys").GetRows()[1][1], u"2.1.0.418");
  // A row without a key is left out when the page is written, even though it still has a value.
  Find(u"VersionInfoKeys").SetCell(0, 0, u"");
  // This is no number, so writing keeps the action's 1252.
  Find(u"CodePage").SetText(u"many");
  FPage->WriteActionData(FAction);
  EXPECT_EQ(FAction->Keys, u"FileVersion=2.1.0.418\r\nInternalName=\r\n");
  EXPECT_EQ(FAction->CodePage, 1252);
  EXPECT_EQ(FAction->Locale, 1031);
}

TEST_F(VersionInfoPage, WhatComesFromElsewhereCannotBeTyped) {
  EXPECT_TRUE(Find(u"MajorVersion").IsEnabled && Find(u"AutoUpdateProductVersion").IsEnabled);
  // The box for the product version becomes checked as well as disabled, and it stays checked when
  // the numbers can be typed again.
  Find(u"UseVersionFromDOF").SetChecked(true);
  EXPECT_FALSE(Find(u"MajorVersion").IsEnabled || Find(u"AutoUpdateProductVersion").IsEnabled);
  EXPECT_TRUE(Find(u"AutoUpdateProductVersion").GetChecked());
  Find(u"UseVersionFromDOF").SetChecked(false);
  EXPECT_TRUE(Find(u"MajorVersion").IsEnabled && Find(u"AutoUpdateProductVersion").GetChecked());
  Find(u"IncludeVerInfo").SetChecked(false);
  EXPECT_FALSE(Find(u"MajorVersion").IsEnabled || Find(u"VersionInfoKeys").IsEnabled || Find(u"IsDLL").IsEnabled);
}

TEST_F(VersionInfoPage, NothingCanBeChangedThatComesFromTheProject) {
  FAction->Sources = {TPMUseProjectSetting::usVersionInfo};
  FPage->OnPageActivate();
  EXPECT_FALSE(Find(u"IncludeVerInfo").IsEnabled || Find(u"IsDLL").IsEnabled);
  // Activating twice in a row must not make the disabled state stick, so the controls have to come
  // back below.
  FPage->OnPageActivate();
  FAction->Sources = {TPMUseProjectSetting::usLinker};
  FPage->OnPageActivate();
  EXPECT_TRUE(Find(u"IncludeVerInfo").IsEnabled && Find(u"IsDLL").IsEnabled);
  EXPECT_FALSE(Find(u"UpdateVersionInfoKeys").IsEnabled);
}

TEST_F(VersionInfoPage, APropertySetTakesThePlaceOfWhatItHolds) {
  auto project = Make<TPMProject>();
  for (const Text type : {u"Win32 Version Numbers", u"Win32 Version Info"}) {
    auto set = PropertySetTypeRegistry()->CreatePropertySet(type);
    set->SetName(u"My " + type);
    project->GetProjectObjectList()->AddObject(set);
  }
  // The fixture read the action while it had no project. It is read again from within this one, so
  // that the page can offer the project's sets.
  project->GetActionLists()->GetStartActionList()->GetRootAction()->AddChildAction(FAction);

  FPage->ReadActionData(FAction);
  Find(u"UsePropertySet").SetChecked(true);
  EXPECT_EQ(Find(u"VersionInfoPropertySetName").GetText(), u"My Win32 Version Numbers");
  EXPECT_FALSE(Find(u"MajorVersion").IsEnabled || Find(u"AutoIncBuild").IsEnabled);
  EXPECT_TRUE(Find(u"VersionInfoKeys").IsEnabled && Find(u"IsDebug").IsEnabled);
  // Each type of set disables only what it holds: the first one the numbers, this one the keys,
  // the flags and the locale.
  Find(u"VersionInfoPropertySetName").SetText(u"My Win32 Version Info");
  EXPECT_FALSE(Find(u"VersionInfoKeys").IsEnabled || Find(u"IsDebug").IsEnabled || Find(u"Locale").IsEnabled);
}

}  // namespace Orvane::Delphi
