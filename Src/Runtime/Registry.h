#pragma once

#include "Runtime/Enumeration.h"

#include <optional>
#include <variant>

namespace Orvane {

// The system's own store of settings and installed tools, shaped as build projects know it: keys within keys,
// each with named values. Every root is a readable file below the settings folders of the user or of the
// machine; several processes may change it at once, and reading costs next to nothing.

enum class TRegistryRoot {
  HKEY_CLASSES_ROOT,
  HKEY_CURRENT_USER,
  HKEY_LOCAL_MACHINE,
  HKEY_USERS,
  HKEY_CURRENT_CONFIG,
};
inline void Describe(EnumBuilder<TRegistryRoot>& e) {
  e.Members(u"HKEY_CLASSES_ROOT HKEY_CURRENT_USER HKEY_LOCAL_MACHINE HKEY_USERS HKEY_CURRENT_CONFIG");
}

// Projects store a root as its number.
uint32_t NumberOf(TRegistryRoot root);
TRegistryRoot RegistryRootOf(uint32_t number);  // raises for an unknown one

// What 32-bit programs see of HKEY_LOCAL_MACHINE\Software is kept in its key WOW6432Node. We see it as 64-bit
// programs.
enum class TRegistryView { Bits64, Bits32 };

// A text in which %NAME% stands for environment variables. The store hands it out as it is.
struct ExpandableText {
  Text Value;
  bool operator==(const ExpandableText&) const = default;
};
using RegistryValue = std::variant<Text, ExpandableText, Bytes, uint32_t, std::vector<Text>, uint64_t>;

// The numbers that projects know the types by.
enum class TRegistryType : uint32_t {
  String = 1, ExpandString = 2, Binary = 3, DWord = 4, MultiString = 7, QWord = 11
};
TRegistryType TypeOf(const RegistryValue& value);

// A key, whether it exists or not. Paths are names between backslashes; names ignore case and keep their
// spelling. The value named "" is the key's default value. A store that can't be read or changed raises.
class TRegistryKey {
public:
  explicit TRegistryKey(TRegistryRoot root, TextView path = {}, TRegistryView view = TRegistryView::Bits64);
  TRegistryKey Subkey(TextView path) const;
  Text GetPath() const;  // without its root

  bool Exists() const;
  std::vector<Text> KeyNames() const;
  std::vector<Text> ValueNames() const;
  bool HasValue(TextView name) const { return Read(name).has_value(); }
  std::optional<RegistryValue> Read(TextView name) const;
  // These return the fallback where there is no value, or a value of another kind.
  Text ReadText(TextView name, TextView fallback = {}) const;  // also an expandable one, as it stands
  uint64_t ReadNumber(TextView name, uint64_t fallback = 0) const;

  // Writing makes the key with all that is missing above it.
  void Create() const;
  void Write(TextView name, RegistryValue value) const { WriteAll({{Text(name), std::move(value)}}); }
  void WriteAll(const std::vector<std::pair<Text, RegistryValue>>& values) const;  // in one step
  bool DeleteValue(TextView name) const;  // these tell whether there was something to delete
  bool Delete() const;                    // a key with subkeys stays
  bool DeleteWithSubkeys() const;

private:
  TRegistryRoot FRoot;
  TRegistryView FView;
  Text FPath;  // "\Software\Tool"; empty for the root
};

// Adds keys and values given in the form of the store's own files:
//
//   [HKEY_LOCAL_MACHINE\Software\Tool]
//   @="the default value"
//   "Folder"="/opt/tool \"2\""
//   "Cache"=expand:"%HOME%/.tool"
//   "Modules"=multi:"core","extra"
//   "Version"=dword:0000000a
//   "Size"=qword:00000000ffffffff
//   "Key"=hex:01,fe
//
// Backslashes and quotes within quotes have a backslash before them. Text that isn't in this form raises, and
// then nothing is added.
void ImportRegistry(TextView text);

}  // namespace Orvane
