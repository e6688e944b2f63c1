/*
 * Runs the property set actions from text outlines and checks their messages, variables and
 * success. With puts the definition of a set named Version, 7.12, in front of an outline, so each
 * call starts from the same values and nothing carries over from the call before. Tests that look
 * for warnings call Messages themselves, because With does not ask for them. Succeeded is read
 * right after a run, since it speaks of the latest one.
 */
#include "../OutlinedProject.h"

using namespace Orvane;

namespace {

class PropertySetActionThreads : public TOutlineTest {
protected:
  Text With(TextView outline) {
    // The two blanks before VersionSet put it below the define action as its child; the outline
    // then starts at the margin again.
    const Text all = Concat({u"action.propertyset.define PropertySetName=Version\n  ", VersionSet, u"\n", outline});
    return Join(Messages(all, u"DIES"), u"|");
  }
  // Built anew with each fixture. The class information is dereferenced at once, so the class must
  // be known by its name at that time.
  const Text VersionSet = TSerializationRegistry::FindSerializeName(
                              *ClassInfo::FindByName(u"TPMWin32VersionNumberPropertySetObject")) +
                          u" MajorVersion=7 MinorVersion=12";
  TemporaryFolder Folder;
};

}  // namespace

TEST_F(PropertySetActionThreads, BeginWithWhatTheProjectSaysAndCount) {
  // The variable has to exist before the run in which tovariable fills it.
  Define(u"V");
  const TextView outline =
      u"action.propertyset.incvalue PropertySetName=Version TheProperty=MinorVersion IncrementBy=3\n"
      u"action.propertyset.setvalues PropertySetName=Version ValuesToSet=MajorVersion=True SetValuesTo=8\n"
      u"action.propertyset.tovariable PropertySetName=Version ChosenProperties=MajorVersion¶MinorVersion PMVariable=V "
      u"Separator=. PadLength=3 PadCharacter=0";
  // The second run must give the same result: 12 + 3 is 15 again, where a set kept from the first
  // run would give 18. PadLength 3 with 0 turns 8 and 15 into 008 and 015, and the separator joins
  // them to 008.015.
  for (int run = 0; run < 2; run++) {
    EXPECT_EQ(With(outline), u"Property MinorVersion is now 15|Setting 1 property values on PropertySet Version|"
                             u"Property MajorVersion set to 8|V set to 008.015");
    EXPECT_EQ(ValueOf(u"V"), Variant(u"008.015"));
  }
}

TEST_F(PropertySetActionThreads, AWordIsNoVersionNumber) {
  const Text refusal = u"'beta' is no value for MajorVersion, which is of type Integer";
  EXPECT_EQ(With(u"action.propertyset.setvalues PropertySetName=Version ValuesToSet=MajorVersion=True "
                 u"SetValuesTo=beta"),
            u"Setting 1 property values on PropertySet Version|Error setting MajorVersion to beta|" + refusal);
  EXPECT_FALSE(Succeeded);
  // The same word now comes from a file. Only the end of the messages is compared, as loading may
  // report other things first.
  const Text ini = Folder.File(u"v.ini", "[S]\r\nMajorVersion=beta\r\n");
  EXPECT_TRUE(With(Concat({u"action.propertyset.loadfromini PropertySetName=Version Section=S INIFilename=", ini}))
                  .ends_with(refusal));
}

TEST_F(PropertySetActionThreads, ALineThatSetsNothingIsTold) {
  // MajorVersion lacks "=True" and is warned about, while MinorVersion=False is simply not chosen.
  // In the second action "=9" doesn't count as the value, for values come from SetValuesTo.
  const auto warnings = Messages(Concat({u"action.propertyset.define PropertySetName=Version\n  ", VersionSet,
                                         u"\naction.propertyset.setvalues PropertySetName=Version "
                                         u"ValuesToSet=MajorVersion¶MinorVersion=False SetValuesTo=8¶9"
                                         u"\naction.propertyset.setvalues PropertySetName=Version "
                                         u"ValuesToSet=MinorVersion=9"}),
                                 u"W");
  // ElementsAre demands exactly these two warnings in this order, so an extra one for
  // MinorVersion=False would fail the test.
  EXPECT_THAT(warnings, testing::ElementsAre(
                            u"\"MajorVersion\" sets no property: write its name, and =True behind it",
                            u"MinorVersion gets no value, so it is 0"));
}

