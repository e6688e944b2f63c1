#pragma once

#include "Runtime/Exceptions.h"
#include "Runtime/Numbers.h"

namespace Orvane {

// A text that isn't YAML or JSON, and where.
class EYAMLParseException : public Exception {
public:
  EYAMLParseException(TextView message, int line, int column)
      : Exception(Concat({message, u" at line ", IntToText(line), u", column ", IntToText(column)})),
        FLine(line), FColumn(column) {}
  int Line() const { return FLine; }
  int Column() const { return FColumn; }

private:
  int FLine, FColumn;
};

// A path that isn't one.
class EYAMLPathError : public Exception { using Exception::Exception; };

}  // namespace Orvane
