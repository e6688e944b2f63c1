#pragma once

#include "Runtime/Text.h"

namespace Orvane {

Text Cell(TextView text);       // of a table: its lines on one
Text Prose(TextView text);      // the same for a text that isn't Markdown
Text Anchor(TextView heading);  // as links name a heading
Text FileName(TextView category);
inline Text Code(TextView text) { return Concat({u"`", text, u"`"}); }
inline Text Link(TextView text, TextView page, TextView heading) {
  return Concat({u"[", text, u"](", page, u"#", Anchor(heading), u")"});
}

}  // namespace Orvane
