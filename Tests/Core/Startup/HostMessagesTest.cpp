/*
 * Checks that close and reload requests reach every receiver of the user, and that what a killed
 * process leaves behind is cleared away. Receivers leave entries in a folder under the user's
 * runtime folder, and messages come in while the main queue is pumped, so the first test pumps
 * until the expected number is there.
 */
#include "Core/HostMessages.h"

#include "Runtime/Path.h"
#include "Runtime/Threads.h"
#include "Support.h"

#include <gtest/gtest.h>

#include <csignal>
#include <sys/wait.h>

namespace Orvane {
namespace {

using enum TPMCloseMessageType;

size_t SocketsOfHosts() {
  return FileSystem::List(Path::Join(KnownFolders::UserRuntime(), u"Pellmar8")).size();
}

TEST(HostMessagesThreads, ReachEveryHostOfTheUser) {
  std::vector<THostMessage> received;
  auto keep = [&](const THostMessage& message) { received.push_back(message); };
  THostMessageReceiver first(keep), second(keep);
  // Both receivers keep a copy, so each broadcast adds two. Waiting for both fixes the positions:
  // 0 and 1 ask to close, 2 and 3 force it, 4 and 5 ask for a reload.
  PMSendBroadcastCloseRequest(u"/work/Project.pmp8", false, 1);
  while (received.size() < 2) MainQueue::Pump(Forever);
  PMSendBroadcastCloseRequest(u"/work/Project.pmp8", true, 1);
  while (received.size() < 4) MainQueue::Pump(Forever);
  PMSendReloadPackagesMessage();
  while (received.size() < 6) MainQueue::Pump(Forever);

  EXPECT_EQ(PMCheckForClosePellmarRequest(received[0], u"/WORK/other/../project.pmp8", 2),
            pmCloseNiceMessage);
  EXPECT_EQ(PMCheckForClosePellmarRequest(received[3], u"/work/Project.pmp8", 2), pmForceCloseMessage);
  // The last argument equals the sender's number, 1, so the request is not for this host.
  EXPECT_EQ(PMCheckForClosePellmarRequest(received[3], u"/work/Project.pmp8", 1), pmNotCloseMessage);
  EXPECT_EQ(PMCheckForClosePellmarRequest(received[3], u"/work/Other.pmp8", 2), pmNotCloseMessage);
  EXPECT_EQ(PMCheckForClosePellmarRequest(received[5], u"/work/Project.pmp8", 2), pmNotCloseMessage);
  EXPECT_TRUE(PMMessageIsPackageReloadRequest(received[5]));
  EXPECT_FALSE(PMMessageIsPackageReloadRequest(received[3]));
}

TEST(HostMessagesThreads, PassOverHostsThatHaveDied) {
  {
    THostMessageReceiver living([](const THostMessage&) {});
    pid_t host = fork();
    if (host == 0) {
      THostMessageReceiver dying([](const THostMessage&) {});
      // SIGKILL runs no destructor, so the child's entry stays until a broadcast finds nobody
      // behind it.
      raise(SIGKILL);
    }
    waitpid(host, nullptr, 0);
    EXPECT_EQ(SocketsOfHosts(), 2u);
    PMSendReloadPackagesMessage();
    EXPECT_EQ(SocketsOfHosts(), 1u);
  }
  EXPECT_EQ(SocketsOfHosts(), 0u);
}

}  // namespace
}  // namespace Orvane
