#include "Core/CustomActions/DefinitionScripts.h"

#include "Core/Scripting/Interpreter.h"
#include "Runtime/Numbers.h"

#include <algorithm>

namespace Orvane {
namespace {

struct TDefinitionLanguage {
  TextView Name, Comment;
  TextView Procedure, EndProcedure, Function, EndFunction, BehindParameters;
  std::unique_ptr<IScriptInterpreter> (*NewInterpreter)(IScriptObject& names, const TScriptLimits& limits);
};

constexpr TDefinitionLanguage DefinitionLanguages[] = {
    {u"JavaScript", u"//", u"function ", u"};", u"function ", u"}", u" {", NewJavaScript},
    {u"VBScript", u"'", u"Sub ", u"End Sub", u"Function ", u"End Function", u"", NewVBScript},
};

const TDefinitionLanguage* FindDefinitionLanguage(TextView name) {
  auto found =
      std::ranges::find_if(DefinitionLanguages, [&](auto& each) { return SameText(each.Name, name); });
  return found == std::end(DefinitionLanguages) ? nullptr : found;
}

// Nothing is looked up while a script is only read.
struct TNoNames : IScriptObject {
  int GetIDOfName(TextView) override { return UnknownName; }
  Variant Invoke(int, std::span<const Variant>) override { return {}; }
  void Put(int, const Variant&, std::span<const Variant> = {}) override {}
};

}  // namespace

TextView CommentTokenOf(TextView language) {
  auto* known = FindDefinitionLanguage(language);
  return known ? known->Comment : u"#";
}

TScriptFrame FrameOf(TextView language, TPMScriptType type, TextView name,
                     const std::vector<Text>& parameters) {
  auto* known = FindDefinitionLanguage(language);
  if (!known || type == TPMScriptType::stStandalone) return {};
  const bool isFunction = type == TPMScriptType::stFunction;
  return {Concat({isFunction ? known->Function : known->Procedure, name, u"(", Join(parameters, u", "), u")",
                  known->BehindParameters}),
          Text(isFunction ? known->EndFunction : known->EndProcedure)};
}

bool CheckDefinitionScript(TextView name, const TScriptFrame& frame, TextView text, TextView language,
                           std::vector<Text>& messages) {
  if (Trim(text).empty()) return true;
  auto* known = FindDefinitionLanguage(language);
  if (!known) {
    messages.push_back(Concat({u"No script engine registered for language : ", language}));
    return true;
  }
  TNoNames names;
  try {
    known->NewInterpreter(names, {})->CheckSyntax(Concat({frame.Header, CrLf, text, CrLf, frame.Footer}));
    return true;
  } catch (const EScriptError& error) {
    // The author's first line is the one behind the header.
    messages.push_back(Concat({name, u" script error at line ", IntToText(std::max(error.Line - 1, 0)),
                               u", char ", IntToText(error.Character), u": ", error.Message()}));
    return false;
  }
}

}  // namespace Orvane
