#include "Core/Utils/Strings/StringLines.h"

#include "Core/Utils/Strings/StringSearch.h"

namespace Orvane {

void SplitStr(TextView s, const std::function<void(TextView, bool)>& proc) {
  for (bool isLast = false; !isLast;) {
    size_t end = std::min(FindFirstOf<u'\r', u'\n'>(s), s.size());
    isLast = end + 1 >= s.size();
    proc(s.substr(0, end), isLast);
    s.remove_prefix(std::min(end + (s.substr(end, 2) == CrLf ? 2 : 1), s.size()));
  }
}

void SplitStr(TextView s, const std::function<void(TextView)>& proc) {
  SplitStr(s, [&](TextView line, bool) { proc(line); });
}

void SplitStr(TextView s, const std::function<void(TextView, int, int)>& proc) {
  int total = s.empty() ? 0 : StrCountSubStr(s, CrLf) + 1;
  int number = s.empty() ? 0 : 1;
  SplitStr(s, [&](TextView line, bool) { proc(line, number++, total); });
}

Text ListInOneLine(TextView list) {
  Text joined;
  for (TextView line : SplitLines(list)) {
    line = Trim(line);
    const bool isParted = joined.empty() || line.empty() || joined.ends_with(u';') || line.starts_with(u';');
    if (!isParted) joined += u';';
    joined += line;
  }
  return joined;
}

}  // namespace Orvane
