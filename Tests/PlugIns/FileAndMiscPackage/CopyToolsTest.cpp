#include "PlugIns/PackageTest.h"
#include "PlugIns/StandInTool.h"

#include "Core/Actions/ValidateErrorList.h"
#include "Core/Options/OptionsService.h"
#include "Core/Utils/Files/PathUtils.h"
#include "Forms/Dialog.h"
#include "Forms/PropertyPage.h"

using namespace Orvane;
using testing::Contains;
using testing::ElementsAre;
using testing::Not;

namespace {

class CopyToolsThreads : public TPackageTest {
protected:
  void SetUp() override { OptionsService()->LoadOptions(); }

  static Text InSystemFolder(TextView name) { return Path::Join(TPathUtils::GetSysDirectory(), name); }
  // Notes the excluded names too.
  TStandInTool FXCopy{
      InSystemFolder(u"xcopy.exe"),
      u"for a in \"$@\"; do case \"$a\" in /EXCLUDE:*) cat \"${a#*:}\" >> \"$0.arguments\";; esac; done"};
  TStandInTool FRobocopy{InSystemFolder(u"robocopy.exe"), u"exit ${CODE:-0}"};

  std::vector<std::string> ArgumentsOf(TextView action, const Settings& settings) {
    Run(action, settings, true);
    return (action == u"XCopy" ? FXCopy : FRobocopy).Arguments();
  }
};

}  // namespace

TEST_F(CopyToolsThreads, XCopyGetsItsSwitches) {
  const Text source = FFolder.Path() + u"/*.txt";
  const Settings paths{{u"Source", u"\"" + source + u"\""}, {u"Destination", u"/my out"}};
  const std::string from = ToUtf8(source);
  EXPECT_THAT(ArgumentsOf(u"XCopy", paths), ElementsAre(from, "/my out/", "/Y", "/I"));

  Settings settings = paths;
  settings.merge(Settings{{u"XCopyMode", u"mdTest"},
                          {u"CopyEmptyDirectories", u"True"},
                          {u"OnlyArchiveFiles", u"True"},
                          {u"TurnOffArchiveBit", u"True"},
                          {u"CopyNewerFiles", u"True"},
                          {u"Verify", u"True"},
                          {u"CopyFilesChnagedAfter", u"True"},
                          {u"ChangedAfterDate", u"45296"},
                          {u"CopyUsingShortNames", u"True"}});
  EXPECT_THAT(ArgumentsOf(u"XCopy", settings),
              ElementsAre(from, "/my out/", "/Y", "/I", "/L", "/M", "/V", "/D", "/D:1-5-2024", "/N"));
}

// If XCopy ran in the folder "a", it would look for "a/*.txt" below that.
TEST_F(CopyToolsThreads, XCopyStaysWhereARelativeSourceBegins) {
  const Settings paths{{u"Source", u"no-such-folder/*.txt"}, {u"Destination", u"out"}};
  EXPECT_THAT(ArgumentsOf(u"XCopy", paths), ElementsAre("no-such-folder/*.txt", "out/", "/Y", "/I"));
}

TEST_F(CopyToolsThreads, ExcludedNamesGoThroughAFileThatIsDeleted) {
  auto action =
      New(u"XCopy",
          {{u"Source", FFolder.Path()}, {u"Destination", u"/out"}, {u"ExcludeFiles", u"*.obj\r\n\r\n\u00E9"}});
  EXPECT_THAT(Run(action, true), Contains(Starts(u"W Warning: Excluded file list contains wildcard characters.")));
  auto arguments = FXCopy.Arguments();
  ASSERT_EQ(arguments.size(), 7u);
  EXPECT_EQ(arguments[5], "*.obj");
  EXPECT_EQ(arguments[6], "\u00E9");
  EXPECT_FALSE(FileSystem::FileExists(FromUtf8(arguments[4].substr(9))));
}

TEST_F(CopyToolsThreads, RobocopyGetsItsSwitches) {
  const Settings paths{{u"SourceDir", u"/a b/"}, {u"DestDir", u"/out/"}};
  EXPECT_THAT(ArgumentsOf(u"Robocopy", paths),
              ElementsAre("/a b", "/out/", "/NP", "/R:10", "/W:30", "/S", "/COPY:DAT"));

  Settings settings = paths;
  settings.merge(Settings{{u"IncludeFiles", u"*.c\r\na b.h"},  {u"ExtraCmdLine", u"/x y\r\n"},
                          {u"LogFile", u"/my log"},            {u"AppendToLogFile", u"True"},
                          {u"VerboseOutput", u"True"},         {u"IncludeFilesAttrib", u"aHidden"},
                          {u"ExcludeFilesAttrib", u"aReadOnly,aEncrypted"}, {u"ExcludeLargeFiles", u"True"},
                          {u"ExcludeSmallFiles", u"True"},     {u"MinFileSizeBytes", u"3000000000"},
                          {u"ExcludeOldFiles", u"True"},       {u"MaxAgeDate", u"45296"},
                          {u"ExcludeLADNewFiles", u"True"},    {u"UseMinLADDays", u"True"},
                          {u"MinLADDays", u"3"},               {u"ExcludeDirs", u"/x y/\r\nz"}});
  EXPECT_THAT(ArgumentsOf(u"Robocopy Move", settings),
              ElementsAre("/a b", "/out/", "*.c", "a b.h", "/NP", "/R:10", "/W:30", "/x", "y", "/V",
                          "/LOG+:/my log", "/TEE", "/XA:R", "/XA:E", "/MIN:3000000000", "/MAXAGE:20240105",
                          "/MINLAD:3", "/XD", "/x y", "z", "/MOVE"));
  EXPECT_THAT(ArgumentsOf(u"Robocopy Mirror", paths), Contains("/MIR"));
}

