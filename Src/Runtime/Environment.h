#pragma once

#include "Runtime/Processes/SystemStrings.h"
#include "Runtime/Text.h"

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

// The variables in the form that a program is given. The block of this process is made anew only when a
// variable has changed.
std::shared_ptr<const SystemStrings> GetBlock();
std::shared_ptr<const SystemStrings> MakeBlock(const Entries& entries);

// Changes of a list that is to become the environment of another program.
void Set(Entries& entries, TextView name, TextView value);
void Remove(Entries& entries, TextView name);
}  // namespace Environment

}  // namespace Orvane
