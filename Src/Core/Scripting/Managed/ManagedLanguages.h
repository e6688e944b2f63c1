#pragma once

#include "Core/Scripting/Interpreter.h"

namespace Orvane {

// What an assembly has for a script language: its classes make the interpreters.
class IManagedLanguage {
public:
  virtual ~IManagedLanguage() = default;
  virtual std::unique_ptr<IScriptInterpreter> NewInterpreter(IScriptObject& names,
                                                             const TScriptLimits& limits) = 0;
  virtual void SetLibraryPath(const Text& /*folder*/) {}  // of the language's own library
};

bool IsPythonInstalled();  // whether its assembly came with the engine
void RegisterPython();
void RegisterPowerShell();

}  // namespace Orvane
