#pragma once

#include "Runtime/Exceptions.h"

namespace Orvane::VBScript {

// The errors that the language knows by number; scripts compare `Err.Number` with them.
enum class Error {
  InvalidCall = 5, Overflow = 6, OutOfMemory = 7, SubscriptOutOfRange = 9, ArrayLocked = 10, DivisionByZero = 11,
  TypeMismatch = 13, OutOfStack = 28, ObjectNotSet = 91, LoopNotInitialized = 92, InvalidNull = 94,
  ObjectRequired = 424, NoSuchMember = 438, NoSuchAction = 445, NotOptional = 449, WrongArguments = 450,
  NotACollection = 451, Undefined = 500, IllegalAssignment = 501, NoSuchClass = 506,
  Host = 9999  // whatever an exception of the host says
};

// The text that belongs to an error's number.
TextView DescriptionOf(int number);

// An error on its way through a script, which `On Error Resume Next` can stop.
class Failure : public Exception {
public:
  // The detail is the name or the value that is to blame. Only who reads the error sees it, and not `Err`.
  explicit Failure(Error error, TextView detail = {})
      : Failure(int(error), u"VBScript runtime error", DescriptionOf(int(error)), detail) {}
  Failure(int number, TextView source, TextView description, TextView detail = {});

  // The exception that is being handled. One that ends the whole script, whatever the script says, goes on its
  // way.
  static Failure Current();

  int Number;
  Text Source, Description;
  int Line = 0;  // of the innermost statement
};

}  // namespace Orvane::VBScript
