#pragma once

#include "Core/BuildLog/LogArchive.h"
#include "Core/BuildLog/LogReceiver.h"
#include "Core/Messaging/MessageChannel.h"
#include "Support.h"

#include <gmock/gmock.h>

namespace Orvane {

// The actions and targets of these tests are named by a digit.
inline Text IDOf(int number) { return Concat({u"{00000000-0000-4000-8000-00000000000", IntToText(number), u"}"}); }

// Tells of a build as the engine does. Each call is a second later than the last.
class TToldBuild {
public:
  explicit TToldBuild(const Ref<IMessageChannel>& channel) : FChannel(channel) {}

  void Start(const Text& project = u"/work/Small.pmp8") {
    Post(TCoreBuildStartMessage{.ProjectFile = project, .StartedBy = u"me", .MessageDateTime = Tick()});
  }
  void End(bool result = true, int errorAction = 0) {
    const Text action = errorAction ? IDOf(errorAction) : Text();
    Post(TCoreBuildEndMessage{.ErrorActionID = action, .ErrorActionInstance = 1, .BuildResult = result,
                              .MessageDateTime = Tick()});
  }
  void StartTarget(int target, const Text& name, int caller = 0) {
    const Text parent = caller ? IDOf(caller) : Text(), id = IDOf(target);
    Post(TCoreActionListStartMessage{.TargetCurrentID = id, .ActionListInstance = 1, .ActionListName = name,
                                     .ParentActionID = parent, .ParentActionInstance = 1,
                                     .MessageDateTime = Tick()});
  }
  void EndTarget(int target, bool result = true) {
    const Text id = IDOf(target);
    Post(TCoreActionListEndMessage{.TargetCurrentID = id, .ActionListInstance = 1, .ActionListResult = result,
                                   .MessageDateTime = Tick()});
  }
  void StartAction(int action, const Text& title, int target, int parent = 0, bool isHidden = false) {
    const Text id = IDOf(action), parentID = parent ? IDOf(parent) : Text(), targetID = IDOf(target);
    Post(TCoreActionStartMessage{.ActionID = id, .ActionInstance = 1, .ActionClassName = u"TLineAction",
                                 .ActionName = u"Line", .ActionLogTitle = title, .OriginalActionID = id,
                                 .ActionStatus = TPMActionStatus::bsRunning, .ActionHidden = isHidden,
                                 .ParentActionID = parentID, .ParentActionInstance = 1,
                                 .TargetCurrentID = targetID, .TargetInstance = 1, .MessageDateTime = Tick()});
  }
  void Say(int action, const Text& text, TStatusTag tag = TStatusTag::Information) {
    const Text id = IDOf(action);
    Post(TCoreActionStatusMessage{.ActionID = id, .ActionInstance = 1, .Status = tag, .MessageText = text});
  }
  void StartGroup(int action, const Text& name) {
    const Text id = IDOf(action);
    Post(TCoreActionStartMessageGroupMessage{.ActionID = id, .ActionInstance = 1, .MessageGroupName = name});
  }
  void EndGroup(int action, TStatusTag tag) {
    const Text id = IDOf(action);
    Post(TCoreActionEndMessageGroupMessage{.ActionID = id, .ActionInstance = 1, .Status = tag});
  }
  void EndAction(int action, int target, TPMActionStatus status = TPMActionStatus::bsCompleted) {
    const Text id = IDOf(action), targetID = IDOf(target);
    Post(TCoreActionEndMessage{.ActionID = id, .ActionInstance = 1,
                               .ActionResult = status != TPMActionStatus::bsError, .ActionStatus = status,
                               .TargetCurrentID = targetID, .ActionListInstance = 1, .MessageDateTime = Tick()});
  }

private:
  template <class Record> void Post(Record record) { FChannel->Send(std::move(record)); }
  TDateTime Tick() {
    FNow = FNow + 1.0 / 86400;
    return FNow;
  }

  const Ref<IMessageChannel> FChannel;
  TDateTime FNow = 46000.5;  // 2025-12-09, noon
};

class TLogTest : public testing::Test {
protected:
  TLogTest() {
    Channel->SetOnError([this](const Text& error) { Errors.push_back(error); });
    Archive->Open(File);
  }
  ~TLogTest() override {
    Receiver->WaitForExportReady();  // it still writes, and would tell errors to a test that is gone
  }

  // The log, after all messages have been written to it.
  TPMLogArchive& Log() {
    Receiver->WaitForExportReady();
    return *Archive;
  }
  Text LatestBuild() { return Log().GetLatestBuildHistoryItem()->BuildID; }

  TemporaryFolder Folder;
  const Text File = Folder.File(u"Small.pml8");
  std::vector<Text> Errors;  // raised by handlers of messages
  const Ref<IMessageChannel> Channel = TMessageChannelFactory::CreateChannel();
  const Ref<TPMLogArchive> Archive = Make<TPMLogArchive>();
  const Ref<TPMLogReceiver> Receiver = Make<TPMLogReceiver>(Channel, Archive);
  TToldBuild Build{Channel};
};

}  // namespace Orvane
