#pragma once

#include "Runtime/Text.h"

#include <functional>

namespace Orvane {

// Calls back for every line, cut at CR, LF or CR LF. An empty text is one empty line, and behind a CR LF at
// the very end there is one more; a lone CR or LF there opens none.
void SplitStr(TextView s, const std::function<void(TextView line, bool isLast)>& proc);
void SplitStr(TextView s, const std::function<void(TextView line)>& proc);
// Numbers count from 1. The total counts CR LF alone as a line break; for an empty text both are 0.
void SplitStr(TextView s, const std::function<void(TextView line, int number, int total)>& proc);

// A list with ";" between its entries, in one line: people also give each entry a line of its own.
Text ListInOneLine(TextView list);

}  // namespace Orvane
