#pragma once

#include "Runtime/Exceptions.h"

namespace Orvane {

class EVariableException : public Exception { using Exception::Exception; };
class EVariableDoesNotExist : public EVariableException { using EVariableException::EVariableException; };
class EVariableRecursionException : public EVariableException {
  using EVariableException::EVariableException;
};
class EVariableFormatException : public EVariableException { using EVariableException::EVariableException; };
class EVariableTypeException : public EVariableException { using EVariableException::EVariableException; };

// Its message quotes no secret, so people may read it.
class ESecretException : public Exception { using Exception::Exception; };

// Raised for variables of one namespace whose default values refer to each other.
class EPMVariableRecursionException : public Exception { using Exception::Exception; };

class EVariableResetException : public Exception {
public:
  EVariableResetException(Text variableName, Text message)
      : Exception(std::move(message)), FVariableName(std::move(variableName)) {}
  const Text& VariableName() const { return FVariableName; }

private:
  Text FVariableName;
};

}  // namespace Orvane
