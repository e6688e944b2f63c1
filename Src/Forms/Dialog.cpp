#include "Forms/Dialog.h"

namespace Orvane {

std::function<bool(TDialog&)> ShowDialogMethod;

bool ShowDialog(TDialog& dialog) { return ShowDialogMethod && ShowDialogMethod(dialog); }

}  // namespace Orvane
