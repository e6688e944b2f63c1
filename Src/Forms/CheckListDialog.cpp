#include "Forms/CheckListDialog.h"

#include "Forms/Dialog.h"
#include "Runtime/Numbers.h"

#include <algorithm>

namespace Orvane {
namespace {

class TPMCheckListDialog : public TDialog {
public:
  TPMCheckListDialog(TextView caption, int32_t helpContext, const TStrings& defaults)
      : TDialog(Text(caption), helpContext), FDefaults(defaults), FList(Add(TControlKind::CheckList, {})) {
    AddButton(u"&Defaults", [this] { LoadDefaults(); });
    LoadDefaults();
  }

  // A change whose state can't be read turns the usual state around.
  void ApplyChanged(const TStrings& changes) {
    for (int i = 0; i < changes.GetCount(); i++) {
      const int index = FDefaults.IndexOfName(changes.GetName(i));
      if (index < 0) continue;
      const auto state = TryBool(changes.GetValueFromIndex(i));
      FList.SetItemChecked(size_t(index), state.value_or(!FList.GetCheckedItems()[size_t(index)]));
    }
  }
  void GetChanged(TStrings& changes) const {
    changes.Clear();
    for (int i = 0; i < FDefaults.GetCount(); i++)
      if (const bool isChecked = FList.GetCheckedItems()[size_t(i)]; isChecked != IsUsuallyChecked(i))
        changes.Add(FDefaults.GetName(i) + (isChecked ? u"=1" : u"=0"));
  }

private:
  static constexpr size_t MarkLength = 2;  // of "|1"
  bool IsUsuallyChecked(int index) const { return FDefaults[index].ends_with(u"|1"); }
  void LoadDefaults() {
    std::vector<Text> captions;
    for (int i = 0; i < FDefaults.GetCount(); i++) {
      const Text value = FDefaults.GetValueFromIndex(i);
      captions.push_back(value.substr(0, value.size() - std::min(value.size(), MarkLength)));
    }
    FList.SetItems(std::move(captions));
    for (int i = 0; i < FDefaults.GetCount(); i++) FList.SetItemChecked(size_t(i), IsUsuallyChecked(i));
  }

  const TStrings& FDefaults;
  TControl& FList;
};

}  // namespace

bool DisplayCheckListForm(TextView caption, int32_t helpContext, const TStrings& defaults,
                          TStrings& changes) {
  auto dialog = Make<TPMCheckListDialog>(caption, helpContext, defaults);
  dialog->ApplyChanged(changes);
  if (!ShowDialog(*dialog)) return false;
  dialog->GetChanged(changes);
  return true;
}

}  // namespace Orvane
