#pragma once

#include "Runtime/Text.h"

namespace Orvane {

// "Name" for a text that is nothing but "%Name%" or "$(Name)"; else empty.
inline Text GetReferredVariable(TextView text) {
  const size_t start = text.starts_with(u"%") ? 1 : text.starts_with(u"$(") ? 2 : 0;
  if (start == 0 || text.size() < start + 2 || (text.back() != u'%' && text.back() != u')')) return {};
  TextView name = text.substr(start, text.size() - start - 1);
  return name.find_first_of(u"%.!)") == TextView::npos ? Text(name) : Text();
}

}  // namespace Orvane
