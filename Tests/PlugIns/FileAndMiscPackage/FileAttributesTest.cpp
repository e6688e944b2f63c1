#include "PlugIns/PackageTest.h"

using namespace Orvane;
using testing::Contains;
using testing::ElementsAre;
using enum TFileAttribute;

namespace {

class FileAttributes : public TPackageTest {
protected:
  void SetUp() override {
    for (TextView folder : {u"d", u".hidden"}) FileSystem::CreateDirectories(In(folder));
    for (TextView name : {u"a.txt", u"b.log", u"d/c.txt", u".hidden/d.txt"}) {
      FFolder.File(name, "");
      FileSystem::SetTimes(In(name), TextToDateTime(u"2020-01-02 13:45:10"), std::nullopt);
    }
  }
  Text In(TextView name) const { return FFolder.File(name); }
  Text TimeOf(TextView name) const { return DateTimeToText(FileSystem::Find(In(name))->Modified); }
};

}  // namespace

TEST_F(FileAttributes, AreSetAndCleared) {
  auto action = New(u"Set File Attributes", {{u"FileSpec", Concat({u"\"", In(u"*.txt"), u"\""})},
                                             {u"ReadOnly", u"asSet"},
                                             {u"Archive", u"asClear"},
                                             {u"Recurse", u"True"},
                                             {u"LogAllFiles", u"True"}});
  FileSystem::SetAttributes(In(u"a.txt"), {faArchive, faSystem});
  EXPECT_THAT(
      Run(action, true),
      ElementsAre(u"I File spec: " + In(u"*.txt"), u"I Processed File : " + In(u"a.txt"),
                  u"I Processed File : " + In(u"d/c.txt"), u"S Attributes for files successfully changed"));
  EXPECT_EQ(FileSystem::GetAttributes(In(u"a.txt")), (TFileAttributes{faReadOnly, faSystem}));
  EXPECT_EQ(FileSystem::GetAttributes(In(u".hidden/d.txt")), TFileAttributes{});

  const Text nothing = u"E No files were found matching the file spec.";
  EXPECT_EQ(Run(u"Set File Attributes", {{u"FileSpec", In(u"*.c")}, {u"Hidden", u"asSet"}}, false).back(),
            nothing);
  EXPECT_THAT(
      Run(u"Set File Attributes",
          {{u"FileSpec", In(u"*.c")}, {u"Hidden", u"asSet"}, {u"FailIfFileNotFound", u"False"}}, true),
      Contains(nothing));
  EXPECT_THAT(Run(u"Set File Attributes", {{u"FileSpec", In(u"*")}}, false),
              ElementsAre(u"E No attributes were specified to change."));
}

TEST_F(FileAttributes, TouchingChangesDateOrTimeOrBoth) {
  auto touch = [&](Settings settings, TextView mask = u"*") {
    settings[u"FileSpec"] = In(mask);
    settings[u"DateTimeAsString"] = u"2026-03-07 10:00:01";
    settings[u"LogFilesAffected"] = u"True";
    return Run(u"Touch File(s)", settings, true);
  };
  touch({{u"TouchTime", u"False"}}, u"a.txt");
  EXPECT_EQ(TimeOf(u"a.txt"), u"2026-03-07 13:45:10");
  touch({{u"TouchDate", u"False"}}, u"b.log");
  EXPECT_EQ(TimeOf(u"b.log"), u"2020-01-02 10:00:00");  // in steps of two seconds

  FileSystem::SetAttributes(In(u"a.txt"), {faReadOnly});
  EXPECT_THAT(touch({}), ElementsAre(u"I Touching Files Only", testing::_, u"I Touched: " + In(u"a.txt"),
                                     u"I Touched: " + In(u"b.log"), u"S Processed 1 file(s)"));
  EXPECT_EQ(TimeOf(u"a.txt"), u"2026-03-07 13:45:10");
  touch({{u"TouchReadOnly", u"True"}});
  EXPECT_EQ(TimeOf(u"a.txt"), u"2026-03-07 10:00:00");
  EXPECT_EQ(FileSystem::GetAttributes(In(u"a.txt")), TFileAttributes{faReadOnly});

  EXPECT_EQ(touch({{u"TouchOperation", u"toDirs"}}).back(), u"S Processed 1 file(s)");
  EXPECT_EQ(TimeOf(u"d"), u"2026-03-07 10:00:00");
  EXPECT_EQ(touch({{u"Recurse", u"True"}}, u"*.txt").back(), u"S Processed 1 file(s)");
  EXPECT_EQ(TimeOf(u"d/c.txt"), u"2026-03-07 10:00:00");
}

TEST_F(FileAttributes, TouchingCanTakeTheTimeOfAVariable) {
  FProject->Variables->AddVariable({.Name = u"When", .VariableType = TVariableType::btDateTime});
  FProject->Variables->SetVariableValue(u"When", TextToDateTime(u"2011-01-01 01:00:00"));
  Run(u"Touch File(s)", {{u"FileSpec", In(u"a.txt")}, {u"VariableName", u"When"}}, true);
  EXPECT_EQ(TimeOf(u"a.txt"), u"2011-01-01 01:00:00");
  EXPECT_THAT(Run(u"Touch File(s)",
                  {{u"FileSpec", In(u"a.txt")},
                   {u"VariableName", u"Wen"},
                   {u"DateTimeAsString", u"2012-01-01"}},
                  true),
              Contains(u"W There is no date in the variable Wen. This one counts: 2012-01-01"));
}

// "make" compares the times to the fraction of a second, and would take what was built just before for newer.
TEST_F(FileAttributes, WhatIsTouchedNowIsNewerThanWhatWasBuiltBefore) {
  FProject->Variables->AddVariable({.Name = u"When", .VariableType = TVariableType::btDateTime});
  const TDateTime odd = TextToDateTime(u"2011-01-01 01:00:01");
  FProject->Variables->SetVariableValue(u"When", odd);
  Run(u"Touch File(s)", {{u"FileSpec", In(u"a.txt")}, {u"VariableName", u"When"}}, true);
  EXPECT_EQ(FileSystem::Find(In(u"a.txt"))->Modified, odd);
  const TDateTime before = Now();
  const Settings withoutDate{{u"FileSpec", In(u"a.txt")}};
  Run(u"Touch File(s)", {{u"FileSpec", In(u"a.txt")}, {u"UseNow", u"True"}}, true);
  EXPECT_GE(FileSystem::Find(In(u"a.txt"))->Modified, before);
  const TDateTime later = Now();
  Run(New(u"Touch File(s)", withoutDate)->CloneAction(false), true);
  EXPECT_GE(FileSystem::Find(In(u"a.txt"))->Modified, later);
}
