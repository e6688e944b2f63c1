#pragma once

#include "Core/Actions/Action.h"
#include "Forms/PropertyPage.h"
#include "Runtime/Registry.h"

namespace Orvane::Files {

enum class TRegValueType { rtInteger, rtString, rtDWord, rtBoolean, rtExpandString };
inline void Describe(EnumBuilder<TRegValueType>& e) {
  e.Members(u"rtInteger rtString rtDWord rtBoolean rtExpandString");
}

// The base of actions on a value of the registry, or on a key.
class TCustomRegAction : public TPMAction {
public:
  static void Describe(ClassBuilder<TCustomRegAction>& c);
  Text GetFormattedDescription() const override;
  Text GetCopyRight() const override;
  bool Execute() override;

protected:
  virtual bool MayCreateKey() const { return false; }
  virtual bool MayReadOtherView() const { return false; }
  virtual void DoRegAction(const TRegistryKey& key, const TExpanded& valueName) = 0;
  virtual Text GetExtraDescription() const { return {}; }

  uint32_t FRegRoot = NumberOf(TRegistryRoot::HKEY_LOCAL_MACHINE);
  Text FRegKey, FRegValueName;
  TRegValueType FRegValType = TRegValueType::rtString;

private:
  TRegistryKey Open(const TExpanded& path) const;

  bool FRead64BitKey = false;
};

class TReadRegValueAction : public TCustomRegAction {
public:
  static void Describe(ClassBuilder<TReadRegValueAction>& c);

protected:
  bool MayReadOtherView() const override { return true; }
  void DoRegAction(const TRegistryKey& key, const TExpanded& valueName) override;
  Text GetExtraDescription() const override { return Concat({u" ", FRegValueName, u" into ", FPMVariable}); }

private:
  Variant Read(const TRegistryKey& key, const TExpanded& valueName);

  TVariableName FPMVariable;
};
void ReadRegistryValuePage(PageBuilder& p);

class TSetRegValueAction : public TCustomRegAction {
public:
  static void Describe(ClassBuilder<TSetRegValueAction>& c);

protected:
  bool MayCreateKey() const override { return FAllowCreateKey; }
  void DoRegAction(const TRegistryKey& key, const TExpanded& valueName) override;
  Text GetExtraDescription() const override { return Concat({u" ", FRegValueName, u" => ", FRegValue}); }

private:
  RegistryValue Convert(const Text& value) const;

  Text FRegValue;
  bool FAllowCreateKey = false;
};
void SetRegistryValuePage(PageBuilder& p);

class TDeleteRegValueAction : public TCustomRegAction {
public:
  static void Describe(ClassBuilder<TDeleteRegValueAction>& c);

protected:
  void DoRegAction(const TRegistryKey& key, const TExpanded& valueName) override;
  Text GetExtraDescription() const override { return FDeleteKey ? Text() : u" - " + FRegValueName; }

private:
  void DeleteKey(const TRegistryKey& key);

  bool FDeleteKey = false, FRecursive = false;
};
void DeleteRegistryValuePage(PageBuilder& p);

void RegisterRegistryEditors();

}  // namespace Orvane::Files
