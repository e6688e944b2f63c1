#pragma once

#include "Core/CustomActions/Running/ActionMessage.h"

#include <functional>

namespace Orvane {

// By this, the code of an action sends messages to whoever has made the action.
class TPMActionMailbox : public TPMInterfacedDispatchWrapper {
public:
  using TReceiver = std::function<void(const Ref<TPMCustomActionMessageImpl>& message)>;
  static void Describe(ClassBuilder<TPMActionMailbox>& c) {
    c.Method(u"OnMailReceived", &TPMActionMailbox::OnMailReceived);
  }
  explicit TPMActionMailbox(TReceiver receiver) : FReceiver(std::move(receiver)) {}
  void OnMailReceived(const Ref<TPMCustomActionMessageImpl>& message) { FReceiver(message); }

private:
  const TReceiver FReceiver;
};

}  // namespace Orvane
