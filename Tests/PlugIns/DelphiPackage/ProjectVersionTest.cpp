#include "PlugIns/DelphiPackage/Projects/ProjectVersion.h"

#include "Support.h"

#include <gmock/gmock.h>

#include <algorithm>

namespace Orvane::Delphi {

using testing::ElementsAre;
using enum TCompilerVersion;

class ProjectVersion : public testing::Test {
protected:
  // A copy of the sample, which has the line breaks of its IDE.
  Text Sample(TextView name) {
    FBefore = FileSystem::ReadFile(Concat({FromUtf8(TEST_FILES_DIR), u"/Projects/", name}));
    for (size_t at = 0; (at = FBefore.find('\n', at)) != Bytes::npos; at += 2) FBefore.insert(at, 1, '\r');
    return FFile = FFolder.File(name, FBefore);
  }
  void Load(const TBuildTarget& target, TVersionParts parts = TVersionParts::All) {
    LoadVersionInfo(FFile, target, parts, FInfo);
  }
  void Save(const TBuildTarget& target, TVersionParts parts = TVersionParts::All) {
    SaveVersionInfo(FFile, target, parts, FInfo,
                    [](const Text& value) { return ReplaceAll(value, u"%Year%", u"2026"); });
  }
  // Lines that the file has lost and won.
  std::vector<Bytes> Changes() {
    const std::vector<Text> before = Split(FromUtf8(FBefore), u'\n');
    const std::vector<Text> after = Split(FromUtf8(FileSystem::ReadFile(FFile)), u'\n');
    std::vector<Bytes> changes;
    auto add = [&](const char* sign, const std::vector<Text>& lines, std::vector<Text> others) {
      for (const Text& line : lines) {
        const auto same = std::ranges::find(others, line);
        if (same != others.end()) others.erase(same);
        else changes.push_back(sign + ToUtf8(Trim(line)));
      }
    };
    add("-", before, after);
    add("+", after, before);
    return changes;
  }

