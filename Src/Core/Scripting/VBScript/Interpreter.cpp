#include "Core/Scripting/Interpreter.h"

#include "Core/Scripting/VBScript/Parser.h"

#include <algorithm>
#include <ranges>

namespace Orvane::VBScript {
namespace {

class Interpreter : public IScriptInterpreter {
public:
  Interpreter(IScriptObject& names, size_t memory) : FScript(Make<Machine>(names, memory)) {}

  Variant Run(TextView text, TextView procedure, std::span<Variant> arguments) override {
    return Guard([&] {
      const auto program = Parser(FScript->Heap, text).ReadProgram();
      FScript->Run(*program);
      auto isMeant = [&](auto& declared) { return SameText(declared->Name, procedure); };
      auto found = std::ranges::find_if(program->Procedures | std::views::reverse, isMeant);
      return found == program->Procedures.rend() ? Variant() : Call(**found, arguments);
    });
  }

  Variant Evaluate(TextView expression) override {
    return Guard([&] {
      const auto program = Parser(FScript->Heap, expression).ReadExpression();
      return FScript->Run(*program).ToVariant();
    });
  }

  // A text that is neither a program nor an expression has two errors. The error further on in the text tells
  // what was meant.
  void CheckSyntax(TextView text) override {
    try {
      Parser(FScript->Heap, text).ReadProgram();
    } catch (const EScriptError& error) {
      try {
        Parser(FScript->Heap, text).ReadExpression();
      } catch (const EScriptError& other) {
        const bool isFurther = other.Line == error.Line && other.Character > error.Character;
        if (isFurther) throw;
        throw error;
      }
    }
  }

  void Finish() override {
    if (FScript->Instances.empty()) return;
    Guard([&] { return FScript->TerminateObjects(), Variant(); });
  }

  void Interrupt() override { FScript->IsInterrupted = true; }
  void Reset() override { FScript->Reset(); }

private:
  // Errors leave with their line.
  template <class Work> Variant Guard(Work work) {
    if (FScript->IsInterrupted) throw EScriptInterrupted(0);
    FScript->RunNumber++;
    try {
      Variant result = work();
      if (auto failure = std::exchange(FScript->FailureOfEnd, nullptr)) std::rethrow_exception(failure);
      return result;
    } catch (const EScriptError&) {
      throw;
    } catch (...) {
      const Failure failure = Failure::Current();
      throw EScriptError(failure.Source, failure.Message(), failure.Line);
    }
  }

  // The host's values are copied in, and out again when the script may have changed them.
  Variant Call(const Procedure& procedure, std::span<Variant> arguments) {
    std::vector<Value> values;
    for (const Variant& argument : arguments) values.emplace_back(FScript->Heap, argument);
    const Value result = procedure.Call(*FScript, values);
    for (size_t i = 0; i < arguments.size(); i++)
      if (!procedure.Parameters[i].IsByValue) arguments[i] = values[i].ToVariant();
    return result.ToVariant();
  }

  Ref<Machine> FScript;
};

}  // namespace
}  // namespace Orvane::VBScript

namespace Orvane {

std::unique_ptr<IScriptInterpreter> NewVBScript(IScriptObject& names, const TScriptLimits& limits) {
  return std::make_unique<VBScript::Interpreter>(names, limits.Memory);
}

}  // namespace Orvane
