#pragma once

#include "Runtime/ClassInfo.h"

namespace Orvane {

// The value of a property as files, options stores and logs hold it, and back. Without a property there is no
// text, and nothing to set. What the accessors of the class raise goes through to the caller: a value that
// could not be read must not pass for an empty one.
Text GetPropAsString(const TObject& instance, const Property* property);  // of objects, even lists: empty
// A text that says nothing to the type leaves the property as it is; a number that can't be read is 0.
void SetPropAsString(TObject& instance, const Property* property, TextView text);

// The published properties, in the order of their declaration or by name.
std::vector<const Property*> GetPropertyList(const TObject& instance, bool sorted);

bool IsBoolType(const TypeInfo& type);
bool IsDate(const Property& property);
// Says what values a property takes; empty if this text is one of them.
Text WhatItMustBe(const Property& property, TextView text);

struct TValueUtils {
  // The text of a value on its own: of a string list its lines, of other objects and of arrays nothing.
  static Text ValueToString(const Variant& value);
};

}  // namespace Orvane
