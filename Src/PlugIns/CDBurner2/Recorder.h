#pragma once

#include "Runtime/Enumeration.h"
#include "Runtime/Text.h"
#include "Runtime/Threads.h"

#include <functional>
#include <memory>
#include <optional>
#include <vector>

namespace Orvane::Discs {

enum class TIMAPI2BurnVerificationLevel { None, Quick, Full };
inline void Describe(EnumBuilder<TIMAPI2BurnVerificationLevel>& e) { e.Members(u"None Quick Full"); }

// The disc in a drive.
struct TMedia {
  enum class TUse { None, ReadOnly, WriteOnce, Rewritable };  // None: there is no disc
  Text Name = u"Unknown Media Type";                          // "CD-RW"
  TUse Use = TUse::None;
  bool IsBlank = false;
  bool IsWritable() const { return Use >= TUse::WriteOnce; }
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
  void Eject() const;
  void Load() const;
  using TProgress = std::function<void(TextView phase, int32_t percent)>;
  void Erase(bool quickly, const TProgress& progress) const;
  void Write(const Text& image, bool closesDisc, const TProgress& progress) const;
  // Whether the disc can be read, or fully: holds the same as the image.
  void Verify(const Text& image, TIMAPI2BurnVerificationLevel level, const TProgress& progress) const;

private:
  struct TReport {
    int32_t ExitCode;
    Text Output, Complaint;
  };
  using TTellPercent = std::function<void(int32_t percent)>;
  TReport Run(const std::vector<Text>& arguments, const TTellPercent& tell) const;
  void RunOrRaise(const std::vector<Text>& arguments, const TTellPercent& tell = {}) const;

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
