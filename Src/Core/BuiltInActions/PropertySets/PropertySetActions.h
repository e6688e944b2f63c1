#pragma once

#include "Core/BuiltInActions/Objects/ObjectActions.h"
#include "Core/ProjectObjects/PropertySet.h"

#include <functional>

namespace Orvane {

// Brings a property set along.
class TPMPropertySetDefineAction : public TObjectDefineAction {
public:
  static void Describe(ClassBuilder<TPMPropertySetDefineAction>& c);
  TPMPropertySetDefineAction() : TObjectDefineAction(cPropertySets) {}
  void Loaded() override;
  void ReloadFromActionDef() override;

protected:
  void Define() override { ExcludeProperties(); }
  Ref<TProjectObject> NewObject() const override;  // of the first type that there is

private:
  void ExcludeProperties();

  TStrings FExcludedProperties;
};

// The base of actions that work with the values of a set.
class TPropertySetBaseAction : public TObjectUseAction {
public:
  static void Describe(ClassBuilder<TPropertySetBaseAction>& c);
  TPropertySetBaseAction() : TObjectUseAction(cPropertySets) {}
  Text GetFormattedDescription() const override;

protected:
  virtual bool DoPropertySetOperation(TPMPropertySetObject& set) = 0;
  bool DoOperation(TProjectObject& object) override {
    return DoPropertySetOperation(static_cast<TPMPropertySetObject&>(object));
  }
  Text GetComplaint() const override { return u"An error occured : "; }
  // Behind the name of the set in the description, such as "Load From [ a.ini ]"; empty: the usual one.
  virtual Text GetPurpose() const { return {}; }

  static std::vector<Text> NamesIn(const TPMPropertySetObject& set);  // of all values that are the user's
  // Raises for a text that the property would make another value of, such as a word in place of a number.
  static void SetProperty(TPMPropertySetObject& set, const Text& name, const Text& written);
  bool CheckHasProperty(const TPMPropertySetObject& set, const Text& name);  // warns when it hasn't
  Text GetSetName() const { return ExpandExpression(FObjectName); }
};

// Gives some properties values that stand in the action.
class TPropertySetValuesAction : public TPropertySetBaseAction {
public:
  static void Describe(ClassBuilder<TPropertySetValuesAction>& c);

protected:
  void SetDefaultValues(TPMPropertySetObject& set);
  bool IsToBeSet(int line) const;
  virtual bool NeedsValues() const { return false; }  // or others may follow

  TStrings FValuesToSet;  // "Property=True"
  TStrings FSetValuesTo;  // line by line the same
};

class TPMPropertySetSetValuesAction : public TPropertySetValuesAction {
public:
  static void Describe(ClassBuilder<TPMPropertySetSetValuesAction>& c);

protected:
  bool DoPropertySetOperation(TPMPropertySetObject& set) override;
  bool NeedsValues() const override { return true; }
};

class TPMPropertySetIncAction : public TPropertySetBaseAction {
public:
  static void Describe(ClassBuilder<TPMPropertySetIncAction>& c);

protected:
  bool DoPropertySetOperation(TPMPropertySetObject& set) override;
  Text GetPurpose() const override { return Concat({u"increment [ ", FTheProperty, u" ]"}); }

private:
  Text FTheProperty;
  int32_t FIncrementBy = 1;
};

class TPMPropertySetLogAction : public TPropertySetBaseAction {
public:
  static void Describe(ClassBuilder<TPMPropertySetLogAction>& c);

protected:
  bool DoPropertySetOperation(TPMPropertySetObject& set) override;
};

class TPMPropertySetToVariableAction : public TPropertySetBaseAction {
public:
  static void Describe(ClassBuilder<TPMPropertySetToVariableAction>& c);

protected:
  bool DoPropertySetOperation(TPMPropertySetObject& set) override;
  Text GetPurpose() const override { return Concat({u"To Variable [ ", FPMVariable, u" ]"}); }

private:
  TStrings FChosenProperties;
  TVariableName FPMVariable;
  Text FPrefix, FSuffix, FSeparator, FPadLength, FPadCharacter;
};

}  // namespace Orvane
