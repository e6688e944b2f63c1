#pragma once

#include "Core/BuiltInActions/PropertySets/PropertySetActions.h"
#include "Runtime/Registry.h"

namespace Orvane {

// A place outside of the project where the values of a set can stand, by their names.
class IPropertyValues {
public:
  virtual ~IPropertyValues() = default;
  virtual std::vector<Text> GetNames() const = 0;
  virtual Text Read(const Text& name) const = 0;
};

class TPMPropertySetSaveAction : public TPropertySetBaseAction {
public:
  static void Describe(ClassBuilder<TPMPropertySetSaveAction>& c) { c.Base<TPropertySetBaseAction>(); }

protected:
  using TValues = std::vector<std::pair<Text, Text>>;
  bool DoPropertySetOperation(TPMPropertySetObject& set) override;
  virtual void Save(const TValues& values) = 0;  // in place of all that is there
};

// Takes the values that the place has; the other properties get their default values.
class TPMPropertySetLoadAction : public TPropertySetValuesAction {
public:
  static void Describe(ClassBuilder<TPMPropertySetLoadAction>& c);

protected:
  bool DoPropertySetOperation(TPMPropertySetObject& set) override;
  virtual std::unique_ptr<IPropertyValues> Open() = 0;  // null: there is no such place, as the log knows already
  virtual bool FailsWhenMissing() const = 0;
  virtual bool BeginsWithDefaults() const { return false; }  // also where the place is there
};

// ---- An ini file ----

class TPMPropertySetSaveToINIAction : public TPMPropertySetSaveAction {
public:
  static void Describe(ClassBuilder<TPMPropertySetSaveToINIAction>& c);

protected:
  void Save(const TValues& values) override;
  Text GetPurpose() const override { return Concat({u"Save To [ ", FINIFilename, u" ]"}); }

private:
  Text FINIFilename, FSection;
};

class TPMPropertySetLoadFromINIAction : public TPMPropertySetLoadAction {
public:
  static void Describe(ClassBuilder<TPMPropertySetLoadFromINIAction>& c);

protected:
  std::unique_ptr<IPropertyValues> Open() override;
  bool FailsWhenMissing() const override { return FFailIfFileMissing; }
  bool BeginsWithDefaults() const override { return true; }
  Text GetPurpose() const override { return Concat({u"Load From [ ", FINIFilename, u" ]"}); }

private:
  Text FINIFilename, FSection;
  bool FFailIfFileMissing = true;
};

// ---- The registry ----

class TPMPropertySetSaveToRegAction : public TPMPropertySetSaveAction {
public:
  static void Describe(ClassBuilder<TPMPropertySetSaveToRegAction>& c);

protected:
  void Save(const TValues& values) override;
  Text GetPurpose() const override { return Concat({u"Save To [ ", FRegKey, u" ]"}); }

private:
  uint32_t FRegRoot = 0;
  Text FRegKey;
};

class TPMPropertySetLoadFromRegAction : public TPMPropertySetLoadAction {
public:
  static void Describe(ClassBuilder<TPMPropertySetLoadFromRegAction>& c);

protected:
  std::unique_ptr<IPropertyValues> Open() override;
  bool FailsWhenMissing() const override { return FFailIfRegKeyMissing; }
  Text GetPurpose() const override { return Concat({u"Load From [ ", FRegKey, u" ]"}); }

private:
  uint32_t FRegRoot = 0;
  Text FRegKey;
  bool FFailIfRegKeyMissing = true;
};

// ---- The file beside the project ----

class TPMPropertySetSaveToPJDAction : public TPMPropertySetSaveAction {
public:
  static void Describe(ClassBuilder<TPMPropertySetSaveToPJDAction>& c);

protected:
  void Save(const TValues& values) override;
  Text GetPurpose() const override { return u"Save to Proj Info"; }
};

class TPMPropertySetLoadFromPJDAction : public TPMPropertySetLoadAction {
public:
  static void Describe(ClassBuilder<TPMPropertySetLoadFromPJDAction>& c);

protected:
  std::unique_ptr<IPropertyValues> Open() override;
  bool FailsWhenMissing() const override { return FFailIfFileMissing; }
  Text GetPurpose() const override { return u"Load From Proj Info"; }

private:
  bool FFailIfFileMissing = false;
};

}  // namespace Orvane
