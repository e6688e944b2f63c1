#pragma once

#include "Core/Messaging/Message.h"

#include <concepts>
#include <functional>
#include <unordered_map>

namespace Orvane {

class TMessageHandlers;

// Who gets the messages of a dispatcher: a TObject, which is kept alive while one of its handlers runs.
class IMessageTarget {
public:
  virtual ~IMessageTarget() = default;
  virtual const TMessageHandlers& GetHandlers() const = 0;
  virtual void HandleSilence() {}  // a dispatcher with a thread of its own has had none for a second
};

// Which handler takes which message: one table a class, made when it is first asked for, and never changed.
class TMessageHandlers {
public:
  bool Take(uint32_t id) const { return FOtherwise || FHandlers.contains(uint16_t(id)); }
  void Dispatch(IMessageTarget& target, const IMessage& message) const {
    auto found = FHandlers.find(uint16_t(message.ID));
    const bool isTaken = found != FHandlers.end() && found->second(target, message);
    if (!isTaken && FOtherwise) FOtherwise(target, message);
  }

protected:
  using Handler = std::function<bool(IMessageTarget&, const IMessage&)>;  // false: it isn't for it after all
  std::unordered_map<uint16_t, Handler> FHandlers;
  std::function<void(IMessageTarget&, const IMessage&)> FOtherwise;
};

// Writes the table of the class `T`; the type of a handler's record says which messages it takes.
//
//   const TMessageHandlers& TBuildLog::GetHandlers() const {
//     static const auto handlers =
//         THandlersOf<TBuildLog>().On(&TBuildLog::HandleStart).On(&TBuildLog::HandleStatus);
//     return handlers;
//   }
//
// A class whose base has handlers begins with THandlersOf<TBuildLog>(TBase::GetHandlers()).
template <class T>
class THandlersOf : public TMessageHandlers {
public:
  THandlersOf() = default;
  explicit THandlersOf(const TMessageHandlers& inherited) : TMessageHandlers(inherited) {}

  template <class C, class Record> requires std::derived_from<T, C>
  THandlersOf& On(void (C::*handler)(const Record&)) {
    constexpr uint16_t id = uint16_t(Record::ID);
    static_assert(id > 0 && id < 0xC000, "no handler can have this number");
    FHandlers[id] = [handler](IMessageTarget& target, const IMessage& message) {
      const Record* record = message.As<Record>();  // null when another record has the same number
      if (record) (static_cast<T&>(target).*handler)(*record);
      return record != nullptr;
    };
    return *this;
  }
  // Takes all messages that have no handler; without it they are dropped.
  template <class C> requires std::derived_from<T, C>
  THandlersOf& Otherwise(void (C::*handler)(const IMessage&)) {
    FOtherwise = [handler](IMessageTarget& target, const IMessage& message) {
      (static_cast<T&>(target).*handler)(message);
    };
    return *this;
  }
};

}  // namespace Orvane
