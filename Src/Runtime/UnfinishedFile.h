#pragma once

#include "Runtime/Text.h"

struct stat;

namespace Orvane {

// A new file beside another that goes away again unless it takes the other's place. What a killed process has left
// there is cleared away by the next one that saves the same file.
class TUnfinishedFile {
public:
  // Nobody may read more than in the end: it has the owner and the rights of the original, which is null where there
  // is none yet. For a new one that isn't private the user's own mask settles them.
  TUnfinishedFile(TextView path, const struct stat* original, bool isPrivate);
  TUnfinishedFile(const TUnfinishedFile&) = delete;
  ~TUnfinishedFile();

  Text GetName() const { return FromUtf8(FName); }
  void MoveInPlace();

protected:
  [[noreturn]] void Fail() const;  // for the present errno

  const Bytes FTarget;
  int FHandle = -1;  // to write

private:
  bool MakeFile(int number, mode_t mode);
  bool ClearLeftover() const;
  void TakeOwnerAndMode(const struct stat& original);

  const Text FPath;
  Bytes FName;
  bool FInPlace = false;
};

}  // namespace Orvane
