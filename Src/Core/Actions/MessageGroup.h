#pragma once

#include "Core/Actions/Action.h"

namespace Orvane {

// A group of messages in the log, for as long as this lives:
//
//   TMessageGroup group(*this, u"Output from gcc", TMessageGroupType::gtConsole);
class TMessageGroup {
public:
  TMessageGroup(TPMAction& action, const Text& name, TMessageGroupType type = TMessageGroupType::gtMessages,
                TStatusTag tag = TStatusTag::Information)
      : FAction(action) {
    action.StartMessageGroup(name, type, tag);
  }
  TMessageGroup(const TMessageGroup&) = delete;
  ~TMessageGroup() { FAction.EndMessageGroup(FClosingTag); }
  // Without this, the group closes with the heaviest tag in it.
  void CloseWith(TStatusTag tag) { FClosingTag = tag; }

private:
  TPMAction& FAction;
  std::optional<TStatusTag> FClosingTag;
};

}  // namespace Orvane
