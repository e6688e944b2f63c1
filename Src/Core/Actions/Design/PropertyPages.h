#pragma once

#include "Core/Actions/Forward.h"
#include "Runtime/Object.h"
#include "Runtime/Text.h"

namespace Orvane {

// A page on which a designer shows an action. What makes it is registered for the class of the action; the pages
// are read in the order of registration.
class IPropertyPage {
public:
  virtual ~IPropertyPage() = default;
  virtual void ReadActionData(const Ref<TPMAction>& action) = 0;
  virtual void WriteActionData(const Ref<TPMAction>& action) = 0;
  virtual Text PageName() const = 0;
};

using TPropertyPageFactory = Ref<IPropertyPage> (*)();

// The rest is for pages that want more of the designer.

class IPropertyPageActivate {
public:
  virtual ~IPropertyPageActivate() = default;
  virtual void OnPageActivate() = 0;
  virtual void OnPageDeActivate() = 0;
};

class IPropertyPageValidation {
public:
  virtual ~IPropertyPageValidation() = default;
  virtual bool Validate() = 0;  // a page that isn't right has told the user why, and none is written
};

class IPropertyPageGetHint {
public:
  virtual ~IPropertyPageGetHint() = default;
  virtual void OnShowHint(Text& hint) = 0;
};

class IPropertyPageVariableChange {
public:
  virtual ~IPropertyPageVariableChange() = default;
  virtual void VariableChanged() = 0;
};

// The designer's side: here a page finds the others of its action, itself among them.
class IPropertyPageOwner {
public:
  virtual ~IPropertyPageOwner() = default;
  virtual Ref<IPropertyPage> GetPage(int32_t index) = 0;
  virtual int32_t GetPageCount() = 0;
};

}  // namespace Orvane
