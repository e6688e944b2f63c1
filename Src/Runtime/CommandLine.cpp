#include "Runtime/CommandLine.h"

#include "Runtime/Exceptions.h"
#include "Runtime/Path.h"

namespace Orvane {
namespace {

constexpr TextView Separators = u" \t\r\n";

}  // namespace

std::vector<Text> SplitCommandLine(TextView text) {
  std::vector<Text> arguments;
  for (size_t i = 0; (i = text.find_first_not_of(Separators, i)) != TextView::npos;) {
    Text& argument = arguments.emplace_back();
    bool quoted = false;
    size_t backslashes = 0;  // at the end of what was read
    for (; i < text.size() && (quoted || Separators.find(text[i]) == TextView::npos); i++) {
      if (text[i] != u'"') {
        argument += text[i];
        backslashes = text[i] == u'\\' ? backslashes + 1 : 0;
        continue;
      }
      bool escaped = backslashes % 2 == 1;
      // Each pair of backslashes is one backslash, and an odd one belongs to the quote.
      argument.resize(argument.size() - (backslashes + 1) / 2);
      backslashes = 0;
      bool doubled = quoted && text.substr(i + 1).starts_with(u'"');
      if (escaped || doubled) argument += u'"';
      else quoted = !quoted;
      if (doubled && !escaped) i++;
    }
  }
  return arguments;
}

Text QuoteArgument(TextView argument) {
  const bool isPlain = !argument.empty() && argument.find_first_of(u" \t\r\n\"") == TextView::npos;
  return isPlain ? Text(argument) : AlwaysQuoted(argument);
}

Text AlwaysQuoted(TextView argument) {
  if (argument.find_first_of(u"\"\\") == TextView::npos) return Concat({u"\"", argument, u"\""});
  Text quoted = u"\"";
  size_t backslashes = 0;
  for (char16_t c : argument) {
    if (c == u'"') quoted.append(backslashes + 1, u'\\');  // doubles those before it, and adds its own
    backslashes = c == u'\\' ? backslashes + 1 : 0;
    quoted += c;
  }
  quoted.append(backslashes, u'\\');
  return quoted + u'"';
}

Text QuoteUnlessOneArgument(TextView written) {
  return SplitCommandLine(written).size() == 1 ? Text(written) : QuoteArgument(written);
}

void TCommandLinePlace::Read(TextView text) {
  for (char16_t c : text) {
    FIsBehindQuote = c == u'"' && FBackslashes % 2 == 0;
    if (FIsBehindQuote) FIsQuoted = !FIsQuoted;
    FBackslashes = c == u'\\' ? FBackslashes + 1 : 0;
  }
}

Text TCommandLinePlace::Fit(TextView value, bool isBeforeQuote) const {
  if (FIsQuoted) {
    const Text quoted = AlwaysQuoted(Concat({Text(FBackslashes, u'\\'), value}));
    return quoted.substr(1 + FBackslashes, quoted.size() - FBackslashes - 2);
  }
  if (value.empty() || QuoteArgument(value) == value) return Text(value);
  // Two quotes side by side are one that is meant, so the sign next to a quote stays bare.
  const TextView first = value.substr(0, FIsBehindQuote), last = isBeforeQuote ? value.substr(value.size() - 1) : u"";
  if (Concat({first, last}).find_first_of(u" \t\r\n\"\\") != Text::npos)
    throw Exception(Concat({u"\"", value, u"\" can't stand right beside a quote: put all of the argument into quotes"}));
  const TextView quoted = value.substr(first.size(), value.size() - first.size() - last.size());
  return Concat({Text(FBackslashes, u'\\'), first, AlwaysQuoted(quoted), last});
}

Text PathForProgram(TextView path) {
  const bool isForeign = Path::IsAbsolute(path) && Path::IgnoresCase(path);
  return isForeign ? Text(path) : ReplaceAll(path, u"\\", u"/");
}

Text FoundFileArgument(TextView path) {
  const bool looksLikeOption = path.starts_with(u'-') || path.starts_with(u'@');
  return QuoteArgument(Concat({looksLikeOption ? u"./" : u"", path}));
}

Text PathArgument(TextView option, TextView path) {
  return QuoteArgument(Concat({option, PathForProgram(path)}));
}

}  // namespace Orvane
