#pragma once

#include "Core/Parsing/TextPosition.h"

#include <memory>

namespace Orvane {

template <class ErrorType>
struct TParseError {
  Text ErrorDescription;
  TTextPositionRange TextPositionRange;
  ErrorType Type;
};

// What a parser found. Errors are listed, not raised; the tree then holds what was read before them.
template <class Tree, class ErrorType>
struct TParseResult {
  TTextRange Range;
  std::unique_ptr<Tree> AST;
  std::vector<TParseError<ErrorType>> Errors;

  bool HasErrors() const { return !Errors.empty(); }
};

// What a message says of a token: its text, or asterisks where it belongs to a secret.
TextView ShownToken(TextView text, TextView content, TTextRange place);

// The whole description: the message, and the text around the place between two tokens, where there are such.
Text DescribeParseError(TextView message, TextView content, TTextRange previousToken,
                        TTextRange currentToken);

}  // namespace Orvane
