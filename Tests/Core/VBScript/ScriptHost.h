/*
 * Gives tests an in-memory object model for an interpreter of VBScript, and turns what scripts do
 * into text that can be compared. In a TestObject a name is first turned into an id, and that id
 * is then the key for reading, calling or assigning the member. ScriptHost fills one such object
 * with values, methods and nested objects and makes the interpreter over it. Run shows the result
 * of Main, ErrorOfScript shows a script error, and what scripts pass to Tell gathers in Logged.
 */
#pragma once

#include "Core/Scripting/Interpreter.h"
#include "Runtime/NameMap.h"
#include "Support.h"

#include <functional>

namespace Orvane {

// An object of the host with members of all kinds; the empty name is the default member.
class TestObject : public TObject, public IScriptObject {
public:
  using Function = std::function<Variant(std::span<const Variant>)>;

  // The id is the position in Members, so it stays good while members are only added. When two
  // names match, the first one added wins.
  int GetIDOfName(TextView name) override {
    for (size_t i = 0; i < Members.size(); i++)
      if (SameText(Members[i].Name, name)) return int(i);
    return UnknownName;
  }
  ScriptMember KindOf(int id) override { return Members.at(size_t(id)).Kind; }
  Variant Invoke(int id, std::span<const Variant> arguments) override {
    Member& member = Members.at(size_t(id));
    // Methods and indexed members carry a Call. A plain value has an empty one and goes on to the
    // check below, which refuses arguments.
    if (member.Call) return member.Call(arguments);
    if (!arguments.empty()) throw EArgumentException(u"No arguments, please");
    return member.Value;
  }
  void Put(int id, const Variant& value, std::span<const Variant> indexes) override {
    Member& member = Members.at(size_t(id));
    if (member.Kind == ScriptMember::Method) throw EArgumentException(u"The member cannot be assigned to");
    // Nothing is kept in Value here: the write goes to Items, where the member's Call reads it
    // again.
    if (member.Kind == ScriptMember::Indexed) ItemAt(indexes) = value;
    else member.Value = value;
  }

  void AddValue(TextView name, Variant value) {
    Members.push_back({Text(name), ScriptMember::Value, std::move(value), {}});
  }
  void AddMethod(TextView name, Function call) {
    Members.push_back({Text(name), ScriptMember::Method, {}, std::move(call)});
  }
  // All indexed members of one object share Items, which is why the default member and Strings of
  // a list show the same texts. The Call holds this, so a copy of the object would still read the
  // items of the first.
  void AddItems(TextView name) {
    Members.push_back({Text(name), ScriptMember::Indexed, {}, [this](std::span<const Variant> indexes) {
                         return ItemAt(indexes);
                       }});
  }
  Variant& ItemAt(std::span<const Variant> indexes) {
    if (indexes.size() != 1) throw EArgumentException(u"One index, please");
    return Items[indexes[0].ToText()];
  }

  struct Member {
    Text Name;
    ScriptMember Kind;
    Variant Value;
    Function Call;
  };
  std::vector<Member> Members;
  NameMap<Variant> Items;
};

// A list of texts, as file sets and the like show themselves.
inline Ref<TestObject> MakeList(std::vector<Text> lines) {
  auto list = Make<TestObject>();
  list->AddValue(u"Count", int32_t(lines.size()));
  list->AddItems({});
  list->AddItems(u"Strings");
  // Items has texts as keys, counted from 0: two lines lie under "0" and "1", and Count is 2.
  for (size_t i = 0; i < lines.size(); i++) list->Items[IntToText(int64_t(i))] = lines[i];
  return list;
}

// What scripts find by bare names, and an interpreter over it.
struct ScriptHost {
  ScriptHost() {
    Names->AddValue(u"Version", u"1.5");
    Names->AddValue(u"Count5", u"5");
    Names->AddValue(u"Files", MakeList({u"a.txt", u"b.txt"}));
    // Holds this, so a host must stay where it was made.
    Names->AddMethod(u"Tell", [this](std::span<const Variant> arguments) {
      for (const Variant& argument : arguments) Logged += argument.ToText() + u";";
      return Variant();
    });
    Names->AddMethod(u"Fail", [](std::span<const Variant>) -> Variant { throw EConvertError(u"No such thing"); });
    Names->AddMethod(u"Sum", [](std::span<const Variant> arguments) {
      int64_t sum = 0;
      for (const Variant& argument : arguments) sum += argument.ToInt();
      return Variant(int32_t(sum));
    });
    auto action = Make<TestObject>();
    action->AddValue(u"Name", u"Build");
    action->AddValue(u"Lines", MakeList({u"x", u"y"}));
    // Copies the Call of Tell, which must have been added before, so Echo writes to Logged too.
    action->AddMethod(u"Echo", Names->Members[Names->GetIDOfName(u"Tell")].Call);
    Names->AddValue(u"WScript", action);
  }

  // The result of the function Main, as text and type.
  Text Run(TextView text) { return Show(Script->Run(text, u"Main", {})); }
  static Text Show(const Variant& value) {
    // Null and Empty get names of their own, so a script's result of either kind differs from an
    // empty text.
    if (value.IsNull()) return u"Null";
    if (value.IsEmpty()) return u"Empty";
    if (!value.IsArray()) return value.IsObject() ? u"object" : value.ToText();
    Text text;
    for (const Variant& item : value.ToArray()) text += (text.empty() ? u"" : u",") + Show(item);
    return u"[" + text + u"]";
  }
  // "line: source: message", or the result when nothing fails.
  template <class Work> static Text ErrorOfScript(Work work) {
    try {
      return work();
    } catch (const EScriptError& error) {
      return Concat({IntToText(error.Line), u": ", error.Message()});
    }
  }

  // The order of these fields matters: Script is made from Names, and is destroyed before it. The
  // constructor adds the members only after both exist.
  Ref<TestObject> Names = Make<TestObject>();
  Text Logged;
  std::unique_ptr<IScriptInterpreter> Script = NewVBScript(*Names);
};

}  // namespace Orvane
