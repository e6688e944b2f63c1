#pragma once

#include "Runtime/Text.h"

namespace Orvane::DotNet {

// An attribute of an assembly, as a line of source declares it.
struct TAssemblyAttribute {
  Text Name;
  size_t Start, Length;  // of its value in the line, with its quotes; from 0
};

// How a language declares them: [assembly: AssemblyVersion("1.0.*")]. Nothing else of the language is known, so an
// attribute that takes several lines isn't seen.
struct TAttributeLanguage {
  static const TAttributeLanguage& Of(TextView fileName);  // by its extension

  std::vector<TAssemblyAttribute> FindAttributes(TextView line) const;  // without those in comments
  // A value as a literal, unless it is one. Special characters are escaped, unless they are already.
  Text Quoted(const Text& value, bool isVerbatim = false) const;

  TextView Extensions;
  TextView Begin, End;              // of a declaration
  TextView RegionBegin, RegionEnd;  // the lines around those that we add
  char16_t Quote = u'"';
  TextView Comment = u"//";
  // What may follow a backslash in a literal; where there is nothing, a backslash is just that.
  TextView Escapes = u"'\"\\0abfnrtvxuU";
  bool HasVerbatimLiterals = false;  // @"C:\Data", in which a backslash is just that, too

private:
  bool ContinuesEscape(TextView text) const;
};

}  // namespace Orvane::DotNet
