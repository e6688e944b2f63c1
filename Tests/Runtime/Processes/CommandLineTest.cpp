#include "Runtime/CommandLine.h"
#include "Runtime/Exceptions.h"

#include <gmock/gmock.h>

using namespace Orvane;

TEST(CommandLine, IsCutByTheRulesOfWindows) {
  const struct {
    const char16_t* Line;
    std::vector<Text> Arguments;
  } cases[] = {
      {u"", {}},
      {u"  a \t b  ", {u"a", u"b"}},
      {u"-o x\r\nmain.c \"two\nlines\"\n", {u"-o", u"x", u"main.c", u"two\nlines"}},
      {u"\"\" x", {u"", u"x"}},
      {u"\"a b\" c\" \"d", {u"a b", u"c d"}},
      {u"C:\\dir\\ \\\\server\\x", {u"C:\\dir\\", u"\\\\server\\x"}},
      {u"\"C:\\my dir\\\\\" next", {u"C:\\my dir\\", u"next"}},
      {u"a\\\"b \"\\\"\"", {u"a\"b", u"\""}},
      {u"a\\\\\\\"b a\\\\\"b c\"", {u"a\\\"b", u"a\\b c"}},
      {u"\"a \"\"b\"\" c\" d", {u"a \"b\" c", u"d"}},
      {u"'a b' $x;|&", {u"'a", u"b'", u"$x;|&"}},
      {u"\"open end", {u"open end"}},
  };
  for (auto& c : cases) EXPECT_EQ(SplitCommandLine(c.Line), c.Arguments) << testing::PrintToString(c.Line);
}

TEST(CommandLine, QuotedArgumentsAreReadAsTheyWere) {
  std::vector<Text> arguments{u"", u"plain\\", u"a b\\", u"\\\"", u"\\\\ \\\\\"\"", u"\t", u"a\nb", u"x\"\"y z"};
  Text line;
  for (auto& argument : arguments) line += QuoteArgument(argument) + u' ';
  EXPECT_EQ(SplitCommandLine(line), arguments);
  EXPECT_EQ(QuoteArgument(u"C:\\x"), u"C:\\x");
}

TEST(CommandLine, AValueStaysAsItIsAndAddsNoArgument) {
  const std::pair<const char16_t*, const char16_t*> places[] = {
      {u"-f ", u" c"},     {u"-f=", u".o c"},      {u"\"-f\" x\\\"", u" c"}, {u"\"in/", u".o\" c"},
      {u"in\\", u".o c"}, {u"\"in\\", u".o\" c"}, {u"\"in\"", u" c"},       {u"\"a \"\"", u"\"\" b\" c"},
      {u"in\\\\", u" c"}, {u"", u"\".o\" c"},         {u"\"in\"", u"\".o\" c"},
  };
  for (const char16_t* value : {u"plain", u"a b", u"a\" -x \"b", u"a\\\" b", u"a\nb"})
    for (auto& [before, after] : places) {
      TCommandLinePlace place;
      place.Read(before);
      std::vector<Text> expected = SplitCommandLine(Concat({before, u"@", after}));
      for (Text& argument : expected) argument = ReplaceAll(argument, u"@", value);
      EXPECT_EQ(SplitCommandLine(Concat({before, place.Fit(value, after[0] == u'"'), after})), expected)
          << testing::PrintToString(before);
    }
  EXPECT_EQ(TCommandLinePlace().Fit(u""), u"");
  // A blank beside a quote would part the argument, and another quote would be one that is meant.
  EXPECT_THROW(TCommandLinePlace().Fit(u"a ", true), Exception);
}
