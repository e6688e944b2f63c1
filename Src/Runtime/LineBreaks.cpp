#include "Runtime/LineBreaks.h"

namespace Orvane {

TextView WithoutLastLineBreaks(TextView text) {
  return text.substr(0, text.find_last_not_of(CrLf) + 1);
}

TextView LineBreakOf(TextView text) {
  const size_t lineFeed = text.find(u'\n');
  if (lineFeed == TextView::npos) return IsRunnable(text) ? TextView(u"\n") : TextView();
  return lineFeed > 0 && text[lineFeed - 1] == u'\r' ? CrLf : TextView(u"\n");
}

Text WithLineBreaks(TextView text, TextView lineBreak) {
  if (lineBreak.empty()) return Text(text);
  Text out;
  out.reserve(text.size());
  for (size_t at; (at = text.find_first_of(CrLf)) != TextView::npos;) {
    out.append(text.substr(0, at)).append(lineBreak);
    text.remove_prefix(at + (text.substr(at, 2) == CrLf ? 2 : 1));
  }
  out.append(text);
  return out;
}

Text WithLineBreaksKept(TextView old, Text changed, TextView lineBreak) {
  return WithLineBreaks(old, lineBreak) == old ? WithLineBreaks(changed, lineBreak) : changed;
}

}  // namespace Orvane
