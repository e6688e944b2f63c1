#pragma once

#include "Runtime/Text.h"

#include <algorithm>

namespace Orvane {

// What stands between the signs of "%Name%" or "$(Name)"; empty for a text that begins or ends otherwise.
inline TextView BetweenReferenceSigns(TextView text) {
  if (text.size() > 2 && text.starts_with(u'%') && text.ends_with(u'%')) return text.substr(1, text.size() - 2);
  if (text.size() > 3 && text.starts_with(u"$(") && text.ends_with(u')')) return text.substr(2, text.size() - 3);
  return {};
}

// "Name" for a text that is nothing but "%Name%" or "$(Name)"; else empty.
inline Text GetReferredVariable(TextView text) {
  const TextView name = BetweenReferenceSigns(text);
  return name.find_first_of(u"%.!)") == TextView::npos ? Text(name) : Text();
}

// What a password stands for that is nothing but a reference: "Name" for "$(!Name)", "Environment.Name" for
// "$(Environment.Name)". Empty for a password that only looks like one, such as "%7=x%".
inline TextView GetReferenceOfPassword(TextView password) {
  TextView name = BetweenReferenceSigns(password);
  if (name.starts_with(u'!')) name.remove_prefix(1);
  const auto isLetter = [](char16_t c) {
    return c == u'_' || c >= 0x80 || (UpperAscii(c) >= u'A' && UpperAscii(c) <= u'Z');
  };
  const auto belongsToName = [&](char16_t c) { return isLetter(c) || IsDigit(c) || c == u'.'; };
  const bool isName = !name.empty() && isLetter(name[0]) && std::ranges::all_of(name, belongsToName);
  return isName ? name : TextView();
}

}  // namespace Orvane
