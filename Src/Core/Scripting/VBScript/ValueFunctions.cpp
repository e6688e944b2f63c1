/*
 * Implements the functions of scripts that ask about values or convert them, and those that reach
 * the interpreter itself: Err, GetRef, Eval, Execute and MsgBox. Simple ones read the Type of an
 * argument and answer from it. Err and GetRef hand out objects that refer to the interpreter
 * weakly and raise an error once it has ended. Eval and its kin parse a text and run it on the
 * same Machine. ValueTable ties the names to the functions, and ValueFunctions gives it out.
 */
#include "Core/Scripting/VBScript/BuiltIns.h"
#include "Core/Scripting/VBScript/Class.h"
#include "Core/Scripting/VBScript/Parser.h"
#include "Core/Scripting/WrittenDate.h"
#include "Runtime/NameSearch.h"

#include <algorithm>

// The functions are named as in the language, and so have a namespace of their own.
namespace Orvane::VBScript::ValueLibrary {
namespace {

Value CStr(const Arguments& a) { return a.Return(a.GetText(0)); }
Value CBool(const Arguments& a) { return a[0].ToBoolean(); }

Value Array(const Arguments& a) {
  std::vector<Value> items;
  // Copies of values share their texts and arrays, so this is cheap even for large arguments.
  for (size_t i = 0; i < a.Count(); i++) items.push_back(a[i]);
  return a.Return(std::move(items));
}

// How many elements the dimension has that the second argument names, from 1.
int32_t SizeOfDimension(const Arguments& a) {
  if (!a[0].Is(Type::Array)) throw Failure(Error::TypeMismatch, a[0].Describe());
  const auto& dimensions = a[0].GetArray().Dimensions;
  const int64_t dimension = a.GetWhole(1, 1);
  // An array without dimensions always ends here, as even dimension 1 is beyond its size of 0.
  if (dimension < 1 || dimension > int64_t(dimensions.size())) throw Failure(Error::SubscriptOutOfRange);
  return dimensions[size_t(dimension) - 1];
}
// Indexes start at 0, so a dimension of three elements gives 2, and one with none gives -1.
Value UBound(const Arguments& a) { return Value::Whole(SizeOfDimension(a) - 1, Type::Long); }
// The lower bound is 0 for any array. The size is still asked for, so that a wrong argument raises
// the same errors as in UBound.
Value LBound(const Arguments& a) { return Value::Whole(SizeOfDimension(a) * 0, Type::Long); }

Value IsArray(const Arguments& a) { return a[0].Is(Type::Array); }
Value IsEmpty(const Arguments& a) { return a[0].Is(Type::Empty); }
Value IsNull(const Arguments& a) { return a[0].Is(Type::Null); }
// True for Nothing too, which has the type Object without a body.
Value IsObject(const Arguments& a) { return a[0].Is(Type::Object); }

// Empty counts as a number and a truth does too, but a date doesn't. An object gives False: its
// default member isn't asked.
Value IsNumeric(const Arguments& a) {
  if (a[0].Is(Type::Text)) return TryNumber(a[0].GetText()).has_value();
  return a[0].Is(Type::Empty) || (a[0].IsNumber() && !a[0].Is(Type::Date));
}

Value IsDate(const Arguments& a) {
  return a[0].Is(Type::Date) || (a[0].Is(Type::Text) && TryWrittenDate(a[0].GetText()).has_value());
}

// What TypeName and VarType answer for a type. The table below is indexed by the enum's value, so
// its order must follow that of Type: Byte is 3 there and finds the fourth entry, 17.
struct TypeEntry {
  TextView Name;
  int Number;
};

// By `Type`.
constexpr TypeEntry Types[] = {
    {u"Empty", 0}, {u"Null", 1}, {u"Boolean", 11}, {u"Byte", 17}, {u"Integer", 2}, {u"Long", 3}, {u"Single", 4},
    {u"Double", 5}, {u"Currency", 6}, {u"Date", 7}, {u"String", 8}, {u"Object", 9}, {u"Variant()", 8204}};

Value TypeName(const Arguments& a) {
  // An object made from a class of the script gives the name of that class; other objects, such as
  // Err, give "Object".
  if (a[0].Is(Type::Object))
    if (auto* instance = dynamic_cast<const Instance*>(a[0].GetObject().Get()))
      return a.Return(instance->ClassName());
  const bool isNothing = a[0].Is(Type::Object) && !a[0].GetObject();
  return a.Return(Text(isNothing ? u"Nothing" : Types[size_t(a[0].GetType())].Name));
}
Value VarType(const Arguments& a) { return Value::Whole(Types[size_t(a[0].GetType())].Number); }

// What scripts hand out may live longer than their interpreter.
class ScriptOwned : public TObject, public IScriptObject {
protected:
  explicit ScriptOwned(Machine& script) : FScript(&script) {}
  // The result holds the interpreter for as long as the caller keeps it.
  Ref<Machine> Script() const {
    if (Ref<Machine> script = FScript.Data()) return script;
    throw EInvalidPointer(u"The script of this object has ended");
  }

private:
  WeakRef<Machine> FScript;
};

class ErrObject : public ScriptOwned {
public:
  explicit ErrObject(Machine& script) : ScriptOwned(script) {}

