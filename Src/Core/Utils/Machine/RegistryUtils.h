#pragma once

#include "Runtime/Registry.h"

namespace Orvane {

// Single registry values in one call each, for those who only ask whether it worked: nothing here raises. A
// path is that of the key and, behind its last backslash, the name of the value; one without a backslash is
// never found. Whatever can't be read leaves the result empty. TRegistryKey can do more.

bool RegSetString(TRegistryRoot root, TextView path, TextView value);
bool RegSetExpandString(TRegistryRoot root, TextView path, TextView value);
bool RegSetMultiString(TRegistryRoot root, TextView path, TextView value);  // zero characters between two
bool RegSetDWORD(TRegistryRoot root, TextView path, uint32_t value);

// Each finds values of its own type only.
bool RegGetString(TRegistryRoot root, TextView path, Text& value);
bool RegGetExpandString(TRegistryRoot root, TextView path, Text& value);  // not expanded
bool RegGetMultiString(TRegistryRoot root, TextView path, Text& value);   // a zero character ends each string
bool RegGetDWORD(TRegistryRoot root, TextView path, uint32_t& value);

bool RegValueExists(TRegistryRoot root, TextView path);
bool RegGetValueType(TRegistryRoot root, TextView path, uint32_t& type);
bool RegDelValue(TRegistryRoot root, TextView path);
bool RegKeyExists(TRegistryRoot root, TextView path);  // of the key before the last backslash
bool RegDelKey(TRegistryRoot root, TextView path);     // the key behind it, unless that has subkeys

// The names, with CR LF between two. Here the whole path is that of the key.
bool RegEnumKeys(TRegistryRoot root, TextView path, Text& list);
bool RegEnumValues(TRegistryRoot root, TextView path, Text& list);

}  // namespace Orvane
