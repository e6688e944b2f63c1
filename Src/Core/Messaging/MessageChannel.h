#pragma once

#include "Core/Messaging/Forward.h"
#include "Core/Messaging/Message.h"
#include "Core/Utils/SecretsInSight.h"
#include "Runtime/Object.h"
#include "Runtime/Text.h"

#include <forward_list>
#include <functional>

namespace Orvane {

using TOnErrorMethod = std::function<void(const Text& message)>;

// Where messages are posted, from any thread; the dispatchers that subscribe to it get them.
//
//   channel->Send(TCoreActionStatusMessage{.MessageText = u"Compiling " + file});
class IMessageChannel : public TObject {
public:
  template <class Record>
  void Send(Record record) {
    if (!IsHeard(Record::ID)) return;
    std::forward_list<Text> hidden;  // until the message has copies
    if (TSecretsInSight::AreAny()) HideSecrets(record, hidden);
    PostMessage(TMessagePtr(std::move(record)));
  }
  virtual bool IsHeard(uint32_t messageID) const = 0;  // whether any listener takes such messages
  // Returns before the message is delivered, but may wait while too many others are not.
  virtual void PostMessage(const TMessagePtr& message) = 0;

  virtual bool GetEnabled() const = 0;
  virtual void SetEnabled(bool enabled) = 0;  // a disabled channel drops what is posted
  virtual Text GetOwnerID() const = 0;
  virtual void SetOwnerID(Text id) = 0;
  virtual bool GetIncludeParentID() const = 0;  // for channels that pass their messages on to this one
  virtual void SetIncludeParentID(bool include) = 0;

  // Holds the dispatcher until it unsubscribes; TMessageDispatcher::SetChannel calls both.
  virtual void Subscribe(const Ref<TMessageDispatcher>& dispatcher) = 0;
  virtual void UnSubscribe(const Ref<TMessageDispatcher>& dispatcher) = 0;

  // Gets the errors of handlers, on their threads.
  virtual TOnErrorMethod GetOnError() const = 0;
  virtual void SetOnError(TOnErrorMethod onError) = 0;
  virtual void HandleError(const Text& message) = 0;

private:
  template <class Record> static void HideSecrets(Record& record, std::forward_list<Text>& hidden) {
    ForEachField(record, [&](auto& field) {
      using Field = std::remove_reference_t<decltype(field)>;
      if constexpr (std::is_same_v<Field, TShownView>) {
        if (auto shown = TSecretsInSight::HideIn(field)) field = hidden.emplace_front(std::move(*shown));
      } else if constexpr (std::is_same_v<Field, Variant>) {
        if (TSecretsInSight::AreIn(field)) field = TSecretsInSight::Hide(field.ToText());
      }
    });
  }
};

namespace TMessageChannelFactory {
Ref<IMessageChannel> CreateChannel();
}

}  // namespace Orvane
