#pragma once

#include "Core/Scripting/JavaScript/Duktape.h"
#include "Runtime/ScriptObject.h"

#include <array>

namespace Orvane {

// Reads and writes the members of the host's objects. Long texts that a script has put together are kept as the
// interpreter has them, so that `Log += line` copies no earlier line.
class HostTexts {
public:
  void Prepare(duk_context* context);  // once, when nothing has run yet
  void Read(duk_context* context, IScriptObject& members, int member);  // onto the stack
  void Write(duk_context* context, IScriptObject& members, int member, duk_idx_t index);
  void Reset() {
    FKnown = {};
    FOldest = 0;
  }

private:
  struct Known {
    uint64_t Change = 0;  // of the host's text
    void* Text = nullptr;
  };
  Known* Find(uint64_t change);
  void Keep(duk_context* context, Known& known, uint64_t change, duk_idx_t index);

  std::array<Known, 8> FKnown;
  size_t FOldest = 0;
  void* FKept = nullptr;  // the interpreter's list of the same texts, which keeps them alive
};

}  // namespace Orvane
