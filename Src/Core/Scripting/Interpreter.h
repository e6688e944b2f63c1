#pragma once

#include "Runtime/Exceptions.h"
#include "Runtime/ScriptObject.h"

#include <memory>

namespace Orvane {

// A script can't be read, or has failed. Lines and characters count from 1; 0 is "not known".
class EScriptError : public Exception {
public:
  EScriptError(TextView source, TextView description, int32_t line, int32_t character = 0)
      : Exception(Text(description)), Source(source), Line(line), Character(character) {}
  const Text
      Source;  // what kind of error it is: "SyntaxError", or the class of the exception that the host raised
  const int32_t Line, Character;
};

// The error of a script that was interrupted.
class EScriptInterrupted : public EScriptError {
public:
  explicit EScriptInterrupted(int32_t line)
      : EScriptError(u"Interrupted", u"Script execution interrupted.", line) {}
};

struct TScriptLimits {
  size_t Memory = 256u << 20;  // in bytes; what needs more fails
};

// Runs scripts of one language, and knows nothing of the engine. What a script doesn't declare itself it asks for
// by its bare name from the object `names` that the interpreter is made with: variables, other objects, functions.
// A name that is unknown there too is a variable of the script, as its language has it.
//
// It is used by one thread at a time; only Interrupt comes from others.
class IScriptInterpreter {
public:
  virtual ~IScriptInterpreter() = default;

  // Reads the text, runs what stands outside of its procedures, and then calls the procedure, if there is one of
  // that name. What a procedure assigns to its ByRef parameters comes back in the arguments, where the language
  // has such.
  virtual Variant Run(TextView text, TextView procedure, std::span<Variant> arguments) = 0;
  virtual Variant Evaluate(TextView expression) = 0;
  virtual void CheckSyntax(TextView text) = 0;  // of a program or an expression; raises, and runs nothing

  // Ends what runs, or what would run next, until Reset. Scripts can't catch it.
  virtual void Interrupt() = 0;
  // Runs what objects that scripts have left behind do at their end, such as `Class_Terminate`.
  virtual void Finish() {}
  // Forgets all that scripts have left behind.
  virtual void Reset() = 0;
};

std::unique_ptr<IScriptInterpreter> NewJavaScript(IScriptObject& names, const TScriptLimits& limits = {});
std::unique_ptr<IScriptInterpreter> NewVBScript(IScriptObject& names, const TScriptLimits& limits = {});

}  // namespace Orvane
