#include "Core/Parsing/ParseResult.h"

namespace Orvane {

Text DescribeParseError(TextView message, TextView content, TTextRange previousToken,
                        TTextRange currentToken) {
  constexpr int snippetLength = 50;
  int room = (snippetLength - previousToken.GetLength() - currentToken.GetLength()) / 2;  // on either side
  auto cut = [&](int from, int to) {
    return from >= 1 && to > from ? Copy(content, size_t(from), size_t(to - from)) : Text();
  };
  return Concat({u"[Expression Error]: ", message, u" [",
                 cut(std::max(1, previousToken.StartOffset - room), previousToken.StartOffset),
                 cut(previousToken.StartOffset, previousToken.EndOffset), u"\u2038",
                 cut(currentToken.StartOffset, currentToken.EndOffset),
                 cut(currentToken.EndOffset, currentToken.EndOffset + room), u"]"});
}

}  // namespace Orvane
