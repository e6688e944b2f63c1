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
     .HasEscapes = false},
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
     .HasEscapes = false},
    {.Extensions = u".cpp",
     .Begin = u"[assembly:",
     .End = u"];",
     .RegionBegin = AddedBegin,
     .RegionEnd = AddedEnd},
    {.Extensions = u".jsl .java",
     .Begin = u"/** @assembly ",
     .End = u" */",
     .RegionBegin = AddedBegin,
     .RegionEnd = AddedEnd},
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
    const bool hasEscapes = FLanguage.HasEscapes && !isVerbatim;  // else two quotes stand for one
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

Text TAttributeLanguage::Quoted(const Text& value, bool isVerbatim) const {
  if (value.size() > 1 && value.front() == Quote && value.back() == Quote) return value;
  const char16_t escape = HasEscapes && !isVerbatim ? u'\\' : Quote;
  Text literal(1, Quote);
  for (size_t i = 0; i < value.size(); i++) {
    const bool hasNext = i + 1 < value.size(), isEscape = value[i] == escape;
    if (isEscape && hasNext && (escape != Quote || value[i + 1] == Quote)) literal += value[i++];
    else if (isEscape || value[i] == Quote) literal += escape;
    literal += value[i];
  }
  return literal + Quote;
}

}  // namespace Orvane::DotNet
