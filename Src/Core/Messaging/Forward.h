/*
 * Declares the messaging classes by name, for headers needing no more.
 */
#pragma once

namespace Orvane {

class IMessage;
class IMessageChannel;
class IMessageTarget;
class TMessageDispatcher;
class TMessagePtr;

}  // namespace Orvane
