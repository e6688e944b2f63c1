#include "Core/Utils/Machine/RegistryUtils.h"

#include "Runtime/Exceptions.h"

namespace Orvane {
namespace {

template <class Work>
bool SucceedsWithKey(TRegistryRoot root, TextView path, Work work) try {
  return work(TRegistryKey(root, path));
} catch (const Exception&) {
  return false;
}

// Hands the key's path and the name behind it to `work`.
template <class Work>
bool SucceedsWithValue(TRegistryRoot root, TextView path, Work work) {
  size_t last = path.rfind(u'\\');
  if (last == TextView::npos) return false;
  return SucceedsWithKey(root, path.substr(0, last),
                         [&](const TRegistryKey& key) { return work(key, path.substr(last + 1)); });
}

bool WriteValue(TRegistryRoot root, TextView path, RegistryValue value) {
  return SucceedsWithValue(root, path, [&](const TRegistryKey& key, TextView name) {
    key.Write(name, std::move(value));
    return true;
  });
}

template <class Type>
std::optional<Type> ReadValue(TRegistryRoot root, TextView path) {
  std::optional<Type> result;
  SucceedsWithValue(root, path, [&](const TRegistryKey& key, TextView name) {
    auto value = key.Read(name);
    if (value && std::holds_alternative<Type>(*value)) result = std::get<Type>(std::move(*value));
    return result.has_value();
  });
  return result;
}

bool ListNames(TRegistryRoot root, TextView path, Text& list,
               std::vector<Text> (TRegistryKey::*names)() const) {
  list.clear();
  return SucceedsWithKey(root, path, [&](const TRegistryKey& key) {
    list = Join((key.*names)(), CrLf);
    return key.Exists();
  });
}

}  // namespace

bool RegSetString(TRegistryRoot root, TextView path, TextView value) {
  return WriteValue(root, path, Text(value));
}

bool RegSetExpandString(TRegistryRoot root, TextView path, TextView value) {
  return WriteValue(root, path, ExpandableText{Text(value)});
}

bool RegSetMultiString(TRegistryRoot root, TextView path, TextView value) {
  std::vector<Text> strings = Split(value, u'\0');
  while (!strings.empty() && strings.back().empty()) strings.pop_back();
  return WriteValue(root, path, std::move(strings));
}

bool RegSetDWORD(TRegistryRoot root, TextView path, uint32_t value) { return WriteValue(root, path, value); }

bool RegGetString(TRegistryRoot root, TextView path, Text& value) {
  auto found = ReadValue<Text>(root, path);
  value = found ? found->c_str() : u"";  // a zero character ends it
  return found.has_value();
}

bool RegGetExpandString(TRegistryRoot root, TextView path, Text& value) {
  auto found = ReadValue<ExpandableText>(root, path);
  value = found ? found->Value : Text();
  return found.has_value();
}

bool RegGetMultiString(TRegistryRoot root, TextView path, Text& value) {
  auto found = ReadValue<std::vector<Text>>(root, path);
  value.clear();
  if (found)
    for (auto& string : *found) value += string + u'\0';
  return found.has_value();
}

bool RegGetDWORD(TRegistryRoot root, TextView path, uint32_t& value) {
  auto found = ReadValue<uint32_t>(root, path);
  value = found.value_or(0);
  return found.has_value();
}

bool RegValueExists(TRegistryRoot root, TextView path) {
  return SucceedsWithValue(root, path,
                           [](const TRegistryKey& key, TextView name) { return key.HasValue(name); });
}

bool RegGetValueType(TRegistryRoot root, TextView path, uint32_t& type) {
  type = 0;
  return SucceedsWithValue(root, path, [&](const TRegistryKey& key, TextView name) {
    auto value = key.Read(name);
    if (value) type = uint32_t(TypeOf(*value));
    return value.has_value();
  });
}

bool RegDelValue(TRegistryRoot root, TextView path) {
  return SucceedsWithValue(root, path,
                           [](const TRegistryKey& key, TextView name) { return key.DeleteValue(name); });
}

bool RegKeyExists(TRegistryRoot root, TextView path) {
  return SucceedsWithValue(root, path, [](const TRegistryKey& key, TextView) { return key.Exists(); });
}

bool RegDelKey(TRegistryRoot root, TextView path) {
  return SucceedsWithValue(root, path, [](const TRegistryKey& parent, TextView name) {
    return !name.empty() && parent.Subkey(name).Delete();  // without a name it would be the parent itself
  });
}

bool RegEnumKeys(TRegistryRoot root, TextView path, Text& list) {
  return ListNames(root, path, list, &TRegistryKey::KeyNames);
}

bool RegEnumValues(TRegistryRoot root, TextView path, Text& list) {
  return ListNames(root, path, list, &TRegistryKey::ValueNames);
}

}  // namespace Orvane
