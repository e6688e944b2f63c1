#include "Core/Actions/ValidateErrorList.h"

#include "Core/Actions/Action.h"

#include <algorithm>
#include <exception>

namespace Orvane {

TPMActionValidationError::TPMActionValidationError(const TPMAction& action, const Text& actionListID,
                                                   const Text& actionListName)
    : FActionID(action.GetObjectID()),
      FActionDesc(action.GetDescription()),
      FActionListID(actionListID),
      FActionListName(actionListName),
      FImageIndex(action.GetImageIndex()) {}

void TPMActionValidationError::AddError(TextView property, TextView message, TextView optionsSet) {
  FErrors.Add(Concat({property, u"=", message}));
  FErrorOptions.Add(Text(optionsSet));
}

void TPMActionValidationError::ClearErrors() {
  FErrors.Clear();
  FErrorOptions.Clear();
}

void TPMActionValidateErrorList::SetActionList(const Text& id, const Text& name) {
  FActionListID = id;
  FActionListName = name;
}

Ref<TPMActionValidationError> TPMActionValidateErrorList::AddActionValidationError(const TPMAction& action) {
  return FErrors.emplace_back(Make<TPMActionValidationError>(action, FActionListID, FActionListName));
}

void TPMActionValidateErrorList::Remove(const TPMActionValidationError& error) {
  // Mostly the entry is the last one.
  auto found = std::find_if(FErrors.rbegin(), FErrors.rend(), [&](auto& item) { return item == &error; });
  if (found != FErrors.rend()) FErrors.erase(std::prev(found.base()));
}

Ref<TPMActionValidationError> TPMActionValidateErrorList::GetValidationErrors(int32_t index) const {
  return index >= 0 && index < GetErrorCount() ? FErrors[size_t(index)] : nullptr;
}

bool TPMAction::InternalValidate(const Ref<TObject>& applicationInstance,
                                 TPMActionValidateErrorList& errorList, bool validateChildActions) {
  FAppInstance = applicationInstance;
  FValidating = true;
  auto error = errorList.AddActionValidationError(*this);
  bool isValid = false;
  try {
    isValid = Validate(*error);
  } catch (const std::exception& raised) {
    error->AddError({}, MessageOf(raised));
  }
  FAppInstance = nullptr;
  FValidating = false;
  if (isValid) errorList.Remove(*error);

  if (validateChildActions)
    for (auto& child : FChildren)
      if (child->GetEnabled()) isValid &= child->InternalValidate(applicationInstance, errorList, true);
  return isValid;
}

}  // namespace Orvane