TEST_F(PropertySetActionThreads, AnEmptyVariableIsNoVersionNumber) {
  Define(u"Empty", u"");
  // %Empty% is replaced before the value is judged, so the warning is the same as for a value that
  // was left out.
  const auto warnings = Messages(Concat({u"action.propertyset.define PropertySetName=Version\n  ", VersionSet,
                                         u"\naction.propertyset.setvalues PropertySetName=Version "
                                         u"ValuesToSet=MajorVersion=True SetValuesTo=%Empty%"}),
                                 u"W");
  EXPECT_THAT(warnings, testing::ElementsAre(u"MajorVersion gets no value, so it is 0"));
}

TEST_F(PropertySetActionThreads, CountsEndWhereNumbersDo) {
  // 7 + 2147483647 is 2147483654, beyond the largest 32-bit signed integer, so the action has to
  // fail rather than wrap round to a negative version.
  With(u"action.propertyset.incvalue PropertySetName=Version TheProperty=MajorVersion IncrementBy=2147483647");
  EXPECT_FALSE(Succeeded);
}

TEST_F(PropertySetActionThreads, SavedValuesComeBack) {
  const Text ini = Folder.Path() + u"/v.ini";
  // Saving and loading share this text, so both mean the same file and section. Section stands
  // last because a check below appends to it.
  const Text place = Concat({u" PropertySetName=Version INIFilename=", ini, u" Section=S"});
  EXPECT_EQ(With(u"action.propertyset.savetoini" + place), u"PropertySet saved.");
  // With defines the set with 7 again, so MajorVersion is first set to 1; the 7 logged at the end
  // can then come only from the file.
  const Text loaded = With(Concat({u"action.propertyset.setvalues PropertySetName=Version ValuesToSet=MajorVersion=True "
                                   u"SetValuesTo=1\naction.propertyset.loadfromini", place,
                                   u"\naction.propertyset.logvalues PropertySetName=Version"}));
  EXPECT_NE(loaded.find(u"Property MajorVersion is set to 7"), Text::npos) << ToUtf8(loaded);

  // The added x lengthens the section name from S to Sx, which was never saved, and loading it
  // must fail.
  With(Concat({u"action.propertyset.loadfromini", place, u"x"}));
  EXPECT_FALSE(Succeeded);
  // 2147483649 is the user's root.
  EXPECT_NE(With(u"action.propertyset.savetoregistry PropertySetName=Version RegRoot=2147483649 RegKey=Software\\V\n"
                 u"action.propertyset.loadfromreg PropertySetName=Version RegRoot=2147483649 RegKey=Software\\V")
                .find(u"PropertySet loaded"),
            Text::npos);
}

TEST_F(PropertySetActionThreads, BranchesReadASetThatAnotherOneChanges) {
  const Text type = TSerializationRegistry::FindSerializeName(
      *ClassInfo::FindByName(u"TPMWin32VersionInfoPropertySet"));
  // The names have 26 and 42 characters, so a read that caught half of a change would match
  // neither of them.
  const TextView one = u"a-name-that-is-long-enough", two = u"another-name-that-is-even-longer-than-that";
  // Four blanks place the action inside the loop, which itself stands two blanks deep below the
  // parallel group.
  const auto setTo = [](TextView name) {
    return Concat({u"    action.propertyset.setvalues PropertySetName=V ValuesToSet=CompanyName=True SetValuesTo=",
                   name, u"\n"});
  };
  // One branch swaps the name back and forth for 300 rounds while the other reads it for 600, so
  // that reads and writes overlap.
  const auto lines = Run(Concat({u"action.propertyset.define PropertySetName=V\n  ", type, u" CompanyName=", one,
                                 u"\naction.group.parallel\n  action.forloop ToValue=300\n", setTo(two),
                                 setTo(one), u"  action.forloop ToValue=600\n    say %V.CompanyName%"}));
  // Without this check, a run that broke off before it said anything would pass the loop below.
  EXPECT_THAT(lines, testing::Contains(u"build done"));
  for (auto& line : lines) {
    // Only what "say" tells is of interest; substr(2) then cuts off the letter and the blank.
    if (!line.starts_with(u"D ")) continue;
    EXPECT_THAT(line.substr(2), testing::AnyOf(one, two));
  }
}
