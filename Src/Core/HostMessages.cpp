/*
 * Carries short requests between the hosts of one user through Unix datagram sockets. A receiver
 * binds a socket of its own in a shared folder and listens on a thread; a broadcast lists that
 * folder and sends one datagram to each entry. What arrives is parsed on the listener's thread and
 * handed to the main queue, where the handler compares the project by a hash of its path.
 */
#include "Core/HostMessages.h"

#include "Runtime/Exceptions.h"
#include "Runtime/FileSystem.h"
#include "Runtime/Guid.h"
#include "Runtime/KnownFolders.h"
#include "Runtime/NativePath.h"
#include "Runtime/Numbers.h"
#include "Runtime/Path.h"
#include "Runtime/Threads.h"

#include <array>
#include <cerrno>
#include <cstring>
#include <fcntl.h>
#include <sys/socket.h>
#include <sys/stat.h>
#include <sys/time.h>
#include <sys/un.h>
#include <unistd.h>

namespace Orvane {
namespace {

constexpr int CloseTimeOut = 5000, ReloadTimeOut = 1500;  // milliseconds for each host that doesn't listen

// The folder in which each host has a socket.
Text HostSocketFolder() { return Path::Join(KnownFolders::UserRuntime(), u"Pellmar8"); }

// The path of a new socket. Its folder is for the user alone: who can write there can close projects.
Text NewHostSocketPath() {
  Text folder = HostSocketFolder();
  FileSystem::CreateDirectories(folder);
  // An existing folder keeps its old mode, and the umask can narrow that of a new one, so the mode
  // is set each time.
  if (chmod(ToNativePath(folder).c_str(), S_IRWXU) != 0) RaiseLastOSError(folder);
  return Path::Join(folder, NewGUIDString());
}

// The address of a socket holds a short path only, so it leads through an open folder.
class HostAddress {
public:
  HostAddress(const Bytes& folder, const Bytes& name)
      : FFolder(open(folder.c_str(), O_PATH | O_DIRECTORY | O_CLOEXEC)) {
    // The path leads through the descriptor, so the address is good only as long as this object
    // lives.
    Bytes path = "/proc/self/fd/" + std::to_string(FFolder) + "/" + name;
    // At most one byte less than the array is copied; the rest is zero from the initialiser, so
    // the path stays terminated.
    path.copy(FAddress.sun_path, sizeof FAddress.sun_path - 1);
  }
  ~HostAddress() { close(FFolder); }
  HostAddress(const HostAddress&) = delete;

