#pragma once

#include "PlugIns/CDBurner2/DiscTool.h"
#include "Runtime/Enumeration.h"

#include <optional>

namespace Orvane::Discs {

enum class TIMAPI2BurnVerificationLevel { None, Quick, Full };
inline void Describe(EnumBuilder<TIMAPI2BurnVerificationLevel>& e) { e.Members(u"None Quick Full"); }

// The disc in a drive.
struct TMedia {
  enum class TUse { None, ReadOnly, WriteOnce, Rewritable };  // None: there is no disc
  Text Name = u"Unknown Media Type";                          // "CD-RW"
  TUse Use = TUse::None;
  bool IsBlank = false;
  bool IsOpen = false;  // another session can be added
  bool IsWritable() const { return Use >= TUse::WriteOnce; }
};

// The blocks at which the last session on a disc begins, and the next one will.
struct TSessions {
  int64_t Last, Next;
};

struct TImageToBurn {
  Text Path;
  int64_t Start = 0;  // the first block on the disc; before it lie earlier sessions
};

// A drive that writes discs. The tool xorriso drives it, and what that can't do raises Exception. A stop ends all
// that takes its time at once.
class TRecorder {
public:
  TRecorder(Text path, Text product) : FPath(std::move(path)), FProduct(std::move(product)) {}
  static std::vector<TRecorder> FindAll();  // those of this machine
  // By its description. A path that begins with "stdio:" is that of a file in the place of a drive and its disc.
  static std::optional<TRecorder> Find(const Text& path, const Text& product);

  Text GetDescription() const { return Concat({FPath, u" ", FProduct}); }
  void SetStopSignal(std::shared_ptr<StopSignal> value) { FStop = std::move(value); }

  TMedia GetMedia() const;
  TSessions GetSessions() const;
  void Eject() const;
  void Load() const;
  using TProgress = std::function<void(TextView phase, int32_t percent)>;
  void Erase(bool quickly, const TProgress& progress) const;
  void Write(const TImageToBurn& image, bool closesDisc, const TProgress& progress) const;
  // Checks that the disc can be read; the full verification compares it with the image.
  void Verify(const TImageToBurn& image, TIMAPI2BurnVerificationLevel level, const TProgress& progress) const;

  const Text& GetPath() const { return FPath; }
  TDiscTool GetTool() const { return TDiscTool::Xorriso(FStop); }

private:
  Text FPath, FProduct;
  std::shared_ptr<StopSignal> FStop;
};

// A file for an image, which goes with this object.
class TTemporaryImage {
public:
  TTemporaryImage();
  TTemporaryImage(const TTemporaryImage&) = delete;
  ~TTemporaryImage();
  const Text Path;
};

}  // namespace Orvane::Discs
