#include "Runtime/LineBreaks.h"

#include <cstring>

namespace Orvane {

// Texts may be very long, and memchr passes over many bytes at once.
static bool HasCarriageReturn(TextView text) {
  const auto* const start = reinterpret_cast<const char*>(text.data());
  const size_t size = text.size() * sizeof(char16_t);
  for (size_t at = 0; at < size; at++) {
    const void* found = memchr(start + at, '\r', size - at);
    if (!found) return false;
    at = size_t(static_cast<const char*>(found) - start);
    if (text[at / sizeof(char16_t)] == u'\r') return true;  // else it is a part of another letter
  }
  return false;
}

TextView WithoutLastLineBreaks(TextView text) {
  return text.substr(0, text.find_last_not_of(CrLf) + 1);
}

TextView LineBreakOf(TextView text) {
  const size_t lineFeed = text.find(u'\n');
  if (lineFeed == TextView::npos) return IsRunnable(text) ? TextView(u"\n") : TextView();
  return lineFeed > 0 && text[lineFeed - 1] == u'\r' ? CrLf : TextView(u"\n");
}

Text WithLineBreaks(TextView text, TextView lineBreak) {
  if (lineBreak.empty() || (lineBreak == u"\n" && !HasCarriageReturn(text))) return Text(text);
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
