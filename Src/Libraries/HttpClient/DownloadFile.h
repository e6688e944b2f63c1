#pragma once

#include "Runtime/FileStream.h"

namespace Orvane {

// A file that takes its place only when it is complete: until then, and whenever that fails, the one that was
// there stays. Missing folders are made.
class TDownloadFile {
public:
  explicit TDownloadFile(const Text& path);
  TDownloadFile(const TDownloadFile&) = delete;
  ~TDownloadFile();  // drops what isn't complete

  const Ref<TStream>& GetStream() const { return FStream; }
  void Complete();

private:
  Text FPath;       // behind all links
  Text FTemporary;  // beside it; empty for what can't be replaced, such as a device
  Ref<TStream> FStream;
};

}  // namespace Orvane
