#include "Core/Scripting/VBScript/RegExpObject.h"

#include "Core/Scripting/VBScript/Errors.h"
#include "Runtime/NameSearch.h"
#include "Runtime/Numbers.h"
#include "Runtime/RegularExpression.h"

#include <algorithm>

namespace Orvane::VBScript {
namespace {

// An object with members of these names, numbered in their order.
class NamedMembers : public TObject, public IScriptObject {
public:
  int GetIDOfName(TextView name) override {
    if (name.empty()) return FDefault;
    const int32_t id = IndexOfText(FNames, name);
    return id < 0 ? UnknownName : id;
  }
  void Put(int, const Variant&, std::span<const Variant>) override { throw Failure(Error::NoSuchMember); }

protected:
  NamedMembers(std::span<const TextView> names, int defaultMember) : FNames(names), FDefault(defaultMember) {}
  static const Variant& OnlyOf(std::span<const Variant> arguments) {
    if (arguments.size() != 1) throw Failure(Error::WrongArguments);
    return arguments[0];
  }

private:
  std::span<const TextView> FNames;
  int FDefault;
};

// What a search found, or the groups of one match.
class FoundItems : public NamedMembers {
public:
  explicit FoundItems(Variant::Items items) : NamedMembers(Names, Item), FItems(std::move(items)) {}

  ScriptMember KindOf(int id) override { return id == Item ? ScriptMember::Indexed : ScriptMember::Value; }
  Variant Invoke(int id, std::span<const Variant> arguments) override {
    if (id == Count) return int32_t(FItems.size());
    const int64_t index = OnlyOf(arguments).ToInt();
    if (index < 0 || size_t(index) >= FItems.size()) throw Failure(Error::InvalidCall);
    return FItems[size_t(index)];
  }

private:
  enum Member { Count, Item };
  static constexpr TextView Names[] = {u"Count", u"Item"};
  Variant::Items FItems;
};

class FoundMatch : public NamedMembers {
public:
  FoundMatch(TMatch match, size_t groupCount)
      : NamedMembers(Names, Value), FMatch(std::move(match)), FGroupCount(groupCount) {}

  Variant Invoke(int id, std::span<const Variant>) override {
    if (id == Value) return FMatch.GetValue();
    if (id == Length) return int32_t(FMatch.GetLength());
    if (id == FirstIndex) return int32_t(FMatch.GetIndex()) - 1;
    Variant::Items groups;
    for (size_t i = 1; i <= FGroupCount; i++) groups.emplace_back(FMatch.GetGroup(i).GetValue());
    return Make<FoundItems>(std::move(groups));
  }

private:
  enum Member { Value, FirstIndex, Length, SubMatches };
  static constexpr TextView Names[] = {u"Value", u"FirstIndex", u"Length", u"SubMatches"};
  TMatch FMatch;
  size_t FGroupCount;  // of the pattern: the match itself doesn't know of groups behind the last that took part
};

// Whether "$" means something before this text.
bool IsReference(TextView behind, size_t groupCount) {
  if (behind.empty()) return false;
  if (!IsDigit(behind[0])) return TextView(u"$&`'+").find(behind[0]) != TextView::npos;
  const auto isGroup = [&](size_t digits) {
    const int64_t number = TryInt(behind.substr(0, digits)).value_or(0);
    return number > 0 && size_t(number) <= groupCount;
  };
  return isGroup(1) || isGroup(2);
}

// What scripts write as a replacement, for TMatch::Result, to which more signs have a meaning.
Text ReplacementOf(TextView written, size_t groupCount) {
  Text replacement;
  for (size_t i = 0; i < written.size(); i++) {
    replacement += written[i];
    if (written[i] == u'$' && IsReference(written.substr(i + 1), groupCount)) replacement += written[++i];
    else if (written[i] == u'$' || written[i] == u'\\') replacement += written[i];
  }
  return replacement;
}

class RegExpObject : public NamedMembers {
public:
  RegExpObject() : NamedMembers(Names, UnknownName) {}

  ScriptMember KindOf(int id) override { return id >= Test ? ScriptMember::Method : ScriptMember::Value; }

  Variant Invoke(int id, std::span<const Variant> arguments) override {
    switch (id) {
      case Pattern: return FPattern;
      case Test: return Expression().IsMatch(OnlyOf(arguments).ToText());
      case Execute: return Make<FoundItems>(Search(OnlyOf(arguments).ToText()));
      case Replace: break;
      default: return FFlags[id];
    }
    if (arguments.size() != 2) throw Failure(Error::WrongArguments);
    const TRegularExpression expression = Expression();
    const Text by = ReplacementOf(arguments[1].ToText(), expression.GetGroupCount());
    return expression.Replace(arguments[0].ToText(), by, FFlags[Global] ? -1 : 1);
  }

  void Put(int id, const Variant& value, std::span<const Variant>) override {
    if (id == Pattern) FPattern = value.ToText();
    else if (id < Pattern) FFlags[id] = value.ToBool();
    else throw Failure(Error::NoSuchMember);
  }

private:
  enum Member { Global, IgnoreCase, MultiLine, Pattern, Test, Execute, Replace };
  static constexpr TextView Names[] = {u"Global", u"IgnoreCase", u"MultiLine", u"Pattern",
                                       u"Test",   u"Execute",    u"Replace"};

  TRegularExpression Expression() const {
    if (FPattern.empty()) return TRegularExpression(u"(?:)", {RegExOption::EmptyMatches});
    RegExOptions options{RegExOption::EmptyMatches, RegExOption::ScriptEscapes};
    if (FFlags[IgnoreCase]) options.Include(RegExOption::IgnoreCase);
    if (FFlags[MultiLine]) options.Include(RegExOption::MultiLine);
    return TRegularExpression(FPattern, options);
  }

  Variant::Items Search(const Text& text) const {
    Variant::Items found;
    const TRegularExpression expression = Expression();
    for (TMatch match = expression.Match(text); match.GetSuccess(); match = match.NextMatch()) {
      found.push_back(Make<FoundMatch>(match, expression.GetGroupCount()));
      if (!FFlags[Global]) break;
    }
    return found;
  }

  Text FPattern;
  bool FFlags[Pattern] = {};
};

}  // namespace

Ref<TObject> NewRegExp() { return Make<RegExpObject>(); }

}  // namespace Orvane::VBScript
