/*
 * Reads block scalars: the lexer takes the header, finds the column of the text and hands lines
 * and line breaks to TYAMLBlockText. That class holds breaks back until the next line or the end
 * shows what becomes of them, so End has to come last.
 */
#include "Libraries/Yaml/BlockScalar.h"

#include "Libraries/Yaml/CharUtils.h"
#include "Libraries/Yaml/Lexer.h"

namespace Orvane {

// A ">" scalar joins neighbouring lines; those that begin with a blank stay lines of their own.
void TYAMLBlockText::AddLine(TextView line) {
  // The line must not be empty, as its first character is read here.
  bool indented = IsOfClass(line[0], ccWhitespace);
  // Joining uses up one break: a single one becomes a blank, three become two line breaks. Breaks
  // before the first text are all kept.
  bool joins = FFolded && FHasText && !indented && !FIsIndented;
  if (joins && FBreaks == 1)
    FOut += u' ';
  else
    FOut.append(FBreaks - joins, u'\n');
  FOut += line;
  FBreaks = 0;
  FHasText = true;
  FIsIndented = indented;
}

void TYAMLBlockText::End(char16_t chomping) {
  if (chomping == u'+')
    FOut.append(FBreaks, u'\n');
  else if (chomping != u'-' && FHasText && FBreaks > 0)
    FOut += u'\n';
}

// What stands behind the "|" or ">". Returns the column of the text, or -1 where its first line tells.
int TYAMLLexer::ReadBlockHeader(int indent, char16_t& chomping) {
  int column = -1;
  for (FAt++; !EndsWord(FAt); FAt++) {
    // A digit counts from the indent around the scalar, with -1 taken as 0: indent 2 and "3" give
    // column 5.
    if (*FAt == u'-' || *FAt == u'+')
      chomping = *FAt;
    else if (IsDigit(*FAt))
      column = *FAt == u'0' ? -1 : std::max(indent, 0) + *FAt - u'0';
    else
      RaiseError(u"Invalid block scalar header");
  }
  SkipBlanks();
  if (*FAt == u'#')
    while (!IsBreakOrEnd(FAt)) FAt++;
  if (!IsBreakOrEnd(FAt)) RaiseError(u"Invalid block scalar header");
  SkipLineBreak();
  return column;
}

TYAMLTokenKind TYAMLLexer::ReadBlockScalar(int indent, bool folded) {
  const TYAMLTokenKind kind = folded ? TYAMLTokenKind::tkFolded : TYAMLTokenKind::tkLiteral;
  if (FFlowDepth > 0 || indent == OnlyKeys || FJSONMode) return Indicator(kind);  // it can't stand here
  char16_t chomping = u' ';
  int content = ReadBlockHeader(indent, chomping);
  TYAMLBlockText text(FText, folded);
  while (FAt != FEnd) {
    while (*FAt == u' ' && (content < 0 || Column() < content)) FAt++;
    if (!IsBreakOrEnd(FAt)) {
      // Without a column from the header, the first line with text sets it, if it stands further
      // right than the indent.
      if (content < 0 && Column() > indent) content = Column();
      if (content < 0 || Column() < content || IsDocumentMarker()) break;
      const char16_t* start = FAt;
      while (!IsBreakOrEnd(FAt)) FAt++;
      text.AddLine({start, FAt});
    }
    if (SkipLineBreak()) text.AddLineBreak();
  }
  text.End(chomping);
  FToken.Value = FText;
  // The line that ended the scalar is begun anew, since its blanks were already passed while
  // looking for text.
  if (FAt != FEnd) {
    FAt = FLineStart;
    BeginLine();
  }
  return kind;
}

}  // namespace Orvane
