#include "Core/CustomActions/Running/DotNetBackedAction.h"

#include "Core/CustomActions/Running/ActionContexts.h"

namespace Orvane {

void TPMDotNetBackedAction::AfterConstruction() {
  TPMCodedAction::AfterConstruction();
  const auto definitions = GetPropertyDefinitions();
  SetProperties({definitions.begin(), definitions.end()});
  FMailbox = Make<TPMActionMailbox>([self = WeakRef<TPMDotNetBackedAction>(this)](auto& message) {
    const auto action = self.Data();  // the code may live longer
    if (action && action->FOnReceivedActionMail) action->FOnReceivedActionMail(message, *action);
  });
}

void TPMDotNetBackedAction::BeforeDestruction() {
  try {
    if (auto code = Supports<ICustomActionMailbox>(FMailboxOwner)) code->Close(FMailbox);
  } catch (const std::exception&) {
    // The action ends in spite of the error.
  }
  FCode.Release();
  TPMCodedAction::BeforeDestruction();
}

Ref<TObject> TPMDotNetBackedAction::GetCode() {
  auto code = FCode.Get(GetBackingAssemblyName(), GetBackingTypeName());
  if (code == FMailboxOwner) return code;
  if (auto receiver = Supports<ICustomActionMailbox>(code)) receiver->Open(FMailbox);
  return FMailboxOwner = code;
}

void TPMDotNetBackedAction::SendToAll(const Ref<TPMCustomActionMessageImpl>& message) {
  try {
    auto code = Supports<ICustomActionMailbox>(GetCode());
    if (code)
      WithContext<TCustomActionContext>(*this, [&](auto& context) { code->Receive(message, context); });
  } catch (const std::exception& error) {
    LogError(u"Error executing activity for action : ", DescribeFailure(error));
  }
}

}  // namespace Orvane
