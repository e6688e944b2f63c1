#include "Core/Parsing/TextPosition.h"

#include "Runtime/Numbers.h"

namespace Orvane {

Text TTextPosition::ToString() const {
  return Concat({u"( Char :", IntToText(Character), u", Line:", IntToText(Line), u", Offset:",
                 IntToText(Offset), u") "});
}

Text TTextRange::ToString() const {
  return Concat({u"(", IntToText(StartOffset), u",", IntToText(EndOffset), u")"});
}

Text TTextPositionRange::ToString() const {
  return Concat({u"[", Start.ToString(), u",", End.ToString(), u")"});
}

}  // namespace Orvane
