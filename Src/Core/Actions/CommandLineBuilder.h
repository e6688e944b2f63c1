#pragma once

#include "Core/Actions/Forward.h"
#include "Core/Variables/Expanded.h"
#include "Runtime/ClassInfo.h"

namespace Orvane {

enum class TQuoted {
  qtNone,
  qtSingle,
  qtDouble,
  qtAutoSingle,  // these two only when there is a blank in it
  qtAutoDouble
};
inline void Describe(EnumBuilder<TQuoted>& e) {
  e.Members(u"qtNone qtSingle qtDouble qtAutoSingle qtAutoDouble");
}

// An argument of a program: a name, a value, or both.
class TArgument : public TObject {
public:
  TArgument(TExpanded name, TExpanded value, bool isPassword = false)
      : FName(std::move(name)), FValue(std::move(value)), FIsPassword(isPassword) {}
  static void Describe(ClassBuilder<TArgument>& c);

  const Text& GetName() const { return FName.Value; }
  void SetName(const Text& value) { FName = TExpanded(value); }
  const Text& GetValue() const { return FValue.Value; }
  void SetValue(const Text& value) { FValue = TExpanded(value); }
  const Text& GetNameSep() const { return FNameSep; }  // between name and value
  void SetNameSep(const Text& value) { FNameSep = value; }
  const Text& GetSep() const { return FSep; }  // behind it, when another argument follows
  void SetSep(const Text& value) { FSep = value; }
  TQuoted GetQuoted() const { return FQuoted; }  // the value
  void SetQuoted(TQuoted value) { FQuoted = value; }
  bool GetQuoteName() const { return FQuoteName; }  // when there is no value
  void SetQuoteName(bool value) { FQuoteName = value; }

  Text GetAsString() const { return Render(FName.Value, FValue.Value); }
  Text GetAsLogString() const;  // without secrets

private:
  Text Render(const Text& name, const Text& value) const;

  TExpanded FName, FValue;
  Text FNameSep = u" ", FSep = u" ";
  TQuoted FQuoted = TQuoted::qtAutoDouble;
  bool FQuoteName = false;
  const bool FIsPassword;
};

// What the setting of a tool is: any text, a path, or a path as PathOfInput tells it.
enum class TToolSetting { Any, Path, Input };
// How an option of a tool gets its setting.
struct TToolOption {
  bool IsRequired = false;  // else the option is left out when the setting is empty
  bool IsPassword = false;
  TToolSetting Setting = TToolSetting::Any;
  bool IsAlwaysQuoted = false;  // also without a blank in it
};

// What a tool reads, for one that starts in another folder than ours: the whole path of what is there from our
// folder. Anything else may lie where the tool starts, and stays as written. Lists have ";" between their paths.
Text PathOfInput(TextView paths);

// Puts the command line of a program together, and a copy for the log that shows no secrets.
class TCommandLine : public TObject {
public:
  TCommandLine() = default;
  explicit TCommandLine(const TPMAction& action) : FAction(&action) {}  // whose settings it gets; it outlives us
  static void Describe(ClassBuilder<TCommandLine>& c);

  // ---- Settings of the action, with their references expanded. What goes wrong fails the action. ----

  // An option with the value of a setting: AddOption(u"/main:", u"Main Class", FMain). There is a blank
  // between the two unless the option ends in ":" or "=". The value is one argument, whatever is in it.
  void AddOption(TextView option, TextView setting, const Text& value, const TToolOption& how = {});
  // The same where the value is a path, or a list of paths.
  void AddPath(TextView option, TextView setting, const Text& path, TToolOption how = {}) {
    how.Setting = TToolSetting::Path;
    AddOption(option, setting, path, how);
  }
  // The same for what a tool reads that starts in another folder than ours.
  void AddInput(TextView option, TextView setting, const Text& path, TToolOption how = {}) {
    how.Setting = TToolSetting::Input;
    AddOption(option, setting, path, how);
  }
  // Adds the switches that are on: AddSwitches({{u"/nologo", FNoLogo}, {u"/debug", FDebug}}).
  void AddSwitches(std::initializer_list<std::pair<TextView, bool>> switches);
  // Parameters as the user wrote them: several, with their own quotes.
  void AddParameters(TextView setting, const Text& parameters);

  // ---- Arguments ----

  // For the arguments that are added from then on.
  const Text& GetDefValueSep() const { return FDefValueSep; }
  void SetDefValueSep(const Text& value) { FDefValueSep = value; }
  const Text& GetDefArgSep() const { return FDefArgSep; }
  void SetDefArgSep(const Text& value) { FDefArgSep = value; }

  Ref<TArgument> AddArgument(const TExpanded& argument);  // as it stands
  Ref<TArgument> AddArgument(const Text& name, const Text& value, TQuoted quoted);
  Ref<TArgument> AddPasswordArgument(const Text& name, const Text& value, TQuoted quoted);
  void RemoveArgument(const Ref<TArgument>& argument);
  void RemoveArgument2(const Text& name);  // the first of that name, as everywhere here
  void Clear() { FArguments.clear(); }

  int32_t GetCount() const { return int32_t(FArguments.size()); }
  // These answer null when there is none.
  Ref<TArgument> GetArgument(int32_t index) const;
  Ref<TArgument> GetArgumentByName(const Text& name) const;

  // Add or move an argument beside another one. Where that is missing, they do nothing, and return null or
  // false.
  template <class Anchor>
  Ref<TArgument> AddArgumentBefore(const Anchor& anchor, const Text& name, const Text& value,
                                   TQuoted quoted) {
    return Insert(IndexOf(anchor), 0, NewArgument(TExpanded(name), TExpanded(value), quoted));
  }
  template <class Anchor>
  Ref<TArgument> AddArgumentAfter(const Anchor& anchor, const Text& name, const Text& value, TQuoted quoted) {
    return Insert(IndexOf(anchor), 1, NewArgument(TExpanded(name), TExpanded(value), quoted));
  }
  template <class Anchor> bool InsertArgumentBefore(const Ref<TArgument>& argument, const Anchor& anchor) {
    return bool(Insert(IndexOf(anchor), 0, argument));
  }
  template <class Anchor> bool InsertArgumentAfter(const Ref<TArgument>& argument, const Anchor& anchor) {
    return bool(Insert(IndexOf(anchor), 1, argument));
  }

  Text GetAsString() const { return Render(&TArgument::GetAsString); }
  Text GetAsLogString() const { return Render(&TArgument::GetAsLogString); }

private:
  Ref<TArgument> NewArgument(TExpanded name, TExpanded value, TQuoted quoted, bool isPassword = false) const;
  size_t IndexOf(const Ref<TArgument>& argument) const;  // the count when it isn't there
  size_t IndexOf(TextView name) const;
  Ref<TArgument> Insert(size_t anchor, int offset, const Ref<TArgument>& argument);
  Text Render(Text (TArgument::*asText)() const) const;

  const TPMAction* const FAction = nullptr;
  std::vector<Ref<TArgument>> FArguments;
  Text FDefValueSep = u" ", FDefArgSep = u" ";
};

}  // namespace Orvane
