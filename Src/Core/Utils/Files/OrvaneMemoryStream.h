#pragma once

#include "Runtime/Streams.h"

namespace Orvane {

// A copy of the whole of another stream, whose position stays where it was.
class TOrvaneMemoryStream : public TMemoryStream {
public:
  explicit TOrvaneMemoryStream(TStream& source) : TMemoryStream(ContentOf(source)) {}

private:
  static Bytes ContentOf(TStream& source) {
    int64_t position = source.GetPosition();
    source.SetPosition(0);
    Bytes content = source.ReadToEnd();
    source.SetPosition(position);
    return content;
  }
};

}  // namespace Orvane