  const sockaddr* Get() const { return reinterpret_cast<const sockaddr*>(&FAddress); }
  static constexpr socklen_t Size = sizeof(sockaddr_un);

private:
  int FFolder;
  sockaddr_un FAddress = {.sun_family = AF_UNIX, .sun_path = {}};
};

int OpenHostSocket() {
  // Datagrams keep their bounds, so one recv gives one whole message. Programs that the host
  // starts don't inherit the handle.
  int handle = socket(AF_UNIX, SOCK_DGRAM | SOCK_CLOEXEC, 0);
  if (handle < 0) RaiseLastOSError();
  return handle;
}

// A datagram is "NAME|SENDER|HASH".
Bytes ToDatagram(const THostMessage& message) {
  return ToUtf8(
      Concat({message.Name, u"|", IntToText(message.SenderID), u"|", HexText(message.FileHash, 8)}));
}

// Anything but three parts with a decimal sender and a hexadecimal hash gives no value, and the
// listener passes over it.
std::optional<THostMessage> FromDatagram(BytesView datagram) {
  std::vector<Text> parts = Split(FromUtf8(datagram), u'|');
  if (parts.size() != 3) return {};
  auto sender = TryInt(parts[1]);
  auto hash = TryHex(parts[2]);
  if (!sender || !hash) return {};
  return THostMessage{parts[0], int32_t(*sender), uint32_t(*hash)};
}

void Broadcast(const THostMessage& message, int timeOut) {
  const Text folder = HostSocketFolder();
  if (!FileSystem::DirectoryExists(folder)) return;  // no host has listened yet
  const std::vector<TFileEntry> hosts = FileSystem::List(folder);
  const Bytes datagram = ToDatagram(message);
  const int sender = OpenHostSocket();
  // Seconds and microseconds: 1500 becomes 1 and 500000. The limit holds for each sendto, so
  // several hosts with full queues add up their waits.
  const timeval patience = {timeOut / 1000, timeOut % 1000 * 1000};
  setsockopt(sender, SOL_SOCKET, SO_SNDTIMEO, &patience, sizeof patience);
  for (const TFileEntry& host : hosts) {
    HostAddress address(ToNativePath(folder), ToUtf8(host.Name));
    ssize_t sent = sendto(sender, datagram.data(), datagram.size(), 0, address.Get(), HostAddress::Size);
    // A refusal means that the socket file is there but no socket is bound to it any more, so the
    // file is removed. After a time-out it stays, as that host may only be busy.
    bool hasDied = sent < 0 && errno == ECONNREFUSED;
    if (hasDied) unlink(ToNativePath(Path::Join(folder, host.Name)).c_str());
  }
  close(sender);
}

// The same number for every way to write the path, and for every letter case.
uint32_t HashOfFile(TextView fileName) {
  uint32_t hash = 0;
  for (char16_t c : LowerCase(Path::Absolute(fileName))) {
    // Each character shifts the hash by four bits: "/a" gives 0x2F, then 0x2F0 + 0x61 = 0x351.
    // Bits that reach the top four are folded into bits 4 to 7 and cleared, so the result stays
    // below 0x10000000.
    hash = (hash << 4) + c;
    uint32_t high = hash & 0xF0000000;
    hash = (hash ^ (high >> 24)) & ~high;
  }
  return hash;
}

}  // namespace

void PMSendBroadcastCloseRequest(TextView fileName, bool force, int32_t ownID) {
  Broadcast({Text(force ? WM_PMFORCECLOSE : WM_PMCLOSENICELY), ownID, HashOfFile(fileName)}, CloseTimeOut);
}

void PMSendReloadPackagesMessage() { Broadcast({Text(WM_PMRELOADPACKAGES)}, ReloadTimeOut); }

TPMCloseMessageType PMCheckForClosePellmarRequest(const THostMessage& message, TextView fileName,
                                                  int32_t ownID) {
  bool isForced = message.Name == WM_PMFORCECLOSE;
  bool isForUs = (isForced || message.Name == WM_PMCLOSENICELY) && message.SenderID != ownID &&
                 message.FileHash == HashOfFile(fileName);
  if (!isForUs) return TPMCloseMessageType::pmNotCloseMessage;
  return isForced ? TPMCloseMessageType::pmForceCloseMessage : TPMCloseMessageType::pmCloseNiceMessage;
}

THostMessageReceiver::THostMessageReceiver(Handler handler)
    : FHandler(std::make_shared<const Handler>(std::move(handler))),
      FSocketPath(NewHostSocketPath()),
      FSocket(OpenHostSocket()) {
  HostAddress address(ToNativePath(Path::Folder(FSocketPath)), ToUtf8(Path::Name(FSocketPath)));
  if (bind(FSocket, address.Get(), HostAddress::Size) != 0) {
    // Closing may change errno, so it is saved first. The destructor doesn't run after a throw
    // from here, hence the close.
    int error = errno;
    close(FSocket);
    throw EOSError(error, FSocketPath);
  }
  FListener = std::thread([this] { Listen(FHandler); });
}

// The order matters: without its file no new broadcast finds the socket, the shutdown lets recv
// return 0, and the handle is closed only after the join, since the listener uses it until then.
THostMessageReceiver::~THostMessageReceiver() {
  unlink(ToNativePath(FSocketPath).c_str());
  shutdown(FSocket, SHUT_RDWR);  // ends the listener's wait
  FListener.join();
  close(FSocket);
}

void THostMessageReceiver::Listen(std::weak_ptr<const Handler> handler) const {
  std::array<char, 512> buffer;
  ssize_t size;
  while ((size = recv(FSocket, buffer.data(), buffer.size(), 0)) > 0 || (size < 0 && errno == EINTR)) {
    auto message = size > 0 ? FromDatagram({buffer.data(), size_t(size)}) : std::nullopt;
    if (!message) continue;
    // The queued call may run after the receiver has gone. It holds the handler weakly, so it then
    // does nothing; otherwise the lock keeps the handler alive during the call.
    MainQueue::Post([handler, message = *message] {
      if (auto alive = handler.lock()) (*alive)(message);
    });
  }
}

}  // namespace Orvane
