#pragma once

#include "Core/ProjectObjects/ProjectObject.h"
#include "Core/VarLens/ReferableObjects.h"
#include "Runtime/Exceptions.h"
#include "Runtime/ScriptObject.h"

#include <mutex>

namespace Orvane {

class EPropertySetException : public Exception { using Exception::Exception; };

inline constexpr TextView cPropertySetObject = u"PropertySetObject";  // the category

// A group of values that actions, references and scripts read and write by name, such as the version of a
// program. They are the published properties of the class, save for what a project excludes.
class TPMPropertySetObject : public TProjectObject, public IScriptObject, public IReferablePropertySet {
public:
  static void Describe(ClassBuilder<TPMPropertySetObject>& c);

  Text GetCategory() const override { return Text(cPropertySetObject); }
  virtual Text TypeName() const { return GetClass().Title(); }  // "Win32 Version Info"
  void Reset() override;  // each value to what it was before the first run

  virtual bool HasProperty(const Text& name) const { return FindValue(name) >= 0; }
  // An unknown name gives an empty text, or an error if the caller wants one. An excluded name always gives
  // an error.
  virtual Text GetPropertyAsString(const Text& name, bool raiseExceptions = false) const;
  virtual void SetPropertyAsString(const Text& name, const Text& value, bool raiseExceptions = false);
  // Whether the text could be the property's value; and the kind of its values, where there is a word for it.
  virtual bool CanAcceptValue(const Text& name, const Text& value, Text& typeName) const;

  // A value as files have it, and back: secrets are enciphered.
  virtual Text ToStored(const Text& /*name*/, const Text& value) const { return value; }
  virtual Text FromStored(const Text& stored) const { return stored; }

  Text GetPropertyList() const;  // the names, with commas between them
  Text GetPropertyListEx(bool excludeOptions) const;
  std::vector<Text> GetMemberNames() const override;  // of the values that lists show
  virtual Text GetPropertyAlias(const Text& name) const { return name; }
  std::optional<Text> TryGetProperty(TextView name) const override;  // for references

  TStrings& GetExcludedProperties() { return FExcluded; }
  void HideProperty(TextView name) { FHidden.EnsureInList(name); }  // from lists only

  // Scripts use the values by their names, and the operations on them with errors raised.
  int GetIDOfName(TextView name) override;
  ScriptMember KindOf(int id) override;
  Variant Invoke(int id, std::span<const Variant> arguments) override;
  void Put(int id, const Variant& value, std::span<const Variant> indexes = {}) override;

protected:
  // The values as scripts number them; -1 for a name that is none.
  virtual int FindValue(TextView name) const;
  virtual Variant GetValue(int number) const;
  virtual void SetValue(int number, const Variant& value);

  virtual bool IsOption(TextView /*name*/) const { return false; }  // steers other values

  // Actions take a set for themselves, but references and scripts in other branches read it at any time.
  mutable std::recursive_mutex FValuesLock;

private:
  TStrings FExcluded, FHidden;
  std::vector<std::pair<const Property*, Variant>> FInitialValues;  // once a run has begun
};

}  // namespace Orvane