TEST_F(CopyToolsThreads, RobocopyRunsItsJobs) {
  Settings settings{{u"SourceDir", u"/a"}, {u"DestDir", u"/b"}};
  EXPECT_THAT(Run(u"Run Robocopy Job", settings, false).back(),
              Starts(u"E Error : No Robocopy jobs have been specified."));
  settings[u"JobFiles"] = u"my job\r\n%Nothing%";
  FProject->Define(u"Nothing", {});
  EXPECT_THAT(ArgumentsOf(u"Run Robocopy Job", settings).back(), "/JOB:my job");
}

TEST_F(CopyToolsThreads, TheReturnCodeOfRobocopySaysWhatItHasMet) {
  const std::tuple<Text, bool, Text> cases[] = {{u"1", true, u"S Done - Copy successful"},
                                                {u"3", true, {}},
                                                {u"5", false, {}},
                                                {u"8", false, u"E Done - Failed Copies"}};
  for (auto& [code, succeeds, message] : cases) {
    const auto messages =
        Run(u"Robocopy", {{u"SourceDir", u"/a"}, {u"DestDir", u"/b"}, {u"EnvironmentVariables", u"CODE=" + code}},
            succeeds);
    if (message.empty())
      EXPECT_THAT(messages, Not(Contains(testing::AnyOf(Starts(u"S Done"), Starts(u"E Done")))));
    else EXPECT_THAT(messages, Contains(message));
  }
}

TEST_F(CopyToolsThreads, PagesLinkTheirBoxes) {
  auto action = New(u"Robocopy", {{u"SetAttribInCopiedFiles", u"aSystem,aArchive"},
                                  {u"TurnOffAttribInCopiedFiles", u"aSystem"}});
  auto page = PageOf(action, 1);
  auto& controls = dynamic_cast<TPropertyPage&>(*page);
  EXPECT_TRUE(controls.Find(u"System").GetUndecided());
  EXPECT_TRUE(controls.Find(u"Archive").GetChecked());
  controls.Find(u"Hidden").SetChecked(false);
  controls.Find(u"Security (NTFS ACLs)").SetChecked(true);
  controls.Find(u"Include subdirectories").SetChecked(false);
  controls.Find(u"Include empty subdirectories").SetChecked(true);
  page->WriteActionData(action);
  EXPECT_EQ(ValueOf(action, u"SetAttribInCopiedFiles"), u"[aArchive]");
  EXPECT_EQ(ValueOf(action, u"TurnOffAttribInCopiedFiles"), u"[aHidden]");
  EXPECT_EQ(ValueOf(action, u"CopyFlags"), u"[cfData,cfAttrib,cfTimestamps,cfSecurity]");
  EXPECT_EQ(ValueOf(action, u"IncludeSubDirs"), u"True");
}

TEST_F(CopyToolsThreads, StarsAreTakenOutOfExcludedNames) {
  auto action = New(u"XCopy", {{u"ExcludeFiles", u"old"}});
  auto page = PageOf(action, 3);
  auto& controls = dynamic_cast<TPropertyPage&>(*page);
  AssignShowDialogMethod([](TDialog& dialog) { return dialog.Controls[0]->SetText(u"/a/*.obj"), true; });
  AssignShowMessageMethod([](TextView, TextView, bool) { return TAnswer::Yes; });
  controls.Find(u"Other...").ButtonClick();
  AssignShowMessageMethod([](TextView, TextView, bool) { return TAnswer::Cancel; });
  controls.Find(u"Other...").ButtonClick();
  controls.Find(u"ExcludeFiles").SetSelectedRow(0);
  controls.Find(u"Delete").ButtonClick();
  AssignShowDialogMethod({});
  AssignShowMessageMethod({});
  page->WriteActionData(action);
  EXPECT_EQ(ValueOf(action, u"ExcludeFiles"), u"/a/.obj\r\n");
}

TEST_F(CopyToolsThreads, SettingsOfTheToolAreValidated) {
  auto action = New(u"Robocopy", {});
  TPMActionValidationError error(*action, {}, {});
  EXPECT_FALSE(action->Validate(error));
  EXPECT_EQ(error.GetErrors().GetCount(), 2);
}

TEST_F(CopyToolsThreads, TheToolIsChosenOnAnOptionPage) {
  auto options = OptionsService()->GetOptions(u"Archivers", u"Robocopy");
  auto page = Cast<TPropertyPage>(options->GetInfo().Pages.at(0)());
  page->ReadOptions(*options);
  TControl& location = page->Find(u"RobocopyPath");
  EXPECT_TRUE(location.GetText().ends_with(u"robocopy.exe"));
  AssignSelectPathMethod([](const TPathDialog&) { return u"/other"; });
  location.ButtonClick();
  AssignSelectPathMethod({});
  page->WriteOptions(*options);
  EXPECT_TRUE(options->IsModified());
  EXPECT_EQ(options->GetClass().PropertyNamed(u"Location").GetText(*options), u"/other");
}
