#pragma once

#include "Core/Actions/ActionEditing.h"
#include "Core/Actions/MultiExecAction.h"
#include "Core/CustomActions/CustomActionInterfaces.h"
#include "Core/Serialization/CustomProperties.h"

#include <functional>

namespace Orvane {

// The base of actions whose work is done by code that others have written, and by no class of the engine or
// of its packages. Such code is an object with interfaces of CustomActionInterfaces.h. For each call it is
// given a context, and there it finds the properties of the action, which are in a store.
class TPMCodedAction : public TPMMultiExecAction,
                       public ICustomPropertyObject,
                       public IActionRenameVariableReferences {
public:
  static void Describe(ClassBuilder<TPMCodedAction>& c);
  TPMCodedAction() { SetTerminateOnTimeout(true); }

  const Ref<TPropertyStore>& GetPropertyStore() const { return FProperties; }
  Text GetFormattedDescription() const override;
  bool GetEnableTimeout() const override { return GetCanTimeout() && TPMMultiExecAction::GetEnableTimeout(); }

  bool Execute() override;
  bool Validate(TPMActionValidationError& error) override;
  void TerminateAction() override;

  // Events of design time, which the code is told of. There is no log then, so errors go to the host.
  void Loaded() override;
  void RenameVariableReference(const TStrings& newNames) override;
  void CleanUp(const Ref<TObject>& code);
  void Updated() override;  // but this raises them

  bool HasProperty(const Text& name) const override { return FProperties->Find(name); }
  bool UpdateProperty(const Text& name, const Text& value) override;
  void WriteProperties(ICustomPropertyWriter& writer) const override;

protected:
  virtual Ref<TObject> GetCode() = 0;  // raises where there is none
  virtual Ref<TObject> GetDesignTimeCode() { return GetCode(); }  // null: it needn't hear of what is edited
  // The code's object as the interface that the call needs.
  template <class Interface>
  Ref<Interface> GetCodeAs() {
    auto code = Supports<Interface>(GetCode());
    if (!code) RaiseMissing(Interface::Name);
    return code;
  }
  [[noreturn]] virtual void RaiseMissing(TextView interface) const;
  virtual Text DescribeFailure(const std::exception& error) const { return MessageOf(error); }
  virtual Text GetDescriptionFormat() const { return {}; }  // see DescriptionFormat.h

  virtual bool ExecuteCode(TCustomActionExecuteContext& context);
  virtual bool ValidateCode(TCustomActionValidateContext& context);

  virtual std::vector<TStoredValue> GetStoredValues() const;
  void SetProperties(const std::vector<TPropertyDef>& definitions);  // each with its default value

private:
  void TellDesigner(TextView event, const std::function<void(TCustomActionContext& context)>& work);

  struct TRunningCode {
    Ref<ICustomAction> Code;
    Ref<TCustomActionExecuteContext> Context;
  };
  void SetRunningCode(TRunningCode value);
  TRunningCode GetRunningCode() const;

  Ref<TPropertyStore> FProperties = Make<TPropertyStore>();
  mutable std::mutex FRunningLock;  // guards what is to be told when the action shall end
  TRunningCode FRunning;
};

}  // namespace Orvane
