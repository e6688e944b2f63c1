#pragma once

#include "Core/Utils/Forward.h"
#include "Runtime/Enumeration.h"
#include "Runtime/ScriptObject.h"

namespace Orvane {

enum class TPMUserActionPropertyType { ptString, ptStrings, ptInteger, ptBoolean, ptDateTime, ptDouble };
inline void Describe(EnumBuilder<TPMUserActionPropertyType>& e) {
  e.Members(u"ptString ptStrings ptInteger ptBoolean ptDateTime ptDouble");
}

// A property as a package defines it: as data, where the engine's own classes declare theirs.
struct TPropertyDef {
  Text Name;
  TPMUserActionPropertyType Type = TPMUserActionPropertyType::ptString;
  Text DefaultValue;
  bool IsEncrypted = false;  // in files
};

// Such a property of one object, with its value. The value always has the type of the property.
class TStoreProperty {
public:
  explicit TStoreProperty(TPropertyDef def) : FDef(std::move(def)) { Reset(); }

  const Text& Name() const { return FDef.Name; }
  TPMUserActionPropertyType Type() const { return FDef.Type; }
  bool IsEncrypted() const { return FDef.IsEncrypted; }

  const Variant& GetValue() const { return FValue; }
  void SetValue(const Variant& value);  // raises for one that can't be converted
  // As files hold it. For a text that says nothing to the type, it takes the default value, and gives false.
  Text GetText() const { return FValue.ToText(); }
  bool SetText(TextView text);
  // Whether a file must hold the value, if only to say that it is empty, for the object to come back as it is.
  bool MustStore() const { return !GetText().empty() || !FDef.DefaultValue.empty(); }
  void Reset();

private:
  bool TryText(TextView text);

  TPropertyDef FDef;
  Variant FValue;
};

// The properties of an object whose type is data: a custom action, a property set or an options set of a
// package. Scripts use them by their names.
class TPropertyStore : public TObject, public IScriptObject {
public:
  int GetCount() const { return int(FProperties.size()); }
  void Add(TPropertyDef def);  // raises when there is one of that name
  TStoreProperty* Find(TextView name);
  const TStoreProperty* Find(TextView name) const { return const_cast<TPropertyStore*>(this)->Find(name); }

  TStoreProperty& operator[](int index) { return FProperties.at(size_t(index)); }
  const TStoreProperty& operator[](int index) const { return FProperties.at(size_t(index)); }
  auto begin() { return FProperties.begin(); }
  auto end() { return FProperties.end(); }
  auto begin() const { return FProperties.begin(); }
  auto end() const { return FProperties.end(); }

  int GetIDOfName(TextView name) override;
  Variant Invoke(int id, std::span<const Variant> arguments) override;
  void Put(int id, const Variant& value, std::span<const Variant> indexes = {}) override;

private:
  std::vector<TStoreProperty> FProperties;
};

}  // namespace Orvane
