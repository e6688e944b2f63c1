#pragma once

#include "Runtime/FileStream.h"

namespace Orvane {

// A file that takes its place only when it is complete: until then, and whenever that fails, the one that was
// there stays. Missing folders are made.
class TPendingFile {
public:
  explicit TPendingFile(const Text& path);
  TPendingFile(const TPendingFile&) = delete;
  ~TPendingFile();  // drops what isn't complete

  const Ref<TStream>& GetStream() const { return FStream; }
  const Text& GetWorkPath() const { return FTemporary.empty() ? FPath : FTemporary; }  // where it is until then
  void Complete();

private:
  Text FPath;       // behind all links
  Text FTemporary;  // beside it; empty for what can't be replaced, such as a device
  Ref<TStream> FStream;
};

}  // namespace Orvane
