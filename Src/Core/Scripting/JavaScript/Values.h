#pragma once

#include "Core/Scripting/JavaScript/Duktape.h"
#include "Runtime/Variant.h"

namespace Orvane {

void PushText(duk_context* context, TextView text);
Text TextAt(duk_context* context, duk_idx_t index, size_t firstByte = 0);  // of a string

void PushValue(duk_context* context, const Variant& value);
// Objects of scripts come out as objects that know the way back; what was made here comes back as itself.
Variant ValueAt(duk_context* context, duk_idx_t index);
std::vector<Variant> ValuesFrom(duk_context* context, duk_idx_t first);  // up to the top of the stack

}  // namespace Orvane
