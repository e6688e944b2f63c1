#include "Core/CustomActions/Definitions/DefinitionTypes.h"

#include "Runtime/Exceptions.h"
#include "Runtime/NameSearch.h"

#include <algorithm>

namespace Orvane {
namespace {

constexpr TextView ImplementationWords[] = {u"Script", u"ComObject", u"DotNet", u"PowerShell"};
constexpr TextView BaseTypeWords[] = {u"Standard Action", u"Execute Program Action", u"Iterator Action",
                                      u"Decision Action"};
constexpr TextView PropertyTypeWords[] = {u"string",  u"strings",  u"integer",
                                          u"boolean", u"datetime", u"double"};
constexpr TextView ParameterWords[] = {u"in", u"inout"};

}  // namespace

TFileWords FileWordsOf(TPMUserActionImplType) { return {u"PMUserActionType", ImplementationWords}; }
TFileWords FileWordsOf(TPMUserActionBaseType) { return {u"PMUserActionBaseType", BaseTypeWords}; }
TFileWords FileWordsOf(TPMUserActionPropertyType) { return {u"PMUserActionPropertyType", PropertyTypeWords}; }
TFileWords FileWordsOf(TPMEventParamType) { return {u"PMEventParamType", ParameterWords}; }

size_t FindFileWord(const TFileWords& words, TextView word) {
  // Some files name the kind of script, not its language.
  const TextView known = SameText(word, u"RuntimeScript") ? u"PowerShell" : word;
  const int32_t place = IndexOfText(words.Words, known);
  if (place < 0) throw Exception(Concat({u"Unknown ", words.Enumeration, u" : ", word}));
  return size_t(place);
}

}  // namespace Orvane
