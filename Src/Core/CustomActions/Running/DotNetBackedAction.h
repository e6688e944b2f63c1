#pragma once

#include "Core/CustomActions/Definitions/PropertyDef.h"
#include "Core/CustomActions/Running/ActionMailbox.h"
#include "Core/CustomActions/Running/CodedAction.h"
#include "Core/CustomActions/Running/ManagedCode.h"

namespace Orvane {

// The base of action types that are classes, but whose work is done by an object of an assembly. A derived
// class names that, and its properties:
//
//   Text GetBackingAssemblyName() const override { return u"Acme.Deploy"; }
//   Text GetBackingTypeName() const override { return u"Acme.Deploy.PublishAction"; }
//   std::vector<TPMUserActionPropertyDef> GetPropertyDefinitions() const override { return {{{u"Server"}}}; }
class TPMDotNetBackedAction : public TPMCodedAction {
public:
  static void Describe(ClassBuilder<TPMDotNetBackedAction>& c) { c.Base<TPMCodedAction>(); }
  void AfterConstruction() override;
  void BeforeDestruction() override;
  bool GetCanTimeout() const override { return false; }
  bool CanImpersonateUser() const override { return false; }

  // Messages between the maker of the action and its code. What goes wrong in the code is told in the log.
  using TMailHandler =
      std::function<void(const Ref<TPMCustomActionMessageImpl>& message, TPMDotNetBackedAction& action)>;
  const TMailHandler& GetOnReceivedActionMail() const { return FOnReceivedActionMail; }
  void SetOnReceivedActionMail(TMailHandler value) { FOnReceivedActionMail = std::move(value); }
  void SendToAll(const Ref<TPMCustomActionMessageImpl>& message);

protected:
  virtual Text GetBackingAssemblyName() const = 0;
  virtual Text GetBackingTypeName() const = 0;
  virtual std::vector<TPMUserActionPropertyDef> GetPropertyDefinitions() const { return {}; }

  Ref<TObject> GetCode() override;
  Text DescribeFailure(const std::exception& error) const override {
    return TManagedCode::DescribeFailure(error, GetBackingAssemblyName());
  }

private:
  Ref<TPMActionMailbox> FMailbox;
  TMailHandler FOnReceivedActionMail;
  Ref<TObject> FMailboxOwner;  // the code that has the mailbox
  TManagedCode FCode{*this};
};

}  // namespace Orvane
