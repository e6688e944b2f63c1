/*
 * Gives serialization tests a small object model: a project at the root, targets and actions below
 * it, and one action that keeps its properties in a map. The Describe functions publish fields
 * under their stored names, and RegisterTypes enters the classes in TSerializationRegistry, which
 * has to happen before stored names can be turned back into objects. Children hang in FChildren,
 * which GetChildren walks in the order AddChildObject filled it.
 */
#pragma once

#include "Core/Serialization/CustomProperties.h"
#include "Core/Serialization/SerializationRegistry.h"
#include "Core/Serialization/StoredProject.h"
#include "Core/Utils/Types.h"

#include <map>

// Small classes with the shape of a real project: targets, nested actions, variables and scripts.
namespace SampleProject {

using namespace Orvane;

// An object with children of any class.
template <class Base = TSerializableObject>
class TSampleParent : public Base {
public:
  void GetChildren(const TSerializeChildProc& proc) const override {
    // proc must not add children to this same object: push_back may move the vector's storage
    // while the loop still holds a reference into it.
    for (auto& child : FChildren) proc(child);
  }
  void AddChildObject(const Ref<TSerializableObject>& child) override { FChildren.push_back(child); }
  std::vector<Ref<TSerializableObject>> FChildren;
};

class TSampleProject : public TSampleParent<TStoredProject> {
public:
  static void Describe(ClassBuilder<TSampleProject>& c) {
    c.Base<TSerializableObject>().StoredAs(u"project");
    c.Published(u"Name", &TSampleProject::FName);
    // A project without a name and with level 0 is written as a bare <project/>.
    c.Published(u"CryptoLevel", &TSampleProject::FCryptoLevel).Default();
  }
  TCryptoAlgorithm GetCryptoAlgorithm() const override { return TCryptoAlgorithm(FCryptoLevel); }
  // FEditPassword is not among the published properties, so a test that needs a password sets the
  // field itself.
  bool HasEditPassword() const override { return !FEditPassword.empty(); }

  Text FName, FEditPassword;
  int32_t FCryptoLevel = 0;
};

class TSampleTarget : public TSampleParent<> {
public:
  static void Describe(ClassBuilder<TSampleTarget>& c) {
    c.Base<TSerializableObject>().StoredAs(u"target");
    c.Published(u"Name", &TSampleTarget::FName);
  }
  Text FName;
};

class TSampleAction : public TSampleParent<> {
public:
  static void Describe(ClassBuilder<TSampleAction>& c) {
    c.Base<TSerializableObject>().StoredAs(u"action.sample").OldStoredName(u"action.old");
    c.Published(u"Arguments", &TSampleAction::FArguments);
    c.Published(u"Count", &TSampleAction::FCount).Default();
    c.Published(u"Description", &TSampleAction::FDescription);
    c.Published(u"Enabled", &TSampleAction::FEnabled).Default();
    c.Published(u"ExportFormat", &TSampleAction::FExportFormat).Default();
    c.Published(u"Options", &TSampleAction::FOptions);
    c.Published(u"Password", &TSampleAction::FPassword).Encrypted();
    c.Published(u"Ratio", &TSampleAction::FRatio);
    c.Published(u"Script", &TSampleAction::FScript);
    c.Published(u"Source", &TSampleAction::FSource);
    c.Published(u"Token", &TSampleAction::FToken).Encrypted(u"Key of twelve");
    c.Published(u"Value", &TSampleAction::FValue);
  }

  TStrings FArguments;
  // Starts at 1, so a loaded 0 can be told from a property that was never read.
  int32_t FCount = 1;
  Text FDescription;
  bool FEnabled = true;
  TExportFormat FExportFormat = TExportFormat::efHTML;
  TPMLogExportOptions FOptions;
  Text FPassword;
  double FRatio = 0;
  TScriptProperty FScript;
  Text FSource = u"*.*";
  Text FToken;
  Variant FValue;
};

// An action whose properties are known only when the program runs.
class TSampleCustomAction : public TSerializableObject, public ISerializeAs, public ICustomPropertyObject {
public:
  static void Describe(ClassBuilder<TSampleCustomAction>& c) { c.Base<TSerializableObject>(); }
  Text GetSerializeAs() const override { return u"custom.zip"; }
  bool UpdateProperty(const Text& name, const Text& value) override {
    // at() throws std::out_of_range for a name that is not in the map, so HasProperty has to be
    // asked first.
    FProperties.at(name) = value;
    return true;
  }
  bool HasProperty(const Text& name) const override { return FProperties.contains(name); }
  void WriteProperties(ICustomPropertyWriter& writer) const override {
    // The map hands out names in sorted order, whatever the order of insertion. The last argument
    // is true only for a value with text in it: level with "6" gives true.
    for (auto& [name, value] : FProperties)
      writer.WriteProperty(name, TCustomPropType::ptString, value, !value.empty());
  }
  std::map<Text, Text> FProperties{{u"file", u""}, {u"level", u"6"}};
};

inline void RegisterTypes() {
  TSerializationRegistry::RegisterClasses<TSampleProject, TSampleTarget, TSampleAction>();
  // Describe gives this class no stored name, so it is registered under the one that
  // GetSerializeAs returns; the two must stay equal.
  TSerializationRegistry::RegisterClass<TSampleCustomAction>(u"custom.zip");
}

}  // namespace SampleProject
