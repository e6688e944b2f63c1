#pragma once

#include <memory>

namespace Orvane {

class IMessage;
class IMessageChannel;
class IMessageTarget;
class TMessageDispatcher;

using TMessagePtr = std::shared_ptr<const IMessage>;

}  // namespace Orvane
