#pragma once

#include "Core/Actions/ActionService.h"
#include "Forms/PropertyPage.h"

namespace Orvane {

// All pages of an action, side by side as in a designer, where they find each other.
class TActionPages : public TObject, public IPropertyPageOwner {
public:
  explicit TActionPages(const Ref<TPMAction>& action) : FAction(action) {
    for (auto makePage : ActionService()->GetPropertyPages(action->GetClass())) {
      auto page = Cast<TPropertyPage>(makePage());
      page->SetOwner(this);
      FPages.push_back(page);
    }
    for (auto& page : FPages) page->ReadActionData(action);
  }
  TPropertyPage& Open(size_t index) {
    FPages.at(index)->OnPageActivate();
    return *FPages[index];
  }
  void Write() {
    for (auto& page : FPages) page->WriteActionData(FAction);
  }

  Ref<IPropertyPage> GetPage(int32_t index) override { return FPages.at(size_t(index)); }
  int32_t GetPageCount() override { return int32_t(FPages.size()); }

private:
  const Ref<TPMAction> FAction;
  std::vector<Ref<TPropertyPage>> FPages;
};

}  // namespace Orvane
