#pragma once

#include "Core/Messaging/MessageChannel.h"
#include "Core/Variables/Variable.h"

namespace Orvane {

// A variable has another value.
struct TCoreVariableChangeMessage {
  static constexpr uint32_t ID = 0x1446;
  TextView Name;
  Variant Value;  // never that of a password
  TVariableScope VariableScope;
  bool IsReset;  // the value was made from its default
  TextView ProjectID;
};

// The value is what the message shows: who sends it masks passwords.
inline void PostVariableChangeMessage(IMessageChannel& channel, const IVariable& variable,
                                      const Variant& value, bool isReset = false) {
  channel.Send(TCoreVariableChangeMessage{variable.GetName(), value, variable.GetVariableScope(), isReset,
                                          channel.GetOwnerID()});
}

}  // namespace Orvane
