#include "Core/Parsing/ParseResult.h"

#include "Core/Utils/SecretsInSight.h"

namespace Orvane {

TextView ShownToken(TextView text, TextView content, TTextRange place) {
  const bool isThere = place.StartOffset >= 1 && place.EndOffset > place.StartOffset;
  const bool isSecret =
      isThere && TSecretsInSight::HideInPart(content, size_t(place.StartOffset) - 1, size_t(place.EndOffset) - 1);
  return isSecret ? cHiddenSecret : text;
}

Text DescribeParseError(TextView message, TextView content, TTextRange previousToken,
                        TTextRange currentToken) {
  constexpr int snippetLength = 50, longest = 80;  // an open quote would bring the rest of its file
  const int tokens = previousToken.GetLength() + currentToken.GetLength();
  const int room = std::max(0, (snippetLength - tokens) / 2);  // on either side
  const auto part = [&](int from, int to) {
    if (from < 1 || to <= from) return Text();
    const size_t start = size_t(from) - 1, end = std::min(size_t(to) - 1, content.size());
    return TSecretsInSight::HideInPart(content, start, end).value_or(Text(content.substr(start, end - start)));
  };
  return Concat({u"[Expression Error]: ", message, u" [",
                 part(std::max(1, previousToken.StartOffset - room), previousToken.EndOffset), u"\u2038",
                 part(currentToken.StartOffset,
                      std::min(currentToken.EndOffset + room, currentToken.StartOffset + longest)),
                 u"]"});
}

}  // namespace Orvane
