#pragma once

#include "Core/Utils/Types.h"
#include "Runtime/ClassInfo.h"

namespace Orvane {

// A message of an action as its script OnStatusMessage sees it, and may change it.
class TActionStatusMessageScriptImpl : public TObject {
public:
  static void Describe(ClassBuilder<TActionStatusMessageScriptImpl>& c);
  TActionStatusMessageScriptImpl(const Text& text, TStatusTag tag) : FStatusTag(tag) { SetMessageText(text); }

  Text GetMessageText() const;  // the lines, without a line break at the end
  void SetMessageText(const Text& value) { FLines.SetText(value); }
  TStatusTag GetStatusTag() const { return FStatusTag; }

private:
  TStrings FLines;
  Text FMessageTitle;
  TStatusTag FStatusTag;
};

}  // namespace Orvane
