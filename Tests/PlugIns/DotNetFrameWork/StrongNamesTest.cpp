/*
 * Checks the actions built on sn.exe: which switch and arguments they pass, how exit codes become
 * results and what validation demands. Where the behaviour of the tool matters, a shell script
 * takes its place at SDK/sn.exe; the other tests compare arguments, messages or the number of
 * findings.
 */
#include "DotNetTest.h"

#include "Core/Actions/ValidateErrorList.h"

using namespace Orvane;
using testing::Contains;
using testing::ElementsAre;

namespace {

class StrongNamesThreads : public TDotNetTest {};

}  // namespace

TEST_F(StrongNamesThreads, TheToolGetsItsArguments) {
  // The kinds of source and target choose the switch: from key file to key file is the default and
  // gives -p, a container as source gives -pc, and the clipboard gives -o without a target. Quotes
  // around a path are gone when it reaches the tool.
  const std::tuple<Text, Settings, std::vector<std::string>> cases[] = {
      {u"Generate Key Pair", {{u"OutputFile", u"\"my key.snk\""}}, {"-k", "my key.snk"}},
      {u"Verify Assembly Strong Name", {{u"Assembly", u"a.dll"}}, {"-v", "a.dll"}},
      {u"Verify Assembly Strong Name", {{u"Assembly", u"a.dll"}, {u"Force", u"True"}}, {"-vf", "a.dll"}},
      {u"Install Key file", {{u"KeyFile", u"k"}, {u"ContainerFile", u"the box"}}, {"-i", "k", "the box"}},
      {u"Extract Public Key", {{u"FromKeyFile", u"k"}, {u"ToKeyFile", u"to"}}, {"-p", "k", "to"}},
      {u"Extract Public Key", {{u"FromKeyFile", u"k"}, {u"ExtractToType", u"extractToClipboard"}}, {"-o", "k"}},
      {u"Extract Public Key",
       {{u"ExtractFromType", u"extractFromContainer"}, {u"FromContainer", u"c"}, {u"ToKeyFile", u"to"}},
       {"-pc", "c", "to"}},
      {u"Re-sign Assembly", {{u"Assembly", u"a.dll"}, {u"KeyFile", u"k"}}, {"-R", "a.dll", "k"}},
      {u"Re-sign Assembly",
       {{u"Assembly", u"a.dll"}, {u"UseKeyFile", u"False"}, {u"Container", u"c"}},
       {"-Rc", "a.dll", "c"}},
  };
  for (auto& [action, settings, arguments] : cases)
    EXPECT_EQ(ArgumentsOf(u"SDK/sn.exe", action, settings), arguments);
}

TEST_F(StrongNamesThreads, OptionsMayStandOnSeveralLines) {
  // The script fails unless it gets exactly three arguments: -T, a b.dll and -q. So a line break
  // separates options as a space does, while quotes keep a path whole.
  const TStandInTool tool(FFolder.File(u"SDK/sn.exe"), u"test $# = 3");
  Run(u"Run SN.EXE", {{u"Options", u"-T \"a b.dll\"\r\n-q"}, {u"StartDir", FFolder.Path()}}, true);
}

// And not below the folder of the tool.
TEST_F(StrongNamesThreads, RelativePathsLeadFromOurFolder) {
  const TStandInTool tool(FFolder.File(u"SDK/sn.exe"), u"touch \"$2\"");
  // The script creates the file named by its second argument, the one after -k. A path resolved
  // against the wrong folder would leave my.snk missing from ours.
  Run(u"Generate Key Pair", {{u"OutputFile", Path::Relative(FFolder.File(u"my.snk"), {})}}, true);
  EXPECT_TRUE(FileSystem::FileExists(FFolder.File(u"my.snk")));
}

TEST_F(StrongNamesThreads, SomeKeysCannotBeExtracted) {
  EXPECT_THAT(Run(u"Extract Public Key",
                  {{u"ExtractFromType", u"extractFromAssembly"},
                   {u"FromAssembly", u"a"},
                   {u"ExtractToType", u"extractToCSV"}},
                  false),
              ElementsAre(u"E The options for the infile and outfile are not valid"));
}

TEST_F(StrongNamesThreads, AnAssemblyMayBeExpectedToBeInvalid) {
  const Text assembly = FFolder.File(u"a.dll");
  FileSystem::SaveQuickly(assembly, "x");
  for (bool isValid : {true, false}) {
    const TStandInTool tool(FFolder.File(u"SDK/sn.exe"), isValid ? u"exit 0" : u"exit 1");
    Run(u"Verify Assembly Strong Name", {{u"Assembly", assembly}}, isValid);
    // FailIfValid turns the verdict round: exit code 0 now fails the action, and 1 lets it
    // succeed.
    Run(u"Verify Assembly Strong Name", {{u"Assembly", assembly}, {u"FailIfValid", u"True"}}, !isValid);
  }
  // A missing assembly doesn't count as an invalid one, so the action fails here as well.
  EXPECT_THAT(Run(u"Verify Assembly Strong Name", {{u"Assembly", u"none.dll"}, {u"FailIfValid", u"True"}}, false),
              ElementsAre(u"E Assembly does not exist : none.dll"));
}

TEST_F(StrongNamesThreads, OnlyWhatIsChosenMustBeSet) {
  const auto findings = [this](TextView name, const Settings& settings) {
    auto action = New(name, settings);
    TPMActionValidationError error(*action, {}, {});
    action->Validate(error);
    return error.GetErrors().GetCount();
  };
  // Both values belong to kinds that are not chosen. The defaults want a key file on each side,
  // and both are empty, hence two findings.
  EXPECT_EQ(findings(u"Extract Public Key", {{u"FromAssembly", u"a"}, {u"ToCSV", u"b"}}), 2);
  EXPECT_EQ(findings(u"Extract Public Key", {{u"FromKeyFile", u"a"}, {u"ExtractToType", u"extractToClipboard"}}),
            0);
  // The key file is set but not chosen; the container is chosen but empty.
  EXPECT_EQ(findings(u"Re-sign Assembly", {{u"Assembly", u"a"}, {u"UseKeyFile", u"False"}, {u"KeyFile", u"a"}}),
            1);
  Install({}, {});
  EXPECT_EQ(findings(u"Generate Key Pair", {{u"OutputFile", u"a"}}), 1);  // there is no SDK
}
