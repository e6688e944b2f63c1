/*
 * Checks how version information is read from a program file and how a resource script is written
 * from a property set. For the script, LoadFromPropertySet fills a container, and
 * GenerateVersionInfoRC turns its numbers, flags and keys into lines, expanding the texts through
 * a function given to the container. The tests compare either the whole script or the lines that a
 * setting changes.
 */
#include "Core/ProjectObjects/ActionInternal.h"
#include "Core/ProjectObjects/PropertySetTypeRegistry.h"
#include "Core/ProjectObjects/VersionInfo.h"
#include "Core/ProjectObjects/VersionInfoContainer.h"

#include "Samples.h"

using namespace Orvane;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

const Text Library = FromUtf8(TEST_FILES_DIR) + u"/../../Runtime/Versions/Library.dll";

// Stands in for a running action: expressions come back unchanged, and messages are kept as text
// with their status in front.
struct TSampleAction : IPMActionInternal {
  bool TryExpandExpression(TextView, TextView value, Text& expanded, bool) override {
    return expanded = value, true;
  }
  void SendMessage(TextView text, TStatusTag tag) override {
    Messages.push_back(Concat({EnumInfo::Of<TStatusTag>().NameOf(int(tag)), u": ", text}));
  }
  bool IsStopSignalled() const override { return false; }
  Variant GetVariableValue(TextView) const override { return {}; }
  std::vector<Text> Messages;
};

// Expands one variable, and fails for what it doesn't know.
bool Expand(const Text&, const Text& value, Text& result, bool) {
  result = ReplaceAll(value, u"%Year%", u"2024");
  return Pos(u"%", result) == 0;
}

// Puts "stopped" before whatever lines were produced when generation fails, so a test can tell a
// script broken off midway from one that never began. "Tool" is the module name that replaces
// $(modulename).
std::string Script(TVersionInfoContainer& information,
                   const TVersionInfo::TBeforeWriting& beforeWriting = {}) {
  TStrings lines;
  bool done = TVersionInfo::GenerateVersionInfoRC(information, lines, u"Tool", false, beforeWriting);
  return (done ? "" : "stopped\n") + ToUtf8(ReplaceAll(lines.GetText(), u"\r\n", u"\n"));
}

}  // namespace

TEST_F(ProjectObjects, TheVersionOfAProgramIsRead) {
  TSampleAction action;
  TVersionRec version = TVersionInfo::GetVersion(Library, &action);
  EXPECT_TRUE(version.Loaded);
  EXPECT_EQ(version.FileName, u"Library.dll");
  EXPECT_EQ(version.FileVersion, u"2.5.0.65535");
  // The largest number a 16-bit part of a version can hold; read as signed it would come out as
  // -1.
  EXPECT_EQ(version.BuildVersion, 65535);
  EXPECT_EQ(version.Signature, u"FEEF04BD");
  EXPECT_EQ(version.CompanyName, u"Mill & Sons");
  EXPECT_EQ(version.ProductVersion, u"2.5 beta");
  EXPECT_THAT(action.Messages, ElementsAre());
  EXPECT_EQ(TVersionInfo::GetCustomValue(Library, u"Built by"), u"nightly");
  EXPECT_EQ(TVersionInfo::GetCustomValue({}, u"Built by"), u"");

  // An empty file name means the running program. Having no version isn't an exception: Loaded
  // stays false, and the message goes to the action with the status given here.
  version = TVersionInfo::GetVersion({}, &action, TStatusTag::Warning);  // this test has no version
  EXPECT_FALSE(version.Loaded);
  EXPECT_EQ(version.FileName, u"");
  EXPECT_THAT(action.Messages, ElementsAre(u"Warning: Version Information block not in file"));
}

