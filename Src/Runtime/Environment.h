#pragma once

#include "Runtime/Processes/SystemStrings.h"
#include "Runtime/Text.h"

#include <functional>
#include <memory>

namespace Orvane {

// The environment of the process, as our own table: the C library's can't be changed safely beside other threads.
// It is taken over once, and every program that we start gets its environment from here.
//
// Names are found ignoring case, as projects write them, but one of exactly that spelling goes first: Linux tells
// http_proxy and HTTP_PROXY apart.
namespace Environment {
using Entries = std::vector<std::pair<Text, Text>>;

bool Has(TextView name);
Text Get(TextView name);  // empty when there is none
void Set(TextView name, TextView value);
void Remove(TextView name);
Entries List();  // in the order of their making

// What programs get in place of some of these variables when this thread starts them, for as long as the layer
// lives. The changes are asked for at each start; an empty value takes a variable away. Inner layers win.
class TLayer {
public:
  using TAddChanges = std::function<void(Entries& changes)>;
  explicit TLayer(TAddChanges addChanges, const TLayer* outer = Innermost());
  TLayer(const TLayer&) = delete;
  ~TLayer();
  // Of this thread. Another thread that works for it, while it waits, begins with a layer inside of this one.
  static const TLayer* Innermost();
  static Entries GetChanges();  // of all layers around this thread

private:
  const TAddChanges FAddChanges;
  const TLayer *const FOuter, *const FBefore;
};
Text GetForPrograms(TextView name);  // with the changes of all layers
Entries ListForPrograms();

// The variables in the form that a program is given. Where no layer changes any, the block is made anew only when a
// variable of this process has changed.
std::shared_ptr<const SystemStrings> GetBlock();
std::shared_ptr<const SystemStrings> MakeBlock(const Entries& entries);

// Changes of a list that is to become the environment of another program.
Text Get(const Entries& entries, TextView name);
void Set(Entries& entries, TextView name, TextView value);
void Remove(Entries& entries, TextView name);
}  // namespace Environment

}  // namespace Orvane
