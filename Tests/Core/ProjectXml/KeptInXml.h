#pragma once

#include "Core/ProjectText/HostileAction.h"
#include "Runtime/Xml.h"

namespace SampleProject {

// What XML keeps of a text: blanks for characters that XML hasn't, and CR LF for each line break.
inline Text KeptInXml(TextView value) {
  Text text = FromUtf8(ToUtf8(StripInvalidXML(value)));
  for (auto& [from, to] : {std::pair{CrLf, TextView(u"\n")}, {u"\r", u"\n"}, {u"\n", CrLf}})
    text = ReplaceAll(text, from, to);
  return text;
}

}  // namespace SampleProject
