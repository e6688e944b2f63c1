#pragma once

#include <cstdint>
#include <typeinfo>
#include <utility>

namespace Orvane {

// What travels on a channel: a plain record that knows its number. All queues share it; it never changes.
//
//   struct TCoreActionStatusMessage {
//     static constexpr uint32_t ID = 0x1403;
//     Text Status;
//   };
class IMessage {
public:
  const uint32_t ID;

  virtual ~IMessage() = default;
  template <class Record> const Record* As() const;  // null when it is another record

protected:
  explicit IMessage(uint32_t id) : ID(id) {}
};

template <class Record>
class TOVMessageWrapper final : public IMessage {
public:
  explicit TOVMessageWrapper(Record&& data) : IMessage(Record::ID), MsgData(std::move(data)) {}
  const Record MsgData;
};

template <class Record>
const Record* IMessage::As() const {
  using Wrapper = TOVMessageWrapper<Record>;
  return typeid(*this) == typeid(Wrapper) ? &static_cast<const Wrapper*>(this)->MsgData : nullptr;
}

}  // namespace Orvane
