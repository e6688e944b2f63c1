#pragma once

#include "Runtime/Text.h"

#include <algorithm>

namespace Orvane {

// A line such as "Title=My Docs". Without "=" it is a name alone.
struct TNamedValue {
  explicit TNamedValue(TextView line) {
    const size_t sign = std::min(line.find(u'='), line.size());
    Name = line.substr(0, sign);
    Value = Copy(line, sign + 2);
  }
  Text Name, Value;
};

}  // namespace Orvane
