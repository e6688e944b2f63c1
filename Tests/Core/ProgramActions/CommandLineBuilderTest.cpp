#include "Core/Actions/Action.h"
#include "Core/Actions/CommandLineBuilder.h"
#include "Core/Utils/SecretsInSight.h"
#include "Runtime/CommandLine.h"
#include "Runtime/Path.h"
#include "Support.h"

#include <gmock/gmock.h>

using namespace Orvane;
using enum TQuoted;

TEST(CommandLineBuilder, QuotesValuesByTheirStyle) {
  const std::tuple<const char16_t*, const char16_t*, TQuoted, const char16_t*> cases[] = {
      {u"/out", u"a b", qtAutoDouble, u"/out \"a b\""},
      {u"/out", u"ab", qtAutoDouble, u"/out ab"},
      {u"", u"\"ab\"", qtAutoDouble, u"ab"},  // the quotes that it has count for nothing
      {u"", u"\"ab\"", qtDouble, u"\"ab\""},
      {u"/p", u"C:\\a b\\", qtAutoDouble, u"/p \"C:\\a b\\\\\""},  // or the quote would be a part of it
      {u"", u"'a b'", qtAutoSingle, u"'a b'"},
      {u"", u"ab", qtSingle, u"'ab'"},
      {u"", u"\"a b\"", qtNone, u"\"a b\""},
      {u"-v -x", u"", qtDouble, u"-v -x"},
  };
  for (auto& [name, value, quoted, expected] : cases) {
    TCommandLine line;
    line.AddArgument(name, value, quoted);
    EXPECT_EQ(line.GetAsString(), expected);
  }
  TCommandLine line;
  line.AddArgument(u"a file", u"", qtAutoDouble)->SetQuoteName(true);
  EXPECT_EQ(line.GetAsString(), u"\"a file\"");
}

TEST(CommandLineBuilder, ShowsTheLogNoPasswords) {
  TCommandLine line;
  line.SetDefValueSep(u"=");
  line.AddPasswordArgument(u"/pass", u"secret", qtDouble);
  line.AddPasswordArgument(u"secret", u"", qtNone);
  line.AddArgument(TExpanded(u"-u me:secret", u"-u me:*****"));
  EXPECT_EQ(line.GetAsString(), u"/pass=\"secret\" secret -u me:secret");
  EXPECT_EQ(line.GetAsLogString(), u"/pass=\"****\" **** -u me:*****");
}

// Programs print the command line that they were given.
TEST(CommandLineBuilder, PasswordsAreHiddenInWhatProgramsSay) {
  const TSecretsInSight secrets;
  auto action = Make<TPMAction>();
  TCommandLine line(*action);
  line.AddPasswordArgument(u"/pass", u"\"first one\"", qtNone);
  line.AddOption(u"-p", u"Password", u"se\"cond", {.IsPassword = true});
  EXPECT_EQ(TSecretsInSight::Hide(u"got first one and se\"cond"), u"got ***** and *****");
}

TEST(CommandLineBuilder, TakesPasswordsAsTheyAre) {
  auto action = Make<TPMAction>();
  TCommandLine line(*action);
  line.AddOption(u"-p", u"Password", u"a\"b c", {.IsPassword = true});
  line.AddArgument(u"-v", u"", qtNone);
  EXPECT_THAT(SplitCommandLine(line.GetAsString()), testing::ElementsAre(u"-p", u"a\"b c", u"-v"));
  EXPECT_EQ(line.GetAsLogString(), u"-p **** -v");
}

TEST(CommandLineBuilder, InputsAreFoundFromWhereTheToolStarts) {
  TemporaryFolder folder;
  const Text file = folder.File(u"a b.dll", ""), relative = Path::Relative(file, {});
  auto action = Make<TPMAction>();
  TCommandLine line(*action);
  line.AddInput(u"/r:", u"Reference", ReplaceAll(relative, u"/", u"\\"));
  line.AddInput({}, u"Folders", Concat({u"none\\x;", Path::Folder(relative)}));
  EXPECT_THAT(SplitCommandLine(line.GetAsString()),
              testing::ElementsAre(u"/r:" + file, Concat({u"none/x;", folder.Path(), u"/"})));
}

TEST(CommandLineBuilder, PutsArgumentsBesideOthers) {
  TCommandLine line;
  auto b = line.AddArgument(u"b", u"", qtNone);
  line.SetDefArgSep(u";");  // from now on
  auto c = line.AddArgumentAfter(b, u"c", u"", qtNone);
  EXPECT_TRUE(line.AddArgumentBefore(u"b", u"a", u"", qtNone));
  EXPECT_FALSE(line.AddArgumentAfter(u"B", u"x", u"", qtNone));
  EXPECT_EQ(line.GetAsString(), u"a;b c");
  line.RemoveArgument2(u"a");
  line.RemoveArgument2(u"none");
  EXPECT_TRUE(line.InsertArgumentAfter(Make<TArgument>(TExpanded(u"d"), TExpanded()), c));
  EXPECT_TRUE(line.InsertArgumentBefore(Make<TArgument>(TExpanded(u"e"), TExpanded()), u"d"));
  line.RemoveArgument(b);
  EXPECT_FALSE(line.InsertArgumentBefore(b, b));
  EXPECT_EQ(line.GetAsString(), u"c;e d");
  EXPECT_FALSE(line.GetArgument(3));
}
