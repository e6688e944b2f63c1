/*
 * Resolves names for the parser tests from fixed tables, so that they need no project. KnownNames
 * makes a new descriptor for each name it finds, and that descriptor then answers for the members
 * behind it. Between calls it remembers the current namespace and the last descriptor; PushState
 * and PopState set both aside while a nested reference is read.
 */
#pragma once

#include "Core/VarLens/Interfaces.h"

#include <map>
#include <set>

// A resolver that knows its names from tables, and the descriptors that it gives out.
namespace Orvane {

// Each descriptor has the same four members whatever its Base, and each member is such a
// descriptor again, so chains like Obj.Prop.Method can go on.
template <class Base>
class KnownDescriptor : public Base {
public:
  Text GetObjectTypeName() const override { return u"known"; }
  std::vector<Text> GetMemberNames() const override { return {u"Prop", u"Set", u"Method", u"ToUpper"}; }
  Ref<TBaseDescriptor> TryGetMember(TextView name) override;
  Variant GetValue() const override { return {}; }
};

class KnownObject : public KnownDescriptor<TBaseDescriptor> {};

class KnownMethod : public KnownDescriptor<IFunctionDescriptor> {
public:
  void SetParameters(std::vector<Text>) override {}
};

class KnownVariableDescriptor : public KnownDescriptor<IVariableDescriptor> {
public:
  KnownVariableDescriptor(TextView name, TVariableScope scope) : FName(name), FScope(scope) {}
  Ref<IVariable> Variable() const override { return nullptr; }
  Text GetVariableName() const override { return FName; }
  TVariableScope GetVariableScope() const override { return FScope; }
  bool GetUseDefault() const override { return FUseDefault; }
  void SetUseDefault(bool value) override { FUseDefault = value; }

private:
  Text FName;
  TVariableScope FScope;
  bool FUseDefault = false;
};

// Stands below KnownObject and KnownMethod because it makes them, while they derive from this
// template.
template <class Base>
Ref<TBaseDescriptor> KnownDescriptor<Base>::TryGetMember(TextView name) {
  if (!this->HasMember(name)) return nullptr;
  if (name == u"Prop" || name == u"Set") return Make<KnownObject>();
  return Make<KnownMethod>();
}

class KnownNames : public IObjectTypeResolver {
public:
  // The kind is question and answer at once. Only when it comes in as VariableName is a variable
  // tried before objects and namespaces; a name found nowhere leaves it as VariableName with a
  // null result.
  Ref<TBaseDescriptor> Resolve(TextView name, TVarLensASTNodeType& kind) override {
    using enum TVarLensASTNodeType;
    if (kind == VariableName)
      if (auto variable = ResolveVariable(name)) return variable;
    if (FObjects.contains(name)) {
      kind = ObjectName;
      return FState.Last = Make<KnownObject>();
    }
    if (FNamespaces.contains(name)) {
      kind = VariableNamespace;
      FState.Namespace = name;
      return Make<KnownObject>();
    }
    kind = VariableName;
    return ResolveVariable(name);
  }

  Ref<IVariableDescriptor> ResolveVariable(TextView name) override {
    // The namespace is "" or a key found by Resolve, so at() finds it.
    if (!FNamespaces.at(FState.Namespace).contains(name)) return nullptr;
    using enum TVariableScope;
    auto scope = FState.Namespace == u"Environment" ? vtEnvironment : vtProject;
    auto found = Make<KnownVariableDescriptor>(name, scope);
    FState.Last = found;
    return found;
  }

  Ref<TBaseDescriptor> ResolveMember(TextView name) override {
    // Needs a descriptor found before, as Last is null in a fresh state. A failed lookup leaves
    // Last as it was.
    Ref<TBaseDescriptor> member = FState.Last->TryGetMember(name);
    if (member) FState.Last = member;
    return member;
  }

  void PushState() override {
    FStack.push_back(FState);
    // The nested reference starts in the innermost namespace with nothing found yet.
    FState = {};
  }
  void PopState() override {
    // Needs a PushState before it, since the stack must not be empty.
    FState = FStack.back();
    FStack.pop_back();
  }
  size_t StackSize() const { return FStack.size(); }

private:
  struct State {
    Text Namespace;
    Ref<TBaseDescriptor> Last;
  };
  using Names = std::set<Text, std::less<>>;

  // Set is an object here and also a member of each descriptor, so a test can tell which of the
  // two was looked up.
  Names FObjects{u"Obj", u"Set"};
  // "" is the innermost one, from which all variables can be seen but those that were hidden on purpose.
  std::map<Text, Names, std::less<>> FNamespaces{
      {u"",
       {u"Name", u"Inner", u"Foo(x86)", u"Build.Date", u"Build.Date.Day", u"Name.ToUpper.Long", u"Prop"}},
      {u"Project", {u"Name", u"Dotted.Var", u"Foo(x86)"}},
      {u"Environment", {u"PATH", u"Foo(x86)", u"a.b"}},
  };
  State FState;
  std::vector<State> FStack;
};

}  // namespace Orvane