TEST_F(ProjectObjects, APropertySetBecomesAResourceScript) {
  auto set = PropertySetTypeRegistry()->CreatePropertySet(u"Win32 Version Info");
  const std::pair<const char16_t*, const char16_t*> values[] = {{u"MajorVersion", u"1"},
                                                                {u"MinorVersion", u"2"},
                                                                {u"BuildVersion", u"17"},
                                                                {u"FileFlagDebug", u"True"},
                                                                {u"FileFlagSpecial", u"True"},
                                                                {u"SpecialBuildDetails", u"For the fair"},
                                                                {u"FileTypeDRV", u"True"},
                                                                {u"FileTypeDLL", u"True"},
                                                                {u"CompanyName", u"Mill \"&\" Sons"},
                                                                {u"LegalCopyright", u"\\251 %Year%"},
                                                                {u"InternalName", u"$(modulename).Driver"},
                                                                {u"ProductName", u"  "},
                                                                {u"FileVersionString", u"ignored"},
                                                                {u"IncludeCompileDate", u"False"}};
  for (auto& [name, value] : values) set->SetPropertyAsString(name, value);
  TVersionInfoContainer information(Expand);
  // A key left over from earlier use. Loading has to remove it, and the script below shows that it
  // did.
  information.VersionInfoKeys.Add(u"Old=key");
  TVersionInfo::LoadFromPropertySet(*set, information);

  // Quotes inside a value are doubled, each value ends in \0, and the year is filled in by Expand.
  EXPECT_EQ(Script(information), R"(FILEVERSION 1,2,0,17
PRODUCTVERSION 1,2,0,17
FILEFLAGSMASK 0x3FL
FILEFLAGS 0x21L
FILEOS 0x40004L
FILETYPE 0x3L
FILESUBTYPE 0x00L
BEGIN
    BLOCK "StringFileInfo"
    BEGIN
         BLOCK "040904E4"
         BEGIN
              VALUE "CompanyName", "Mill ""&"" Sons\0"
              VALUE "FileVersion", "1.2.0.17\0"
              VALUE "InternalName", "Tool.Driver\0"
              VALUE "LegalCopyright", "\251 2024\0"
              VALUE "SpecialBuildDetails", "For the fair\0"
              VALUE "ProductVersion", "1.2.0.17\0"
         END
    END
    BLOCK "VarFileInfo"
    BEGIN
         VALUE "Translation", 0x0409, 1252
    END
END
)");

  auto other = PropertySetTypeRegistry()->CreatePropertySet(u".Net Assembly Info");
  EXPECT_EQ(ErrorOf([&] { TVersionInfo::LoadFromPropertySet(*other, information); }),
            u"Invalid property set passed to TVersionInfo.LoadFromPropertySet!");
}

TEST_F(ProjectObjects, AScriptTakesItsVersionsFromWhereTheyAre) {
  TVersionInfoContainer information(Expand);
  information.LinkFileAndProductVersion = false;
  information.AutoUpdateProductVersionString = true;
  // With the link off and the numbers at 0, both version lines are taken from the digits that
  // begin this text, and "beta" is left out.
  information.ProductVersion = u"2.5.0.17 beta";
  EXPECT_THAT(Script(information), HasSubstr("FILEVERSION 2,5,0,17\nPRODUCTVERSION 2,5,0,17\n"));

  information.MajorVersion = 3;
  // This text has no digits to take, so both lines fall back on the container's numbers, 3,0,0,0.
  // The string itself still appears as the product version.
  information.ProductVersion = u"Spring";
  EXPECT_THAT(Script(information), HasSubstr("FILEVERSION 3,0,0,0\nPRODUCTVERSION 3,0,0,0\n"));
  EXPECT_THAT(Script(information), HasSubstr("VALUE \"ProductVersion\", \"Spring\\0\""));
  // With both switches off, the strings come from the keys: "third" is written as it is, and the
  // product version, which has no key, is empty.
  information.AutoUpdateProductVersionString = information.AutoUpdateFileVersionString = false;
  information.VersionInfoKeys.SetValue(u"FileVersion", u"third");
  EXPECT_THAT(Script(information), HasSubstr("VALUE \"ProductVersion\", \"\\0\""));
  EXPECT_THAT(Script(information), HasSubstr("VALUE \"FileVersion\", \"third\\0\""));

  // The callback may change the version texts before anything is written, and dots become commas,
  // so 9.9 gives 9,9. Returning false goes on; returning true, as below, stops before the first
  // line.
  auto change = [](Text& file, Text&) { return file = u"9.9", false; };
  EXPECT_THAT(Script(information, change), HasSubstr("FILEVERSION 9,9\n"));
  EXPECT_EQ(Script(information, [](Text&, Text&) { return true; }), "stopped\n");
  // Backslashes are doubled and the line break becomes \n, so the text can't end its string early
  // or start a line of its own in the script.
  information.VersionInfoKeys.SetValue(u"Comments", u"C:\\\nEND\\");
  EXPECT_THAT(Script(information), HasSubstr(R"(VALUE "Comments", "C:\\\nEND\\\0")"));
  // Expand fails for this variable only when the strings are reached, so the head of the script is
  // already in the lines. The result has to be checked before they are used.
  information.VersionInfoKeys.SetValue(u"Comments", u"%Unknown%");
  EXPECT_THAT(Script(information), testing::StartsWith("stopped\nFILEVERSION"));
  // Without a function to expand texts, a container produces no lines at all.
  TVersionInfoContainer unable;
  EXPECT_EQ(Script(unable), "stopped\n");
}
