#pragma once

#include "Runtime/Text.h"

namespace Orvane::Files {

// How the camera was held, as its notes in a JPEG file say it; also in the notes alone, which begin with "Exif".
class TOrientation {
public:
  explicit TOrientation(Bytes& data);  // must outlive this object
  int Get() const;  // 1: the picture is as it should be, 2 to 8: it isn't; 0: nobody knows
  void Reset();     // sets it to 1, once the picture is turned

private:
  void FindIn(size_t notes);
  uint32_t Read(size_t at, size_t size) const;  // 0 behind the end

  Bytes& FData;
  bool FIsBigEndian = true;
  size_t FPlace = 0;  // of the number; 0: there is none
};

}  // namespace Orvane::Files
