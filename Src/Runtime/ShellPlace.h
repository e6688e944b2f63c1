#pragma once

#include "Runtime/Text.h"

namespace Orvane {

// What means something to a shell outside quotes, beside blanks.
inline constexpr TextView ShellSigns = u"\"'\\$`;&|<>()*?[]{}~#!";

// What a sign is in a shell command.
enum class TShellSign {
  Word,       // a part of a word
  Quote,      // a quote or a backslash: a word has it only in the command
  Separator,  // between words or commands
  Opening,    // of a command within the command: "`" or the "(" of "$(…)"
  Closing,
  Remark  // in a comment, or in the text behind "<<END"
};

// A place in a shell command, behind what was read so far. What stands there means other things between quotes, in
// "$(…)" and in the text behind "<<END".
class TShellPlace {
public:
  TShellSign Read(char16_t c);
  void Read(TextView text) {
    for (char16_t c : text) Read(c);
  }
  bool IsQuoted() const;  // or in a remark
  // A value that others may have chosen, such as the name of a file: as it must be written here, so that the shell
  // reads just that. Outside quotes, it is one word.
  Text Fit(TextView value) const;
  // Several such values, each in double quotes of its own, as a command line has them. Where double quotes stand around
  // them, theirs end those.
  Text FitQuoted(TextView values) const;

private:
  char16_t Innermost() const { return FOpen.empty() ? u'\0' : FOpen.back(); }
  TShellSign MeaningOf(char16_t c);
  TShellSign MeaningOutsideQuotes(char16_t c, char16_t before);
  TShellSign Open(char16_t end, TShellSign sign);
  bool ReadEndOfDocument(char16_t c);
  bool EndsDocument(char16_t c);

  Text FOpen;                // what ends each part that is open, the innermost last
  char16_t FBefore = u'\0';  // the last sign, where it may give another meaning to the next: "\", "$" or "<"
  bool FIsInWord = false;
  Text FEndOfDocument, FLine;       // the END of "<<END", and a line of the text behind it
  bool FIsInEndOfDocument = false;  // while that END is being read
  char16_t FDocument = u'\0';       // the text that begins with the next line
};

bool IsPlainWord(TextView text);  // to a shell
// What stands between single quotes so that a shell reads just the text.
inline Text EscapedForSingleQuotes(TextView text) { return ReplaceAll(text, u"'", u"'\\''"); }
// The text with a backslash before each of these signs.
Text WithBackslashes(TextView text, TextView signs);

}  // namespace Orvane
