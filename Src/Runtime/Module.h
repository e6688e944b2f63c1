#pragma once

#include "Runtime/Text.h"

namespace Orvane {

// A shared object that is loaded while the process runs. It stays for good: its classes, functions and texts
// may be held anywhere.
class TModule {
public:
  explicit TModule(TextView path);  // raises with the system's own words

  // Null unless the module has it itself: what a library that it uses exports doesn't count.
  template <class Function> Function* Find(const char* name) const {
    return reinterpret_cast<Function*>(FindAddress(name));
  }

private:
  void* FindAddress(const char* name) const;

  void* FHandle;
};

// One of the engine's own, which are loaded when they are wanted: "Zip" is Orvane.Zip.so.
TModule LoadEngineModule(BytesView name);

// What such a module offers, in a struct that a function of its name hands out.
template <class Functions> const Functions& FunctionsOfModule(const char* name) {
  static const Functions& functions = LoadEngineModule(name).Find<const Functions&()>(name)();
  return functions;
}

}  // namespace Orvane
