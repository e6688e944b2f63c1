#include "Core/Actions/Run/StatusMessage.h"

namespace Orvane {

void TActionStatusMessageScriptImpl::Describe(ClassBuilder<TActionStatusMessageScriptImpl>& c) {
  using T = TActionStatusMessageScriptImpl;
  c.Published(u"Lines", &T::FLines);
  c.Published(u"MessageText", &T::GetMessageText, &T::SetMessageText);
  c.Published(u"MessageTitle", &T::FMessageTitle);
  c.Published(u"StatusTag", &T::FStatusTag);
}

Text TActionStatusMessageScriptImpl::GetMessageText() const {
  Text text = FLines.GetText();
  if (text.ends_with(CrLf)) text.resize(text.size() - CrLf.size());
  return text;
}

}  // namespace Orvane
