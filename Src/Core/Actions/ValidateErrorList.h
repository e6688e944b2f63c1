#pragma once

#include "Core/Actions/Forward.h"
#include "Runtime/Strings.h"

namespace Orvane {

// What is wrong with the settings of one action.
class TPMActionValidationError : public TObject {
public:
  TPMActionValidationError(const TPMAction& action, const Text& actionListID, const Text& actionListName);

  const Text& GetActionID() const { return FActionID; }
  const Text& GetActionDesc() const { return FActionDesc; }
  const Text& GetActionListID() const { return FActionListID; }
  const Text& GetActionListName() const { return FActionListName; }
  int32_t GetImageIndex() const { return FImageIndex; }

  // The options set is named when the fault lies in the options rather than in the action.
  void AddError(TextView property, TextView message, TextView optionsSet = {});
  const TStrings& GetErrors() const { return FErrors; }  // "Property=Message"
  const Text& GetErrorOption(int32_t index) const { return FErrorOptions[index]; }
  void ClearErrors();

private:
  TStrings FErrors, FErrorOptions;  // line by line
  Text FActionID, FActionDesc, FActionListID, FActionListName;
  int32_t FImageIndex;
};

// The actions that a validation has found fault with.
class TPMActionValidateErrorList : public TObject {
public:
  void SetActionList(const Text& id, const Text& name);  // the target that the next ones are of
  Ref<TPMActionValidationError> AddActionValidationError(const TPMAction& action);
  void Remove(const TPMActionValidationError& error);
  void Clear() { FErrors.clear(); }
  int32_t GetErrorCount() const { return int32_t(FErrors.size()); }
  Ref<TPMActionValidationError> GetValidationErrors(int32_t index) const;  // null when there is none

private:
  std::vector<Ref<TPMActionValidationError>> FErrors;
  Text FActionListID, FActionListName;
};

}  // namespace Orvane
