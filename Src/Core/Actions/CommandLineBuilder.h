#pragma once

#include "Core/Actions/Forward.h"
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
  TArgument(TextView name, TextView value, bool isPassword = false)
      : FName(name), FValue(value), FIsPassword(isPassword) {}
  static void Describe(ClassBuilder<TArgument>& c);

  const Text& GetName() const { return FName; }
  void SetName(const Text& value) { FName = value; }
  const Text& GetValue() const { return FValue; }
  void SetValue(const Text& value) { FValue = value; }
  const Text& GetNameSep() const { return FNameSep; }  // between name and value
  void SetNameSep(const Text& value) { FNameSep = value; }
  const Text& GetSep() const { return FSep; }  // behind it, when another argument follows
  void SetSep(const Text& value) { FSep = value; }
  TQuoted GetQuoted() const { return FQuoted; }  // the value
  void SetQuoted(TQuoted value) { FQuoted = value; }
  bool GetQuoteName() const { return FQuoteName; }  // when there is no value
  void SetQuoteName(bool value) { FQuoteName = value; }
  // What the log shows in place of a name that may hold secrets.
  void SetNameToLog(const Text& value) { FNameToLog = value; }

  Text GetAsString() const { return Render(FName, FValue); }
  Text GetAsLogString() const;

private:
  Text Render(const Text& name, const Text& value) const;

  Text FName, FValue, FNameSep = u" ", FSep = u" ";
  std::optional<Text> FNameToLog;
  TQuoted FQuoted = TQuoted::qtAutoDouble;
  bool FQuoteName = false;
  const bool FIsPassword;
};

// Puts the command line of a program together, and a copy for the log that shows no passwords.
class TCommandLine : public TObject {
public:
  static void Describe(ClassBuilder<TCommandLine>& c);

  // For the arguments that are added from then on.
  const Text& GetDefValueSep() const { return FDefValueSep; }
  void SetDefValueSep(const Text& value) { FDefValueSep = value; }
  const Text& GetDefArgSep() const { return FDefArgSep; }
  void SetDefArgSep(const Text& value) { FDefArgSep = value; }

  Ref<TArgument> AddArgument(const Text& name, const Text& value, TQuoted quoted);
  Ref<TArgument> AddPasswordArgument(const Text& name, const Text& value, TQuoted quoted);
  void RemoveArgument(const Ref<TArgument>& argument);
  void RemoveArgument2(const Text& name);  // the first of that name, as everywhere here
  void Clear() { FArguments.clear(); }

  int32_t GetCount() const { return int32_t(FArguments.size()); }
  // These answer null when there is none.
  Ref<TArgument> GetArgument(int32_t index) const;
  Ref<TArgument> GetArgumentByName(const Text& name) const;

  // Beside another argument; where that is missing, these do nothing, and answer null or false.
  template <class Anchor>
  Ref<TArgument> AddArgumentBefore(const Anchor& anchor, const Text& name, const Text& value,
                                   TQuoted quoted) {
    return Insert(IndexOf(anchor), 0, NewArgument(name, value, quoted));
  }
  template <class Anchor>
  Ref<TArgument> AddArgumentAfter(const Anchor& anchor, const Text& name, const Text& value, TQuoted quoted) {
    return Insert(IndexOf(anchor), 1, NewArgument(name, value, quoted));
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
  Ref<TArgument> NewArgument(const Text& name, const Text& value, TQuoted quoted,
                             bool isPassword = false) const;
  size_t IndexOf(const Ref<TArgument>& argument) const;  // the count when it isn't there
  size_t IndexOf(TextView name) const;
  Ref<TArgument> Insert(size_t anchor, int offset, const Ref<TArgument>& argument);
  Text Render(Text (TArgument::*asText)() const) const;

  std::vector<Ref<TArgument>> FArguments;
  Text FDefValueSep = u" ", FDefArgSep = u" ";
};

}  // namespace Orvane
