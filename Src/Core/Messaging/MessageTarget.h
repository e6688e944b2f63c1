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
  virtual void DefaultHandler(const IMessage&) {}  // for messages without a handler
  virtual void HandleSilence() {}  // a dispatcher with a thread of its own has had none for a second
};

// Which handler takes which message: one table a class, made when it is first asked for.
class TMessageHandlers {
public:
  void Dispatch(IMessageTarget& target, const IMessage& message) const {
    auto found = FHandlers.find(uint16_t(message.ID));
    if (found == FHandlers.end()) target.DefaultHandler(message);
    else found->second(target, message);
  }

protected:
  using Handler = std::function<void(IMessageTarget&, const IMessage&)>;
  std::unordered_map<uint16_t, Handler> FHandlers;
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
      if (const Record* record = message.As<Record>()) (static_cast<T&>(target).*handler)(*record);
      else target.DefaultHandler(message);  // another record with the same number
    };
    return *this;
  }
};

}  // namespace Orvane
