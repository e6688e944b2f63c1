#include "Core/Process/LineAssembler.h"

#include <algorithm>
#include <utility>

namespace Orvane {

static constexpr char16_t Escape = u'\x1B', Bell = u'\a';

void TLineAssembler::Add(BytesView bytes) {
  FBytes.append(bytes);
  size_t complete = FBytes.size() - FEncoding.IncompleteEnd(FBytes);
  AddText(FEncoding.GetString(BytesView(FBytes).substr(0, complete)));
  FBytes.erase(0, complete);
}

void TLineAssembler::AddText(TextView text) {
  while (!text.empty()) {
    if (FSequence != TSequence::None) PassOverSequence(text);
    auto isControl = [](char16_t c) { return c < u' ' && c != u'\t'; };
    size_t plain = size_t(std::ranges::find_if(text, isControl) - text.begin());
    FLine.append(text, 0, plain);
    if (plain > 0) FAfterReturn = false;
    if (plain == text.size()) break;

    AddControl(text[plain]);
    text.remove_prefix(plain + 1);
  }
  if (!FCutsLongLines || FLine.size() < LongLine) return;
  HandOn();
  FIsContinued = true;
}

void TLineAssembler::AddControl(char16_t control) {
  if (control == Escape) return void(FSequence = TSequence::Begun);
  if (control == u'\r' || (control == u'\n' && !FAfterReturn)) EndLine();
  if (control == u'\0') FLine += u' ';
  FAfterReturn = control == u'\r';
}

// "\e[1;31m" ends with a letter, "\e]0;title\a" with a bell or with "\e\", and most others behind one character.
// What can't belong to a sequence, such as a line break, ends it, too.
void TLineAssembler::PassOverSequence(TextView& text) {
  using enum TSequence;
  const auto isBetween = [](char16_t c, char16_t first, char16_t last) { return c >= first && c <= last; };
  while (FSequence != None && !text.empty()) {
    const char16_t c = text.front();
    const bool isPart = FSequence == Title ? c >= u' ' || c == Bell : isBetween(c, u' ', u'~');
    if (!isPart) return void(FSequence = None);
    text.remove_prefix(1);
    if (FSequence == Title) FSequence = c == Bell ? None : Title;
    else if (FSequence == Parameters) FSequence = isBetween(c, u'@', u'~') ? None : Parameters;
    else if (c == u'[') FSequence = Parameters;
    else if (TextView(u"]PX^_").find(c) != TextView::npos) FSequence = Title;
    else if (!isBetween(c, u' ', u'/')) FSequence = None;
  }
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