  TemporaryFolder FFolder;
  Text FFile;
  Bytes FBefore;
  TVersionInfoContainer FInfo;
};

TEST_F(ProjectVersion, WhatIsSavedUnchangedLeavesTheFileAsItIs) {
  for (auto& [sample, target] : std::vector<std::pair<Text, TBuildTarget>>{{u"Ledger2006.bdsproj", {Delphi2006}},
                                                                         {u"Ledger2007.dproj", {Delphi2007}}}) {
    Sample(sample);
    Load(target);
    Save(target);
    EXPECT_THAT(Changes(), ElementsAre()) << ToUtf8(sample);
  }
}

TEST_F(ProjectVersion, IniFilesLoseNoComment) {
  Sample(u"Ledger7.dof");
  Load({Delphi7});
  EXPECT_EQ(FInfo.GetFileVersion(), u"2.1.0.417");
  EXPECT_EQ(FInfo.Locale, 1031);
  ++FInfo.BuildVersion;
  Save({Delphi7}, TVersionParts::Numbers);
  EXPECT_THAT(Changes(), ElementsAre("-Build=417", "-FileVersion=2.1.0.417", "+Build=418", "+Release=0",
                                     "+FileVersion=2.1.0.418"));
  FInfo.VersionInfoKeys.SetText(u"CompanyName=Blue Heron %Year%");
  Save({Delphi7});
  const Text after = FromUtf8(FileSystem::ReadFile(FFile));
  EXPECT_TRUE(after.ends_with(u"[Version Info Keys]\r\nCompanyName=Blue Heron 2026\r\nFileVersion=2.1.0.418\r\n"));
  EXPECT_NE(after.find(u"; kept by hand\r\n"), Text::npos);
}

TEST_F(ProjectVersion, XmlFilesChangeWhereTheyHaveAnElement) {
  Sample(u"Ledger2006.bdsproj");
  Load({Delphi2006});
  EXPECT_THAT(FInfo.GetFileVersion(), u"3.0.1.0");
  FInfo.MinorVersion = 4;
  FInfo.BuildVersion = 5;  // has no element
  FInfo.VersionInfoKeys.SetValue(u"Comments", u"<%Year%>");
  Save({Delphi2006});
  EXPECT_THAT(Changes(),
              ElementsAre("-<VersionInfo Name=\"MinorVer\">0</VersionInfo>",
                          "-<VersionInfoKeys Name=\"FileVersion\">3.0.1.0</VersionInfoKeys>",
                          "-<VersionInfoKeys Name=\"Comments\"></VersionInfoKeys>",
                          "+<VersionInfo Name=\"MinorVer\">4</VersionInfo>",
                          "+<VersionInfoKeys Name=\"FileVersion\">3.4.1.5</VersionInfoKeys>",
                          "+<VersionInfoKeys Name=\"Comments\">&lt;2026&gt;</VersionInfoKeys>"));
}

TEST_F(ProjectVersion, TheLinkedProductVersionFollows) {
  Sample(u"Ledger2007.dproj");
  FInfo.AutoUpdateProductVersionString = true;
  Load({Delphi2007});
  FInfo.BuildVersion = 10;
  Save({Delphi2007});
  Load({Delphi2007});
  EXPECT_EQ(FInfo.VersionInfoKeys.GetText(), u"FileVersion=4.0.0.10\r\nProductVersion=4.0.0.10\r\n");
}

TEST_F(ProjectVersion, ConfigurationsGetWhatTheyDoNotInherit) {
  Sample(u"Ledger12.dproj");
  Load({Delphi12, u"Debug"});
  EXPECT_EQ(FInfo.GetFileVersion(), u"5.2.0.0");  // from Base and from the configuration
  const TBuildTarget release{Delphi12, u"Release", TPlatform::Win64};
  Load(release);
  EXPECT_EQ(FInfo.GetFileVersion(), u"5.0.0.0");
  FInfo.BuildVersion = 6;
  Save(release, TVersionParts::Numbers);
  EXPECT_THAT(Changes(), ElementsAre("+<PropertyGroup Condition=\"'$(Cfg_2_Win64)'!=''\">",
                                     "+<VerInfo_MinorVer>0</VerInfo_MinorVer>",
                                     "+<VerInfo_Release>0</VerInfo_Release>",
                                     "+<VerInfo_Build>6</VerInfo_Build>", "+</PropertyGroup>"));
  FInfo.VersionInfoKeys.SetValue(u"CompanyName", u"\"Blue\" Heron");
  Save(release);
  Load(release);
  EXPECT_EQ(FInfo.VersionInfoKeys.GetText(),
            u"CompanyName=Blue Heron\r\nFileVersion=5.0.0.6\r\nProductVersion=5.0.0.0\r\n");
  const Text complaint = u"The project has no configuration \"Unknown\"";
  EXPECT_EQ(ErrorOf([&] { Load({Delphi12, u"Unknown"}); }), complaint);
  EXPECT_EQ(ErrorOf([&] { Save({Delphi12, u"Unknown"}); }), complaint);
}

TEST_F(ProjectVersion, WhatFailsIsTold) {
  FFile = FFolder.File(u"none.dpr");
  EXPECT_TRUE(ErrorOf([&] { Load({Delphi5}); })
                  .ends_with(u"Settings file does not exist : " + FFolder.File(u"none.dof")));
  EXPECT_EQ(ErrorOf([&] { Save({DelphiXE}); }), u"File does not exist : " + FFolder.File(u"none.dproj"));
  Sample(u"Ledger12.dproj");
  FileSystem::SetAttributes(FFile, {TFileAttribute::faReadOnly});
  EXPECT_TRUE(ErrorOf([&] { Save({Delphi12, u"Debug"}); })
                  .starts_with(u"Error saving changes to settings file : "));
}

}  // namespace Orvane::Delphi
