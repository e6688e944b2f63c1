#include "Core/Scripting/JavaScript/Errors.h"

#include "Core/Scripting/Interpreter.h"
#include "Core/Scripting/JavaScript/Values.h"
#include "Core/Utils/SecretsInSight.h"

namespace Orvane {
namespace {

// What old scripts compare `number` with: an error of an object, number 9999.
constexpr int32_t HostErrorNumber = int32_t(0x800A0000 | 9999);

struct ScriptFailure {
  Text Source = u"Error", Description;
  int32_t Line = 0;
};

Text PropertyOf(duk_context* context, const char* property) {
  Text text;
  if (duk_get_prop_string(context, -1, property)) {
    duk_to_string(context, -1);
    text = TextAt(context, -1);
  }
  duk_pop(context);
  return text;
}

void ClarifyFailure(ScriptFailure& failure) {
  if (failure.Source == u"SyntaxError") {
    size_t line = failure.Description.rfind(u" (line ");  // is told beside the text already
    if (line != Text::npos) failure.Description.resize(line);
  }
  // When memory has run out, there may be none for an error object, either.
  if (failure.Source == u"DoubleError" || failure.Description == u"alloc failed")
    failure = {.Description = u"Out of memory", .Line = failure.Line};
}

// Scripts may throw whatever they like, and an error's properties may fail themselves.
duk_ret_t ReadFailure(duk_context* context, void* data) {
  auto& failure = *static_cast<ScriptFailure*>(data);
  if (duk_is_object(context, -1)) {
    if (Text name = PropertyOf(context, "name"); !name.empty()) failure.Source = name;
    failure.Description = PropertyOf(context, "message");
    if (failure.Description.empty()) failure.Description = PropertyOf(context, "description");
  }
  if (failure.Description.empty()) {
    duk_to_string(context, -1);
    failure.Description = TextAt(context, -1);
  } else if (duk_is_error(context, -1)) {
    duk_get_prop_string(context, -1, "lineNumber");  // a call, which may fail where calls are too deep already
    failure.Line = duk_get_int_default(context, -1, failure.Line);
  }
  return 0;
}

}  // namespace

bool HoldsSecret(duk_context* context, duk_idx_t index) {
  return TSecretsInSight::AreAny() && TSecretsInSight::AreIn(TextAt(context, index));
}

void PushError(duk_context* context, const Exception& error) {
  auto ofScript = dynamic_cast<const EScriptError*>(&error);
  duk_push_error_object_raw(context, DUK_ERR_ERROR, nullptr, 0, "");  // with the line of the script, not with ours
  auto put = [&](const char* name, TextView text) {
    PushText(context, text);
    duk_put_prop_string(context, -2, name);
  };
  put("name", ofScript ? ofScript->Source : error.ClassName());
  put("message", error.Message());
  duk_push_int(context, HostErrorNumber);
  duk_put_prop_string(context, -2, "number");
}

void RaiseError(duk_context* context) {
  JavaScriptHeap& heap = JavaScriptHeap::Of(context);
  ScriptFailure failure{.Line = heap.LineOfThrow()};
  duk_dup_top(context);
  if (duk_safe_call(context, ReadFailure, &failure, 1, 1) != DUK_EXEC_SUCCESS && failure.Description.empty())
    failure.Description = u"The script has failed, and its error can't be read";
  duk_pop_2(context);
  if (heap.Interrupted) throw EScriptInterrupted(heap.InterruptedLine);
  ClarifyFailure(failure);
  throw EScriptError(failure.Source, failure.Description, failure.Line);
}

}  // namespace Orvane
