#pragma once

#include "Runtime/Text.h"

namespace Orvane {

// The pictures that are always there, by their index.
enum class TPMImageType {
  aiBuild, aiActionList, aiStatusRunning, aiStatusCompleted, aiStatusError, aiStatusErrorIgnored,
  aiStatusSkipped, aiTextNode, aiBreakPoint, aiDisabledBreakPoint, aiCurrentBreakPoint, aiWarning,
  aiProgramOutput, aiOtherMessages, aiExecuteCondition
};

// The pictures that designers show beside actions, as the bytes of PNG or BMP files. An index stays what it is
// for as long as its picture is in use.
class TActionImages {
public:
  TActionImages();

  int32_t Add(BytesView picture);  // -1 unless it is 16 by 16
  void Release(int32_t index);     // its place goes to the next picture
  const std::vector<Bytes>& List() const { return FPictures; }

private:
  std::vector<Bytes> FPictures;
  std::vector<int32_t> FFree;
};

}  // namespace Orvane
