#pragma once

#include "Runtime/Text.h"

#include <functional>
#include <memory>
#include <thread>

namespace Orvane {

// What the hosts that a user runs ask each other: to close a project, which one of them wants to write, and
// to load the packages anew. A broadcast reaches all of them, its sender too.
struct THostMessage {
  Text Name;
  int32_t SenderID = 0;
  uint32_t FileHash = 0;  // of the project
};

inline constexpr TextView WM_PMCLOSENICELY = u"Pellmar8 Quiet Close Message";
inline constexpr TextView WM_PMFORCECLOSE = u"Pellmar8 Force Close Message";
inline constexpr TextView WM_PMRELOADPACKAGES = u"Pellmar8 Reload Packages Message";

// Each host chooses an ID, so that it can pass over its own requests.
void PMSendBroadcastCloseRequest(TextView fileName, bool force, int32_t ownID);
void PMSendReloadPackagesMessage();

enum class TPMCloseMessageType { pmNotCloseMessage, pmCloseNiceMessage, pmForceCloseMessage };
// Whether another host asks for this project.
TPMCloseMessageType PMCheckForClosePellmarRequest(const THostMessage& message, TextView fileName,
                                                  int32_t ownID);
inline bool PMMessageIsPackageReloadRequest(const THostMessage& message) {
  return message.Name == WM_PMRELOADPACKAGES;
}

// While a host has one of these, it gets the messages, on the main thread.
class THostMessageReceiver {
public:
  using Handler = std::function<void(const THostMessage&)>;

  explicit THostMessageReceiver(Handler handler);
  ~THostMessageReceiver();
  THostMessageReceiver(const THostMessageReceiver&) = delete;

private:
  void Listen(std::weak_ptr<const Handler> handler) const;

  const std::shared_ptr<const Handler> FHandler;
  const Text FSocketPath;
  const int FSocket;
  std::thread FListener;
};

}  // namespace Orvane
