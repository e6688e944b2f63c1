#pragma once

#include "Runtime/Text.h"
#include "Runtime/Threads.h"

#include <functional>
#include <memory>
#include <vector>

namespace Orvane::Discs {

// A program that writes discs or makes images of them. A stop ends it at once.
class TDiscTool {
public:
  static TDiscTool Xorriso(std::shared_ptr<StopSignal> stop) {
    return {u"xorriso", u"-no_rc", std::move(stop)};
  }
  static TDiscTool Genisoimage(std::shared_ptr<StopSignal> stop) {
    return {u"genisoimage", u"-quiet", std::move(stop)};
  }

  struct TReport {
    int32_t ExitCode = 0;
    Text Output, Complaint;
  };
  using TTellPercent = std::function<void(int32_t percent)>;
  TReport Run(const std::vector<Text>& arguments, const TTellPercent& tell = {}) const;
  // Gives the output.
  Text RunOrRaise(const std::vector<Text>& arguments, const TTellPercent& tell = {}) const;

private:
  TDiscTool(TextView name, TextView firstArgument, std::shared_ptr<StopSignal> stop)
      : FName(name), FFirstArgument(firstArgument), FStop(std::move(stop)) {}

  Text FName, FFirstArgument;
  std::shared_ptr<StopSignal> FStop;
};

}  // namespace Orvane::Discs
