#include "Core/CustomActions/Definitions/DefinitionScripts.h"

#include "Core/Scripting/ScriptEngineProvider.h"
#include "Runtime/Numbers.h"

#include <algorithm>

namespace Orvane {
namespace {

const TScriptLanguage* FindLanguage(TextView name) { return ScriptEngineProvider().GetLanguage(name); }

// The check only reads the script, and needs no names.
struct TNoNames : IScriptObject {
  int GetIDOfName(TextView) override { return UnknownName; }
  Variant Invoke(int, std::span<const Variant>) override { return {}; }
  void Put(int, const Variant&, std::span<const Variant> = {}) override {}
};

}  // namespace

TextView CommentTokenOf(TextView language) {
  auto* known = FindLanguage(language);
  return known ? TextView(known->Comment) : u"#";
}

TScriptFrame FrameOf(TextView language, TPMScriptType type, TextView name,
                     const std::vector<Text>& parameters) {
  auto* known = FindLanguage(language);
  if (!known || type == TPMScriptType::stStandalone) return {};
  const auto kind = type == TPMScriptType::stFunction ? TScriptType::stFunction : TScriptType::stProcedure;
  return {known->GetHeader(kind, name, parameters), known->GetFooter(kind)};
}

bool CheckDefinitionScript(TextView name, const TScriptFrame& frame, TextView text, TextView language,
                           std::vector<Text>& messages) {
  if (Trim(text).empty()) return true;
  auto* known = FindLanguage(language);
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
