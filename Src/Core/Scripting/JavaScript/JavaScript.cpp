#include "Core/Scripting/JavaScript/Errors.h"
#include "Core/Scripting/JavaScript/Values.h"

#include <cstring>
#include <unordered_map>

namespace Orvane {
namespace {

// What texts have been compiled to. It survives the resets of the heap, as scripts can't reach it.
class CompiledTexts {
public:
  // Puts the function on the stack that runs the text.
  void Push(duk_context* context, TextView text, duk_uint_t flags) {
    auto& compiled = FCompiled[flags == DUK_COMPILE_EVAL];
    if (auto known = compiled.find(Text(text)); known != compiled.end()) {
      const Bytes& code = known->second;
      std::memcpy(duk_push_fixed_buffer(context, code.size()), code.data(), code.size());
      return duk_load_function(context);
    }
    Compile(context, text, flags);
    duk_dup_top(context);
    duk_dump_function(context);
    duk_size_t size = 0;
    auto code = static_cast<const char*>(duk_get_buffer(context, -1, &size));
    Keep(compiled, Text(text), Bytes(code, size));
    duk_pop(context);
  }

  static void Compile(duk_context* context, TextView text, duk_uint_t flags) {
    PushText(context, text);
    duk_push_string(context, "script");  // without a name, errors have no lines
    duk_compile(context, flags);
  }

private:
  using Table = std::unordered_map<Text, Bytes>;
  static constexpr size_t MaxSize = 4 << 20;

  void Keep(Table& table, Text text, Bytes code) {
    FSize += text.size() * sizeof(char16_t) + code.size();
    if (FSize > MaxSize) {
      FCompiled[0].clear();
      FCompiled[1].clear();
      FSize = 0;
    }
    table.emplace(std::move(text), std::move(code));
  }

  Table FCompiled[2];  // of programs and of expressions
  size_t FSize = 0;
};

class JavaScript : public IScriptInterpreter {
public:
  JavaScript(IScriptObject& names, const TScriptLimits& limits)
      : FHeap(std::make_shared<JavaScriptHeap>(names, limits)) {}
  ~JavaScript() override { FHeap->Close(); }

  Variant Run(TextView text, TextView procedure, std::span<Variant> arguments) override {
    Variant result;
    RunScript([&](duk_context* context) {
      FTexts.Push(context, text, 0);
      duk_call(context, 0);
      duk_push_global_object(context);
      PushText(context, procedure);
      duk_get_prop(context, -2);
      if (!duk_is_ecmascript_function(context, -1)) return;
      duk_require_stack(context, duk_idx_t(arguments.size()));
      for (const Variant& argument : arguments) PushValue(context, argument);
      duk_call(context, duk_idx_t(arguments.size()));
      result = ValueAt(context, -1);
    });
    return result;
  }

  Variant Evaluate(TextView expression) override {
    Variant result;
    RunScript([&](duk_context* context) {
      FTexts.Push(context, expression, DUK_COMPILE_EVAL);
      duk_call(context, 0);
      result = ValueAt(context, -1);
    });
    return result;
  }

  void CheckSyntax(TextView text) override {
    FHeap->Run([&](duk_context* context) { CompiledTexts::Compile(context, text, DUK_COMPILE_EVAL); });
  }

  void Interrupt() override { FHeap->Interrupted = true; }
  void Reset() override { FHeap->Reset(); }

private:
  // A script that is interrupted as it ends has been interrupted, too.
  template <class Work> void RunScript(Work work) {
    FHeap->Run(work);
    if (FHeap->Interrupted) throw EScriptInterrupted(FHeap->InterruptedLine);
  }

  const std::shared_ptr<JavaScriptHeap> FHeap;
  CompiledTexts FTexts;
};

}  // namespace

std::unique_ptr<IScriptInterpreter> NewJavaScript(IScriptObject& names, const TScriptLimits& limits) {
  return std::make_unique<JavaScript>(names, limits);
}

}  // namespace Orvane
