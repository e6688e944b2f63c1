#pragma once

#include "Core/ProjectText/HostileAction.h"

namespace SampleProject {

// What XML keeps of a text: CR LF for each line break, and all else but half a character.
inline Text KeptInXml(TextView value) {
  Text text = FromUtf8(ToUtf8(value));
  for (auto& [from, to] : {std::pair{CrLf, TextView(u"\n")}, {u"\r", u"\n"}, {u"\n", CrLf}})
    text = ReplaceAll(text, from, to);
  return text;
}

}  // namespace SampleProject
