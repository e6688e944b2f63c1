#pragma once

#include "Core/Messaging/MessageMemory.h"
#include "Core/Messaging/RecordFields.h"
#include "Runtime/Text.h"

#include <atomic>
#include <new>
#include <typeinfo>
#include <utility>

namespace Orvane {

// A text of a record that people are shown. The channel hides secrets in it, which it mustn't do in IDs.
struct TShownView : TextView {
  TShownView() = default;
  TShownView(TextView text) : TextView(text) {}
  TShownView(const Text& text) : TextView(text) {}
  TShownView(const char16_t* text) : TextView(text) {}
};

// What travels on a channel: a plain record that knows its number. All queues share it; it never changes.
//
//   struct TCoreActionStatusMessage {
//     static constexpr uint32_t ID = 0x1403;
//     TextView MessageText;
//   };
//
// The texts of a record are views. Its sender lets them show any texts; the message takes copies of these along,
// in one piece of memory with the record. So a view is good until the handler ends: whoever keeps it makes a Text.
class IMessage {
public:
  const uint32_t ID;

  virtual ~IMessage() = default;
  template <class Record> const Record* As() const;  // null when it is another record

protected:
  explicit IMessage(uint32_t id) : ID(id) {}

private:
  friend class TMessagePtr;
  mutable std::atomic<int32_t> FRefs = 1;
  size_t FSize = 0;  // with its texts
};

template <class Record>
class TOVMessageWrapper final : public IMessage {
public:
  explicit TOVMessageWrapper(Record&& data) : IMessage(Record::ID), MsgData(std::move(data)) {}
  Record MsgData;
};

template <class Record>
const Record* IMessage::As() const {
  using Wrapper = TOVMessageWrapper<Record>;
  return typeid(*this) == typeid(Wrapper) ? &static_cast<const Wrapper*>(this)->MsgData : nullptr;
}

// A counted reference to a message.
class TMessagePtr {
public:
  template <class Record> explicit TMessagePtr(Record record);
  TMessagePtr(const TMessagePtr& other) : FMessage(other.FMessage) { FMessage->FRefs++; }
  TMessagePtr(TMessagePtr&& other) noexcept : FMessage(std::exchange(other.FMessage, nullptr)) {}
  TMessagePtr& operator=(TMessagePtr other) noexcept {
    std::swap(FMessage, other.FMessage);
    return *this;
  }
  ~TMessagePtr() {
    if (FMessage && --FMessage->FRefs == 0) Drop();
  }
  const IMessage& operator*() const { return *FMessage; }

private:
  void Drop() {
    const size_t size = FMessage->FSize;
    FMessage->~IMessage();
    TMessageMemory::GiveBack(FMessage, size);
  }

  IMessage* FMessage;
};

template <class Record>
TMessagePtr::TMessagePtr(Record record) {
  using Message = TOVMessageWrapper<Record>;
  const auto forEachText = [](Record& fields, auto visit) {
    ForEachField(fields, [&](auto& field) {
      if constexpr (std::is_convertible_v<decltype(field), TextView&>) visit(field);
    });
  };
  size_t size = sizeof(Message);
  forEachText(record, [&](TextView text) { size += text.size() * sizeof(char16_t); });
  void* memory = TMessageMemory::Take(size);
  auto* message = new (memory) Message(std::move(record));
  auto* end = reinterpret_cast<char16_t*>(message + 1);
  forEachText(message->MsgData, [&](TextView& text) {
    const char16_t* copy = end;
    end += text.copy(end, text.size());
    text = TextView(copy, text.size());
  });
  message->FSize = size;
  FMessage = message;
}

}  // namespace Orvane
