#include "Libraries/CommandLine/TextColumns.h"

#include <algorithm>
#include <climits>
#include <sys/ioctl.h>
#include <unistd.h>

namespace Orvane {
namespace {

// The end of the quoted text that begins here, or `at` when none does. An apostrophe within a word quotes nothing.
size_t EndOfQuote(TextView line, size_t at, TextView breaks) {
  const bool isQuote = line[at] == u'"' || line[at] == u'\'';
  if (!isQuote || (at > 0 && breaks.find(line[at - 1]) == TextView::npos)) return at;
  const size_t closing = line.find(line[at], at + 1);
  return closing == TextView::npos ? at : closing;
}

// How much of the line goes into the first `width` columns; more, when there is no break before.
size_t FittingLength(TextView line, size_t width, TextView breaks) {
  if (line.size() <= width) return line.size();
  size_t length = 0;
  for (size_t i = 0; i < line.size(); i++) {
    i = EndOfQuote(line, i, breaks);
    if (breaks.find(line[i]) == TextView::npos) continue;
    if (i >= width && length > 0) return length;
    length = i + 1;
    if (i >= width) return length;
  }
  return length > 0 ? length : line.size();
}

}  // namespace

int GetConsoleWidth() {
  winsize size{};
  return ioctl(STDOUT_FILENO, TIOCGWINSZ, &size) == 0 && size.ws_col > 0 ? size.ws_col : INT_MAX;
}

std::vector<Text> WrapText(TextView text, int width, TextView breaks) {
  std::vector<Text> lines;
  for (TextView line : SplitLines(text)) {
    do {
      const size_t length = FittingLength(line, size_t(std::max(width, 1)), breaks);
      lines.emplace_back(Trim(line.substr(0, length)));
      line.remove_prefix(length);
    } while (!line.empty());
  }
  return lines;
}

}  // namespace Orvane
