#pragma once

#include "Core/Scripting/VBScript/Procedure.h"

namespace Orvane::VBScript {

// A variable of a class, a method, or a property with what reads and writes it.
struct ClassMember {
  Text Name;
  bool IsPublic = true;
  int Field = -1;
  std::shared_ptr<const Procedure> Get, Let, Set;  // a method is its own Get
};

struct ClassDefinition {
  int Find(TextView name) const;  // -1: none

  Text Name;
  std::vector<ClassMember> Members;
  int Default = -1;
  int FieldCount = 0;
  std::vector<std::shared_ptr<Procedure>> Procedures;  // all, for linking
  std::shared_ptr<const Procedure> Fields;             // makes the arrays among the variables
  std::shared_ptr<const Procedure> Initialize, Terminate;
};

// An object of a class that a script declares. Its members are numbered in their order.
class Instance : public TObject, public IScriptObject {
public:
  Instance(Machine& script, std::shared_ptr<const ClassDefinition> definition);
  ~Instance() override;
  void Initialize();
  // Its Class_Terminate runs once: when nobody but the caller holds it any more, or the script ends. The
  // machine keeps what fails there.
  void Terminate() noexcept;
  void DontTerminate() { FIsTerminated = true; }
  uint64_t GetNumber() const { return FNumber; }  // in the order in which they were made
  // The end of the script is that of its objects, though others may still hold them.
  void EndWithScript();

  // For the script that it belongs to, whose arguments may be changed. Others are like the host.
  static Instance* Of(const Machine& script, IScriptObject& object);
  const Text& ClassName() const { return Class().Name; }
  Value* Locate(int id);  // null unless it is a variable
  Value Call(Frame& caller, int id, const ExpressionList& arguments);
  void Assign(Frame& caller, int id, const ExpressionList& arguments, const Value& value);

  // For the host.
  int GetIDOfName(TextView name) override;
  ScriptMember KindOf(int id) override;
  Variant Invoke(int id, std::span<const Variant> arguments) override;
  void Put(int id, const Variant& value, std::span<const Variant> indexes) override;

private:
  const ClassDefinition& Class() const;
  const ClassMember& MemberAt(int id) const { return Class().Members.at(size_t(id)); }
  size_t Size() const { return sizeof(*this) + FFields.size() * sizeof(Value); }
  void Write(int id, std::vector<Value> indexes, const Value& value);

  Machine* FScript;  // null once it has ended, as is the class
  std::shared_ptr<const ClassDefinition> FClass;
  std::vector<Value> FFields;
  const uint64_t FNumber;
  bool FIsTerminated = true;  // until it is initialized
};

}  // namespace Orvane::VBScript
