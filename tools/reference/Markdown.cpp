#include "Markdown.h"

#include <cctype>

namespace Orvane {

Text Cell(TextView text) {
  Text cell;
  for (TextView line : SplitLines(text))
    if (!Trim(line).empty()) cell += (cell.empty() ? u"" : u"<br>") + ReplaceAll(Trim(line), u"|", u"\\|");
  return cell;
}

Text Prose(TextView text) {
  Text markdown;
  for (size_t i = 0; i < text.size(); i++) {
    const char16_t next = i + 1 < text.size() ? text[i + 1] : u' ';
    const bool isMark = text[i] == u'*' || text[i] == u'<' || text[i] == u'`';
    if (isMark || (text[i] == u'\\' && next < 127 && std::ispunct(next))) markdown += u'\\';
    markdown += text[i];
  }
  return Cell(markdown);
}

Text Anchor(TextView heading) {
  Text anchor;
  for (char16_t c : LowerAscii(heading))
    if (c == u' ' || c == u'-') anchor += u'-';
    else if ((c >= u'a' && c <= u'z') || (c >= u'0' && c <= u'9') || c > 127) anchor += c;
  return anchor;
}

Text FileName(TextView category) {
  Text name = Anchor(category);
  while (name.find(u"--") != Text::npos) name = ReplaceAll(name, u"--", u"-");
  return name + u".md";
}

}  // namespace Orvane
