#include "Core/CustomActions/DotNetBackedAction.h"

#include "Core/CustomActions/ActionContexts.h"

namespace Orvane {

void TPMDotNetBackedAction::AfterConstruction() {
  TPMCodedAction::AfterConstruction();
  const auto definitions = GetPropertyDefinitions();
  SetProperties({definitions.begin(), definitions.end()});
}

void TPMDotNetBackedAction::BeforeDestruction() {
  try {
    if (FOpenedBy) FOpenedBy->Close(FMailbox);
  } catch (const std::exception&) {
    // The action goes all the same.
  }
  FCode.Release();
  TPMCodedAction::BeforeDestruction();
}

// ---- Mail ----

void TPMDotNetBackedAction::WithMailbox(const TMailWork& work) {
  try {
    auto code = Supports<ICustomActionMailbox>(GetCode());
    if (code) WithContext<TCustomActionContext>(*this, [&](auto& context) { work(*code, context); });
  } catch (const std::exception& error) {
    LogError(u"Error executing activity for action : ", DescribeFailure(error));
  }
}

void TPMDotNetBackedAction::SetOnReceivedActionMail(TMailHandler value) {
  FOnReceivedActionMail = std::move(value);
  if (FMailbox) return;
  FMailbox = Make<TPMActionMailbox>([this](auto& message) {
    if (FOnReceivedActionMail) FOnReceivedActionMail(message, *this);
  });
  WithMailbox([this](auto& code, auto&) {
    code.Open(FMailbox);
    FOpenedBy = &code;
  });
}

void TPMDotNetBackedAction::SendToAll(const Ref<TPMCustomActionMessageImpl>& message) {
  WithMailbox([&](auto& code, auto& context) { code.Receive(message, context); });
}

}  // namespace Orvane