  int GetIDOfName(TextView name) override {
    // The empty name stands for the default member, so that Err alone reads as its number.
    if (name.empty()) return Number;
    const int32_t id = IndexOfText(Names, name);
    return id < 0 ? UnknownName : id;
  }
  // Relies on the methods coming last in Member.
  ScriptMember KindOf(int id) override { return id >= Clear ? ScriptMember::Method : ScriptMember::Value; }

  Variant Invoke(int id, std::span<const Variant> arguments) override {
    LastError& error = Script()->Err;
    switch (id) {
      case Number: return error.Number;
      case Description: return error.Description;
      case Source: return error.Source;
      case Clear: error = {}; return {};
      // Raise, which never returns; hence there is no return after the switch.
      default: RaiseError(arguments);
    }
  }

  void Put(int id, const Variant& value, std::span<const Variant>) override {
    LastError& error = Script()->Err;
    if (id == Number) error.Number = int(value.ToInt());
    else if (id == Description) error.Description = value.ToText();
    else if (id == Source) error.Source = value.ToText();
    else throw Failure(Error::NoSuchMember);
  }

private:
  // The values are also the indexes into Names, so both must keep the same order.
  enum Member { Number, Description, Source, Clear, Raise };
  static constexpr TextView Names[] = {u"Number", u"Description", u"Source", u"Clear", u"Raise"};

  // Raise number [, source [, description]]
  [[noreturn]] static void RaiseError(std::span<const Variant> arguments) {
    // Five arguments are accepted, though those after the description aren't used.
    if (arguments.empty() || arguments.size() > 5) throw Failure(Error::WrongArguments);
    const int64_t number = arguments[0].ToInt();
    // 0 means that there is no error, so it can't be raised; the second test refuses what doesn't
    // fit into 32 bits.
    if (number == 0 || number != int32_t(number)) throw Failure(Error::InvalidCall);
    // An argument left out at the end and one that is Empty both take the default. Raise with 5,
    // Empty and "x" has the usual source and the description "x".
    auto textAt = [&](size_t i, TextView otherwise) {
      return i < arguments.size() && !arguments[i].IsEmpty() ? arguments[i].ToText() : Text(otherwise);
    };
    throw Failure(int(number), textAt(1, u"VBScript runtime error"), textAt(2, DescriptionOf(int(number))));
  }
};

// A new object on each call, but with no state of its own: all of them read and write the Err of
// the interpreter.
Value Err(const Arguments& a) { return a.Return(Make<ErrObject>(a.Script)); }

// A procedure as a value: its default member calls it.
class ProcedureObject : public ScriptOwned {
public:
  ProcedureObject(Machine& script, std::shared_ptr<const Procedure> procedure)
      : ScriptOwned(script), FProcedure(std::move(procedure)) {}

