#include "Libraries/CommandLine/OptionsRegistry.h"

#include "Libraries/CommandLine/TextColumns.h"
#include "Support.h"

#include <gmock/gmock.h>

using namespace Orvane;
using TRegistry = TOptionsRegistry;

namespace {

enum class TColour { Red, Green };
void Describe(EnumBuilder<TColour>& e) { e.Members(u"Red Green"); }

class CommandLine : public testing::Test {
protected:
  void SetUp() override {
    TRegistry::Clear();
    TRegistry::SetNameValueSeparator(u":");
    TRegistry::SetConsoleWidth(1000);
    TRegistry::SetDescriptionTab(20);
  }

  // The errors of a command line.
  static Text Parse(const std::vector<Text>& arguments) { return TRegistry::Parse(arguments)->GetErrorText(); }

  // The usage of the program, or of a command.
  static Text Usage(bool printDefaultUsage) {
    Text text;
    TRegistry::PrintUsage([&](const Text& line) { text += line + u'\n'; }, printDefaultUsage);
    return text;
  }
  static Text Usage(TextView command) {
    Text text;
    TRegistry::PrintUsage(command, [&](const Text& line) { text += line + u'\n'; });
    return text;
  }
};

}  // namespace

TEST_F(CommandLine, FillsVariablesOfManyTypes) {
  bool verbose = false, colourless = true;
  int level = 0;
  double share = 0;
  TColour colour{};
  Text name;
  std::optional<Text> log;
  std::vector<int64_t> sizes;
  TRegistry::RegisterOption(u"verbose", u"v", u"", verbose);
  TRegistry::RegisterOption(u"colourless", u"", u"", colourless);
  TRegistry::RegisterOption(u"level", u"", u"", level);
  TRegistry::RegisterOption(u"share", u"", u"", share);
  TRegistry::RegisterOption(u"colour", u"", u"", colour);
  TRegistry::RegisterOption(u"name", u"", u"", name);
  TRegistry::RegisterOption(u"log", u"", u"", log);
  TRegistry::RegisterOption(u"size", u"", u"", sizes);
  EXPECT_EQ(Parse({u"-V", u"--colourless:off", u"/level:3", u"@share:0.5", u"-colour:green", u"--name:\"a:b\"",
                   u"-size:1", u"-size:2", u""}),
            u"");
  EXPECT_TRUE(verbose && !colourless && level == 3 && share == 0.5 && colour == TColour::Green);
  EXPECT_EQ(name, u"a:b");
  EXPECT_FALSE(log);
  EXPECT_EQ(sizes, (std::vector<int64_t>{1, 2}));

  EXPECT_EQ(Parse({u"-v:maybe", u"-level:x", u"-colour:blue"}),
            u"Error setting option : v to maybe : Invalid value, not boolean\r\n"
            u"Error setting option : level to x : 'x' is not a valid integer value\r\n"
            u"Error setting option : colour to blue : 'blue' is not a valid TColour\r\n");
}

TEST_F(CommandLine, TakesTheNextArgumentAsTheValue) {
  bool verbose = false;
  Text output, file;
  TRegistry::SetNameValueSeparator(u" ");
  TRegistry::RegisterOption(u"o", u"", u"", output);
  TRegistry::RegisterOption(u"v", u"", u"", verbose);
  TRegistry::RegisterUnNamedOption(u"file", u"", file);
  EXPECT_EQ(Parse({u"-o", u"/tmp/x", u"-v", u"/tmp/y"}), u"");  // roots of paths, not options
  EXPECT_EQ(output, u"/tmp/x");
  EXPECT_EQ(file, u"/tmp/y");
  EXPECT_TRUE(verbose);
  EXPECT_EQ(Parse({u"-v", u"no"}), u"");
  EXPECT_FALSE(verbose);
  EXPECT_EQ(Parse({u"-o", u"/v"}), u"Option [o] expected a following  <value> but none was found\r\n");
  EXPECT_TRUE(verbose);
  EXPECT_EQ(Parse({u"-o"}), u"Option [o] expected a following  <value> but none was found\r\n");
}

TEST_F(CommandLine, CommandsHaveOptionsOfTheirOwn) {
  bool force = false, quiet = false;
  Text project;
  TRegistry::RegisterOption(u"quiet", u"q", u"", quiet);
  const auto build = TRegistry::RegisterCommand(u"build", u"b", u"", u"", u"");
  build.RegisterOption(u"force", u"f", u"", force);
  build.RegisterUnNamedOption(u"project", u"", project);
  const auto result = TRegistry::Parse({u"Build", u"-f", u"build", u"-q", u"more", u"-x:1"});
  EXPECT_EQ(result->GetCommandName(), u"build");
  EXPECT_TRUE(force && quiet);
  EXPECT_EQ(project, u"build");
  EXPECT_EQ(result->GetErrorText(), u"Unknown option : more\r\nUnknown command line option : -x:1\r\n");
  EXPECT_EQ(Parse({u"-f"}), u"Unknown command line option : -f\r\n");
  EXPECT_EQ(ErrorOf<EListError>([] { TRegistry::RegisterCommand(u"BUILD", u"", u"", u"", u""); }),
            u"There is a command \"BUILD\" already");
}

