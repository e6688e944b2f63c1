#include "Core/Actions/Design/PropertyEditors.h"
#include "PlugIns/PackageTest.h"
#include "PlugIns/StandInTool.h"

using namespace Orvane;
using testing::ElementsAre;

namespace {

class CompilerActionThreads : public TPackageTest {
protected:
  void Set(TextView property, TextView value) {
    FAction->GetClass().PropertyNamed(property).SetText(*FAction, value);
  }
  Text Get(TextView property) const { return ValueOf(FAction, property); }

  const Ref<TPMAction> FAction = New(u"Build Delphi", {});
};

}  // namespace

TEST_F(CompilerActionThreads, VersionsHaveNumbersForScripts) {
  const std::pair<TextView, TextView> versions[] = {{u"37", u"Delphi13"},
                                                    {u"30", u"Delphi13"},
                                                    {u"31", u"Delphi10Berlin"},
                                                    {u"29", u"Delphi12"},
                                                    {u"0", u"Delphi3"}};
  for (auto& [number, version] : versions) {
    Set(u"CompilerVersion", number);
    EXPECT_EQ(Get(u"DelphiVersion"), version);
  }
  Set(u"DelphiVersion", u"Delphi13");
  EXPECT_EQ(Get(u"CompilerVersion"), u"37");
  EXPECT_EQ(ErrorOf([&] { Set(u"CompilerVersion", u"-1"); }), u"Invalid compiler version : -1");
}

TEST_F(CompilerActionThreads, SettingsFollowEachOther) {
  Set(u"UpdateVersionInfoKeys", u"True");
  EXPECT_EQ(Get(u"UpdateVersionInfoKeys"), u"False");
  Set(u"UpdateDofFile", u"True");
  Set(u"UpdateVersionInfoKeys", u"True");
  Set(u"UpdateDofFile", u"False");
  EXPECT_EQ(Get(u"UpdateVersionInfoKeys"), u"False");
  Set(u"CodePage", u"0");
  EXPECT_EQ(Get(u"CodePage"), u"1252");
  Set(u"ResourceCompilerType", u"rcMicrosoft");
  EXPECT_EQ(Get(u"ResourceCompilerOptions"), u"%1%");
}

TEST_F(CompilerActionThreads, TextsKnowTheTarget) {
  Set(u"DelphiVersion", u"DelphiXE2");
  Set(u"Platform", u"Win64");
  Set(u"ConfigName", u"Debug%CONFIG%");
  EXPECT_EQ(FAction->ExpandExpression(u"%CONFIG%/$(platform)/%PLATFORM%"), u"Debug/Win64/Win64");
  Set(u"ProjectFile", u"%Here%\\a.dpr");
  EXPECT_EQ(FAction->GetFormattedDescription(), u"Build Delphi Win64 [ %Here%\\a.dpr ]");
}

TEST_F(CompilerActionThreads, EditorsShowNamesForNumbers) {
  const auto edit = [&](TextView property, const Text& value) {
    const auto editor = NewPropertyEditor(FAction, FAction->GetClass().PropertyNamed(property));
    editor->SetValue(value);
    return Concat({Get(property), u" ", editor->GetValue()});
  };
  EXPECT_EQ(edit(u"DelphiVersion", u"delphi xe7"), u"DelphiXE7 Delphi XE7");
  EXPECT_EQ(edit(u"DelphiVersion", u"C++ Builder 7"), u"BCB7 C++ Builder 7");
  EXPECT_EQ(edit(u"DelphiVersion", u"Turbo"), u"Delphi13 Delphi 13");
  EXPECT_EQ(edit(u"Locale", u"[$040C] anything"), u"1036 [$040C] French (France)");
  EXPECT_EQ(edit(u"Locale", u"["), u"0 [$0436] Afrikaans (South Africa)");
  EXPECT_EQ(edit(u"Mapfile", u"Public"), u"2 Public");
  EXPECT_EQ(edit(u"Mapfile", u"public"), u"0 Off");
  EXPECT_EQ(edit(u"LinkerOutput", u"Generate C Object Files"), u"1 Generate C Object Files");
}

TEST_F(CompilerActionThreads, CountsWhatTheCompilerTells) {
  FFolder.File(u"a.dpr", "program a;");
  const TStandInTool compiler(
      FFolder.File(u"dcc32.exe"),
      u"echo 'a.pas(3) Warning: W1 x'; echo 'a.pas(4) Avertissement: W1 x'; echo 'a.pas(5 Warning: no'\n"
      u"echo 'a.pas(5) Hinweis: H1 x'; echo 'a.pas(6) Fatal: F1 x'; echo '12345 lines, 1 second'\n"
      u"echo 'broken' >&2");
  FProject->Define(u"DELPHI7", compiler.GetPath());
  Set(u"DelphiVersion", u"Delphi7");
  Set(u"RegenerateResource", u"False");
  Set(u"ProjectFile", FFolder.File(u"a.dpr"));
  EXPECT_THAT(Run(FAction, true),
              testing::IsSupersetOf({u"E broken", u"metric Compiler/Warnings=2", u"metric Compiler/Hints=1",
                                     u"metric Compiler/Errors=2", u"metric Compiler/Lines=12345"}));
  EXPECT_EQ(Get(u"WarningCount"), u"2");
}
