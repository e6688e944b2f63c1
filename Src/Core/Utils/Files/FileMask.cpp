#include "Core/Utils/Files/FileMask.h"

namespace Orvane {
namespace {

bool IsInMaskSet(char16_t c, TextView set) {
  bool excludes = set.starts_with(u'!');
  if (excludes) set.remove_prefix(1);
  bool found = false;
  while (!set.empty() && !found) {
    bool isRange = set.size() > 2 && set[1] == u'-';
    char16_t last = isRange ? set[2] : set[0];
    found = LowerAscii(c) >= LowerAscii(set[0]) && LowerAscii(c) <= LowerAscii(last);
    set.remove_prefix(isRange ? 3 : 1);
  }
  return found != excludes;
}

// How many characters of the mask match this one character; 0 when it doesn't match.
size_t MatchMaskUnit(char16_t c, TextView mask) {
  if (mask.empty()) return 0;
  size_t end = mask[0] == u'[' ? mask.find(u']', 1) : TextView::npos;
  if (end != TextView::npos) return IsInMaskSet(c, mask.substr(1, end - 1)) ? end + 1 : 0;
  return mask[0] == u'?' || LowerAscii(mask[0]) == LowerAscii(c);
}

}  // namespace

bool MatchesFileMask(TextView name, TextView mask) {
  // Where to go on when the last "*" has to stand for one character more.
  TextView nameBehindStar, maskBehindStar;
  bool hasStar = false;
  while (!name.empty()) {
    if (mask.starts_with(u'*')) {
      mask.remove_prefix(1);
      nameBehindStar = name, maskBehindStar = mask, hasStar = true;
    } else if (size_t matched = MatchMaskUnit(name[0], mask)) {
      name.remove_prefix(1);
      mask.remove_prefix(matched);
    } else if (hasStar) {
      nameBehindStar.remove_prefix(1);
      name = nameBehindStar, mask = maskBehindStar;
    } else {
      return false;
    }
  }
  return mask.find_first_not_of(u'*') == TextView::npos;
}

}  // namespace Orvane