  int GetIDOfName(TextView name) override { return name.empty() ? 0 : UnknownName; }
  ScriptMember KindOf(int) override { return ScriptMember::Method; }
  Variant Invoke(int, std::span<const Variant> arguments) override {
    // Both references are held until the call is over, so that neither the interpreter nor the
    // code can go away while it runs.
    const Ref<Machine> script = Script();
    const auto procedure = FProcedure.lock();
    if (!procedure) throw EInvalidPointer(u"The script of this object has ended");
    // The arguments are new values on the script's heap. A procedure that assigns to its
    // parameters changes these, not the caller's variables.
    std::vector<Value> values;
    for (const Variant& argument : arguments) values.emplace_back(script->Heap, argument);
    return procedure->Call(*script, values).ToVariant();
  }
  void Put(int, const Variant&, std::span<const Variant>) override { throw Failure(Error::IllegalAssignment); }

private:
  // Weak, so that a reference kept by a script or the host doesn't keep the code alive.
  std::weak_ptr<const Procedure> FProcedure;
};

Value GetRef(const Arguments& a) {
  auto found = a.Script.Globals.find(a.GetText(0));
  // Globals holds more than procedures; an entry without Code can't be called and is refused like
  // an unknown name.
  if (found == a.Script.Globals.end() || !found->second.Code) throw Failure(Error::InvalidCall, a.GetText(0));
  return a.Return(Make<ProcedureObject>(a.Script, found->second.Code));
}

Value Eval(const Arguments& a) {
  // The parser and what it returns are temporaries that last until Run has returned. The caller
  // goes along, so that the expression can use its variables.
  return a.Script.Run(*Parser(a.Script.Heap, a.GetText(0)).ReadExpression(), &a.Caller);
}
Value Execute(const Arguments& a) {
  return a.Script.Run(*Parser(a.Script.Heap, a.GetText(0)).ReadProgram(), &a.Caller);
}
Value ExecuteGlobal(const Arguments& a) {
  // Without the caller that Execute passes, so the text runs at the level of the globals.
  return a.Script.Run(*Parser(a.Script.Heap, a.GetText(0)).ReadProgram());
}

// MsgBox(text [, buttons [, title]]): the host has a function for it.
Value MsgBox(const Arguments& a) {
  // Looked up on each call. A host without such a function makes MsgBox fail as an unknown member.
  const int function = a.Script.Host.GetIDOfName(u"MessageBox");
  if (function == IScriptObject::UnknownName) throw Failure(Error::NoSuchMember, u"MsgBox");
  const Text title = a.Has(2) ? a.GetText(2) : Text(u"VBScript");
  // The host takes the title before the buttons, the other way round than the script gives them.
  return Value(a.Script.Heap, a.Script.Host.Invoke(function, {{a.GetText(0), title, int32_t(a.GetWhole(1, 0))}}));
}

// Numbers and dates are written in one way everywhere: that of American English.
Value GetLocale(const Arguments&) { return Value::Whole(1033, Type::Long); }

// The bound for Array, which takes whatever number of items the script lists.
constexpr size_t AnyCount = 10000;

constexpr BuiltIn ValueTable[] = {
    {u"CStr", CStr, 1, 1}, {u"CBool", CBool, 1, 1}, {u"Array", Array, 0, AnyCount}, {u"UBound", UBound, 1, 2},
    {u"LBound", LBound, 1, 2}, {u"IsArray", IsArray, 1, 1}, {u"IsEmpty", IsEmpty, 1, 1}, {u"IsNull", IsNull, 1, 1},
    {u"IsObject", IsObject, 1, 1}, {u"IsNumeric", IsNumeric, 1, 1}, {u"IsDate", IsDate, 1, 1},
    {u"TypeName", TypeName, 1, 1}, {u"VarType", VarType, 1, 1}, {u"Err", Err}, {u"GetRef", GetRef, 1, 1},
    {u"Eval", Eval, 1, 1, false, true}, {u"Execute", Execute, 1, 1, false, true},
    {u"ExecuteGlobal", ExecuteGlobal, 1, 1, false, true}, {u"MsgBox", MsgBox, 1, 5, false, true},
    {u"GetLocale", GetLocale}};

}  // namespace
}  // namespace Orvane::VBScript::ValueLibrary

// The table is a constant with static lifetime, so the span stays valid for the whole run.
std::span<const Orvane::VBScript::BuiltIn> Orvane::VBScript::ValueFunctions() { return ValueLibrary::ValueTable; }
