#pragma once

#include "Core/Scripting/JavaScript/JavaScriptHeap.h"
#include "Runtime/Exceptions.h"

namespace Orvane {

// Puts the exception on the stack, as an error that scripts can catch.
void PushError(duk_context* context, const Exception& error);
// Raises what a script has failed with, which is on top of the stack.
[[noreturn]] void RaiseError(duk_context* context);

// The frame of every function that the interpreter calls: exceptions become errors of the script. Those that the
// interpreter itself throws for such errors are of no standard class, and pass.
template <class Work>
duk_ret_t CallHost(duk_context* context, Work work) {
  JavaScriptHeap& heap = JavaScriptHeap::Of(context);
  try {
    heap.Host().ReleaseForgotten();
    return work(heap);
  } catch (const Exception& error) {
    PushError(context, error);
  } catch (const std::exception& error) {
    PushError(context, Exception(MessageOf(error)));
  }
  return duk_throw(context);
}

}  // namespace Orvane
