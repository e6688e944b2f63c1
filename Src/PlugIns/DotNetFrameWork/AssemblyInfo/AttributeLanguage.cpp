#include "PlugIns/DotNetFrameWork/AssemblyInfo/AttributeLanguage.h"

#include "Runtime/Path.h"
#include "Runtime/RegularExpression.h"

#include <algorithm>

namespace Orvane::DotNet {
namespace {

constexpr TextView AddedBegin = u"// Assembly Information Added By Pellmar";
constexpr TextView AddedEnd = u"// End Assembly Information Added By Pellmar";

constexpr TAttributeLanguage AttributeLanguages[] = {
    {.Extensions = u".pas .dpr .dpk",
     .Begin = u"[assembly: ",
     .End = u"]",
     .RegionBegin = u"{$REGION 'Program/Assembly Information Added By Pellmar'}",
     .RegionEnd = u"{$ENDREGION}",
     .Quote = u'\'',
     .Escapes = {}},
    {.Extensions = u".cs",
     .Begin = u"[assembly: ",
     .End = u"]",
     .RegionBegin = u"#region Assembly Information Added By Pellmar",
     .RegionEnd = u"#endregion",
     .HasVerbatimLiterals = true},
    {.Extensions = u".vb",
     .Begin = u"<assembly: ",
     .End = u">",
     .RegionBegin = u"#region \"Assembly Information Added By Pellmar\"",
     .RegionEnd = u"#end region",
     .Comment = u"'",
     .Escapes = {}},
    {.Extensions = u".cpp",
     .Begin = u"[assembly:",
     .End = u"];",
     .RegionBegin = AddedBegin,
     .RegionEnd = AddedEnd,
     .Escapes = u"'\"\\?01234567abfnrtvxuU"},
    {.Extensions = u".jsl .java",
     .Begin = u"/** @assembly ",
     .End = u" */",
     .RegionBegin = AddedBegin,
     .RegionEnd = AddedEnd,
     .Escapes = u"'\"\\01234567bfnrtu"},
    {.Extensions = u".fs",
     .Begin = u"[<assembly: ",
     .End = u">]",
     .RegionBegin = AddedBegin,
     .RegionEnd = AddedEnd,
     .HasVerbatimLiterals = true},
    {.Extensions = {}, .Begin = u"[assembly: ", .End = u"]", .RegionBegin = {}, .RegionEnd = {}}};

// A line of code, in which nothing is found that stands in a literal.
class TCodeLine {
public:
  TCodeLine(const TAttributeLanguage& language, TextView line) : FLanguage(language), FLine(line) {
    const size_t comment = Find(0, [this](size_t at) { return FLine.substr(at).starts_with(FLanguage.Comment); });
    FLine = FLine.substr(0, comment);
  }
  TextView Code() const { return FLine; }  // without a comment at its end

  // The parenthesis that closes the one before this place; npos: there is none.
  size_t FindClosing(size_t at) const {
    int depth = 1;
    return Find(at, [&](size_t place) {
      if (FLine[place] == u'(') depth++;
      return FLine[place] == u')' && --depth == 0;
    });
  }

private:
  template <class Test> size_t Find(size_t at, Test isIt) const {
    while (at < FLine.size()) {
      if (isIt(at)) return at;
      at = FLine[at] == FLanguage.Quote ? BehindLiteral(at) : at + 1;
    }
    return TextView::npos;
  }
  size_t BehindLiteral(size_t quote) const {
    const bool isVerbatim = FLanguage.HasVerbatimLiterals && quote > 0 && FLine[quote - 1] == u'@';
    const bool hasEscapes = !FLanguage.Escapes.empty() && !isVerbatim;  // without escapes, two quotes are one
    size_t at = quote + 1;
    for (; at < FLine.size(); at++) {
      const bool isQuote = FLine[at] == FLanguage.Quote;
      if (hasEscapes ? FLine[at] == u'\\' : isQuote && FLine.substr(at + 1).starts_with(FLanguage.Quote)) at++;
      else if (isQuote) break;
    }
    return at + 1;
  }

  const TAttributeLanguage& FLanguage;
  TextView FLine;
};

}  // namespace

const TAttributeLanguage& TAttributeLanguage::Of(TextView fileName) {
  const Text extension = LowerAscii(Path::Extension(fileName));
  const auto isOf = [&](const TAttributeLanguage& language) {
    return std::ranges::count(Split(language.Extensions, u' '), extension) > 0;
  };
  const auto found = std::ranges::find_if(AttributeLanguages, isOf);
  return *(found == std::end(AttributeLanguages) ? found - 1 : found);
}

std::vector<TAssemblyAttribute> TAttributeLanguage::FindAttributes(TextView line) const {
  static const TRegularExpression declaration(u"(?:assembly\\s*:|/\\*\\*\\s*@assembly)\\s*([\\w.]+)\\s*\\(",
                                              {RegExOption::IgnoreCase});
  std::vector<TAssemblyAttribute> attributes;
  if (PosText(u"assembly", line) == 0) return attributes;
  const TCodeLine code(*this, line);
  for (TMatch match = declaration.Match(code.Code()); match.GetSuccess();) {
    const size_t start = match.GetIndex() - 1 + match.GetLength(), end = code.FindClosing(start);
    if (end == TextView::npos) break;
    const TextView value = TrimLeft(line.substr(start, end - start));
    attributes.push_back({match.GetGroup(1).GetValue(), end - value.size(), TrimRight(value).size()});
    match = declaration.Match(code.Code(), end + 1);
  }
  return attributes;
}

// Whether the language reads the text behind a backslash together with it.
bool TAttributeLanguage::ContinuesEscape(TextView text) const {
  if (text.empty() || Escapes.find(text[0]) == TextView::npos) return false;
  const size_t digits = text[0] == u'x' ? 1 : text[0] == u'u' ? 4 : text[0] == u'U' ? 8 : 0;
  const TextView number = text.substr(1, digits);
  return number.size() == digits && number.find_first_not_of(u"0123456789abcdefABCDEF") == TextView::npos;
}

Text TAttributeLanguage::Quoted(const Text& value, bool isVerbatim) const {
  if (value.size() > 1 && value.front() == Quote && value.back() == Quote) return value;
  const bool hasEscapes = !Escapes.empty() && !isVerbatim;  // else two quotes stand for one
  const char16_t escape = hasEscapes ? u'\\' : Quote;
  Text literal(1, Quote);
  for (size_t i = 0; i < value.size(); i++) {
    const TextView rest = TextView(value).substr(i + 1);
    if (hasEscapes && (value[i] == u'\r' || value[i] == u'\n')) {
      literal += value[i] == u'\r' ? u"\\r" : u"\\n";
      continue;
    }
    const bool isEscape = value[i] == escape;
    if (isEscape && (hasEscapes ? ContinuesEscape(rest) : rest.starts_with(Quote))) literal += value[i++];
    else if (isEscape || value[i] == Quote) literal += escape;
    literal += value[i];
  }
  return literal + Quote;
}

}  // namespace Orvane::DotNet
