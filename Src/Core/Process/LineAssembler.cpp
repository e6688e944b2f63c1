#include "Core/Process/LineAssembler.h"

#include <algorithm>
#include <utility>

namespace Orvane {

void TLineAssembler::Add(BytesView bytes, std::vector<Text>& lines) {
  FBytes.append(bytes);
  size_t complete = FBytes.size() - FEncoding.IncompleteEnd(FBytes);
  AddText(FEncoding.GetString(BytesView(FBytes).substr(0, complete)), lines);
  FBytes.erase(0, complete);
}

void TLineAssembler::AddText(TextView text, std::vector<Text>& lines) {
  while (!text.empty()) {
    auto isControl = [](char16_t c) { return c < u' ' && c != u'\t'; };
    size_t plain = size_t(std::ranges::find_if(text, isControl) - text.begin());
    FLine.append(text, 0, plain);
    if (plain > 0) FAfterReturn = false;
    if (plain == text.size()) return;

    char16_t control = text[plain];
    if (control == u'\r' || (control == u'\n' && !FAfterReturn)) lines.push_back(std::exchange(FLine, {}));
    if (control == u'\0') FLine += u' ';
    FAfterReturn = control == u'\r';
    text.remove_prefix(plain + 1);
  }
}

void TLineAssembler::Finish(std::vector<Text>& lines) {
  AddText(FEncoding.GetString(std::exchange(FBytes, {})), lines);
  if (!FLine.empty()) lines.push_back(std::exchange(FLine, {}));
}

}  // namespace Orvane
