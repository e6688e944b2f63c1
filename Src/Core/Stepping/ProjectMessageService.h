#pragma once

#include "Core/Messaging/MessageTarget.h"
#include "Core/Project/Forward.h"
#include "Runtime/Object.h"

#include <mutex>

namespace Orvane {

enum class TProjectStartMode {
  smRun, smRunSelectedAction, smRunSelectedActionAndChildren, smStartFromAction, smContinue
};

struct TProjectStartedMessage {
  static constexpr uint32_t ID = 0x501;
  Ref<TPMProject> Project;
  TProjectStartMode StartMode;
  bool IsIncludedProject;
};

struct TProjectCompletedMessage {
  static constexpr uint32_t ID = 0x502;
  Ref<TPMProject> Project;
  bool Result;
  bool IsIncludedProject;
};

// Tells all over the process that a project begins or has ended. Subscribers are told on the thread of the
// run, which waits for them.
class TProjectMessageService {
public:
  bool SubScribe(const Ref<IMessageTarget>& subscriber);  // false: it was there already
  void UnSubScribe(const Ref<IMessageTarget>& subscriber);

  template <class Record>
  void SendProjectMessage(Record message) {
    Deliver(TOVMessageWrapper(std::move(message)));
  }

private:
  void Deliver(const IMessage& message);

  std::mutex FLock;  // guards the list
  std::vector<Ref<IMessageTarget>> FSubscribers;
};

TProjectMessageService& ProjectRunnerMessageService();  // the one of the process

}  // namespace Orvane
