#pragma once

#include "Core/Messaging/Forward.h"
#include "Runtime/DateTime.h"
#include "Runtime/Object.h"

#include <functional>
#include <optional>

namespace Orvane {

// What is kept of an ended build.
struct TBuildHistoryItem {
  Text BuildID;
  TDateTime StartTime, RunTime;
  bool Result = false;
};

// Writes what runs tell on a channel into a log file, which may hold many builds. What goes wrong is raised.
class IPMLogReceiver {
public:
  virtual ~IPMLogReceiver() = default;
  virtual void Open(const Text& fileName) = 0;    // made when it is missing; what was open is closed
  virtual void SaveAs(const Text& fileName) = 0;  // in place of what is there; it goes on in that file
  virtual void Close() = 0;
  virtual std::optional<TBuildHistoryItem> GetLatestBuildHistoryItem() const = 0;
};

// The database of builds puts this here while the engine starts. Where there is none, builds leave no log.
extern std::function<Ref<IPMLogReceiver>(const Ref<IMessageChannel>& channel)> NewLogReceiver;

}  // namespace Orvane
