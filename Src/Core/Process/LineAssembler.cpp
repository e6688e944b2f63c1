#include "Core/Process/LineAssembler.h"

#include <algorithm>
#include <utility>

namespace Orvane {

void TLineAssembler::Add(BytesView bytes) {
  FBytes.append(bytes);
  size_t complete = FBytes.size() - FEncoding.IncompleteEnd(FBytes);
  AddText(FEncoding.GetString(BytesView(FBytes).substr(0, complete)));
  FBytes.erase(0, complete);
}

void TLineAssembler::AddText(TextView text) {
  while (!text.empty()) {
    auto isControl = [](char16_t c) { return c < u' ' && c != u'\t'; };
    size_t plain = size_t(std::ranges::find_if(text, isControl) - text.begin());
    FLine.append(text, 0, plain);
    if (plain > 0) FAfterReturn = false;
    if (plain == text.size()) break;

    char16_t control = text[plain];
    if (control == u'\r' || (control == u'\n' && !FAfterReturn)) EndLine();
    if (control == u'\0') FLine += u' ';
    FAfterReturn = control == u'\r';
    text.remove_prefix(plain + 1);
  }
  if (FLine.size() < LongLine) return;
  HandOn();
  FIsContinued = true;
}

void TLineAssembler::EndLine() {
  if (!FLine.empty() || !FIsContinued) HandOn();
  FIsContinued = false;
}

void TLineAssembler::HandOn() {
  FReceiver(FLine);
  FLine.clear();
}

void TLineAssembler::Finish() {
  AddText(FEncoding.GetString(std::exchange(FBytes, {})));
  if (!FLine.empty()) EndLine();
}

}  // namespace Orvane
