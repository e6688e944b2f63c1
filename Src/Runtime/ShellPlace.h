#pragma once

#include "Runtime/Text.h"

namespace Orvane {

// What means something to a shell outside quotes, beside blanks.
inline constexpr TextView ShellSigns = u"\"'\\$`;&|<>()*?[]{}~#!";

// The place behind the start of a shell command, for a value that others may have chosen, such as the name of a
// file. What the shell makes of the value depends on the quotes, "$(…)" and "<<END" that are open there.
class TShellPlace {
public:
  explicit TShellPlace(TextView start);
  bool IsQuoted() const;
  // The value as it must be written there, so that the shell reads just that. Outside quotes, it is one word.
  Text Fit(TextView value) const;

private:
  // Reads on behind "<<", or behind the line that it stands in.
  size_t ReadEndOfDocument(TextView start, size_t at);
  size_t ReadDocument(TextView start, size_t at);

  Text FOpen;  // what ends each part that is open, the innermost last
  Text FEndOfDocument;
  bool FIsDocumentPlain = false;
};

bool IsPlainWord(TextView text);  // to a shell
// What stands between single quotes so that a shell reads just the text.
inline Text EscapedForSingleQuotes(TextView text) { return ReplaceAll(text, u"'", u"'\\''"); }
// The text with a backslash before each of these signs.
Text WithBackslashes(TextView text, TextView signs);

}  // namespace Orvane
