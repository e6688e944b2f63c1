#include "Core/Actions/HiddenVariables.h"

#include "Core/Variables/VariableNamespace.h"
#include "Runtime/RegularExpression.h"

namespace Orvane {
namespace {

constexpr TextView NamesOfJavaScript[] = {
    u"NaN", u"Infinity", u"undefined", u"Object", u"Function", u"Array", u"String", u"Boolean", u"Number", u"Date",
    u"RegExp", u"Error", u"EvalError", u"RangeError", u"ReferenceError", u"SyntaxError", u"TypeError", u"URIError",
    u"Math", u"JSON", u"parseInt", u"parseFloat", u"eval", u"isNaN", u"isFinite", u"decodeURI",
    u"decodeURIComponent", u"encodeURI", u"encodeURIComponent", u"escape", u"unescape", u"Enumerator",
    u"ActiveXObject"};

// Finds names that stand for a value, as those of variables do, and not for what the language has: `Date`, but
// neither `new Date()`, `Date.now()`, `list.map(Number)` nor `x.Date`. Besides, those that the script declares.
const TRegularExpression& NamesInScript() {
  static const TRegularExpression names(
      uR"(//.*|/\*[^*]*+(?:\*(?!/)[^*]*+)*+\*/|"(?:[^"\\\r\n]++|\\.)*+"|'(?:[^'\\\r\n]++|\\.)*+')"
      uR"(|\b(?:new|instanceof|typeof)\s+[\w$]+|\.\s*(?:map|filter|some|every)\s*\(\s*[\w$]+|\.\s*[\w$]+)"
      uR"(|\b(?:var|const|function)\s+(?<own>[\w$]+)|(?<value>\b[A-Za-z_$][\w$]*+)(?!\s*[(.:]))");
  return names;
}

bool MeansVariable(TextView script, TextView name) {
  bool isValue = false;
  for (const TMatch& match : NamesInScript().Matches(script)) {
    if (match.GetGroup(u"own").GetValue() == name) return false;
    isValue |= match.GetGroup(u"value").GetValue() == name;
  }
  return isValue;
}

}  // namespace

void TellHiddenVariables(TextView script, TextView language, const Ref<TVariableNamespace>& variables,
                         const TTellMistake& tell) {
  if (!variables || !SameText(language, u"JavaScript")) return;
  for (TextView name : NamesOfJavaScript)
    if (script.find(name) != TextView::npos && variables->ResolveVariable(name) && MeansVariable(script, name))
      tell(Concat({u"JavaScript has its own ", name, u": write PMVariables.", name, u" for the variable"}));
}

}  // namespace Orvane
