#pragma once

#include "Runtime/Text.h"

namespace Orvane {

// The module `Orvane.Logins`, whose function "Logins" gives this. It is loaded only when there is a password to check.
struct LoginFunctions {
  void (*Check)(const Text& user, const Text& password);  // raises EOSError with what the system has against them
};

}  // namespace Orvane