TEST_F(CommandLine, SaysWhatIsMissing) {
  Text text;
  TRegistry::RegisterUnNamedOption(u"first", u"", text)->Required();
  TRegistry::RegisterUnNamedOption(u"second", u"", text)->Required();
  TRegistry::RegisterOption(u"level", u"l", u"", text)->Required();
  const auto build = TRegistry::RegisterCommand(u"build", u"", u"", u"", u"");
  build.RegisterOption(u"name", u"", u"", text)->Required();
  build.RegisterUnNamedOption(u"project", u"", text)->Required();
  EXPECT_EQ(Parse({u"-l:", u"build"}),
            u"Option [l] expected a following :<value> but none was found\r\n"
            u"Required option [level] was not specified\r\n"
            u"Required parameter <first> was not specified\r\n"
            u"Required parameter <project> was not specified\r\n"
            u"Required option [name] was not specified\r\n");
}

TEST_F(CommandLine, ReadsArgumentsFromFiles) {
  const TemporaryFolder folder;
  std::vector<Text> names;
  TRegistry::RegisterOption(u"name", u"", u"", names);
  TRegistry::RegisterOptionFile(u"options", u"", u"")->Required();
  const Text inner = folder.File(u"inner", "\xEF\xBB\xBF-name:\xC3\xA9\r\n\r\n-name:a b");
  const Text outer = folder.File(u"outer", "-name:1\n-options:" + ToUtf8(inner) + "\n-name:2\n");
  EXPECT_EQ(Parse({u"-options:" + outer, u"-name:3"}), u"");
  EXPECT_EQ(names, (std::vector<Text>{u"1", u"é", u"a b", u"2", u"3"}));

  EXPECT_EQ(Parse({u"-options:/nowhere"}), u"Parameter File [/nowhere] does not exist\r\n");
  const Text endless = folder.File(u"endless");
  folder.File(u"endless", "-options:" + ToUtf8(endless));
  EXPECT_EQ(Parse({u"-options:" + endless}), Concat({u"Error parsing Parameter File [", endless,
                                                     u"] : Parameter files name each other too deeply\r\n"}));
}

TEST_F(CommandLine, PrintsTheUsageInColumns) {
  TRegistry::SetConsoleWidth(41);
  bool flag = false;
  Text text;
  TRegistry::RegisterOption(u"verbose", u"v", u"tell more", flag);
  TRegistry::RegisterOption(u"Level", u"", u"how much, from 'no word' to all", text)->Marked();
  TRegistry::RegisterUnNamedOption(u"file", u"", text);
  const Text options =
      u"\nOptions:\n"
      u" <file>  \n"
      u" -Level:<Level> +   how much, from\n"
      u"                    'no word' to all\n"
      u"\n"
      u" -verbose|-v        tell more\n";
  EXPECT_EQ(Usage(false), u"\n" + options);
  EXPECT_EQ(Usage(true), u"\n\nUsage : libraries [options]\n" + options);

  TRegistry::RegisterCommand(u"Zeta", u"", u"the last of all our commands", u"", u"");
  TRegistry::RegisterCommand(u"hidden", u"", u"", u"", u"", false);
  const auto alpha = TRegistry::RegisterCommand(u"alpha", u"", u"the first", u"It helps.", u"<x>");
  alpha.RegisterOption(u"x", u"", u"", flag);
  alpha.GetExamples()->Add(u"alpha 1");
  EXPECT_EQ(Usage(true), u"\nUsage : libraries [command] [options]\n\nCommands :\n"
                         u" alpha              the first\n\n"
                         u" Zeta               the last of all\n"
                         u"                    our commands\n\n" +
                             options);
  EXPECT_EQ(Usage(TextView(u"ALPHA")), u"Usage: libraries <x>\n\nthe first\n\nIt helps.\n\nOptions:\n -x  \n" +
                                 options.substr(10) + u"\nExamples :\n\n  libraries alpha 1\n");
  EXPECT_EQ(Usage(TextView(u"beta")), u"Unknown command : beta\n");
}

TEST_F(CommandLine, TellsHostsOfCommandsAndOptions) {
  bool flag = false;
  const auto build = TRegistry::RegisterCommand(u"build", u"", u"makes it", u"", u"");
  build.RegisterOption(u"quiet", u"q", u"say less", flag);
  build.RegisterOption(u"Force", u"", u"", flag);
  Text told;
  TRegistry::EnumerateCommands(
      [&](const Text& name, const Text& description) { told += name + u'=' + description; });
  TRegistry::EmumerateCommandOptions(u"BUILD", [&](const Text& longName, const Text& shortName, const Text& help) {
    told += Concat({u";", longName, u",", shortName, u",", help});
  });
  EXPECT_EQ(told, u"build=makes it;Force,,;quiet,q,say less");
  EXPECT_EQ(ErrorOf([] { TRegistry::EmumerateCommandOptions(u"x", [](const Ref<TOptionDefinition>&) {}); }),
            u"Unknown command : x");
}

TEST(TextColumns, BreakWhereTheyMay) {
  const struct {
    const char16_t* Text;
    int Width;
    std::vector<std::u16string> Lines;
  } cases[] = {
      {u"", 5, {}},
      {u"one two", 7, {u"one two"}},
      {u"one two three", 8, {u"one two", u"three"}},
      {u"well-known", 6, {u"well-", u"known"}},
      {u"verylongword and", 4, {u"verylongword", u"and"}},
      {u"a\r\n\r\nb", 4, {u"a", u"", u"b"}},
      {u"say \"a b c d\" now", 8, {u"say", u"\"a b c d\"", u"now"}},
      {u"don't break can't", 9, {u"don't", u"break", u"can't"}},
  };
  for (auto& c : cases) EXPECT_EQ(WrapText(c.Text, c.Width, u" -\t"), c.Lines) << ToUtf8(c.Text);
}
