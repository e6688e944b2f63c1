#include "Core/Actions/Action.h"
#include "Runtime/NameSearch.h"

namespace Orvane {
namespace {

// How many of an action's lines are those that all actions have.
size_t CountOfCommonLines(ClassLines kind) { return ClassInfo::Of<TPMAction>().Lines(kind).size(); }

void AddDescribedLines(TStrings& lines, const TPMAction& action, ClassLines kind) {
  for (Text& line : action.GetClass().Lines(kind)) lines.Add(std::move(line));
}

}  // namespace

void TPMAction::GetPropertyAlias(TStrings& alias) const {
  alias.Clear();
  AddDescribedLines(alias, *this, ClassLines::Captions);
  const int own = int(CountOfCommonLines(ClassLines::Captions));
  const Text heading = Concat({u"[", GetActionName(), u"]"});
  const bool classHasIt = own < alias.GetCount() && alias[own] == heading;
  if (!classHasIt) alias.Insert(own, heading);
}

void TPMAction::GetPropertyHelp(TStrings& help) const { AddDescribedLines(help, *this, ClassLines::Help); }

void TPMAction::GetHiddenProperties(TStrings& properties) const {
  auto isOffered = [&](TextView name) {
    return (GetCanIgnoreFailure() && SameText(name, u"IgnoreFailure")) ||
           (CanImpersonateUser() && IsOneOf(name, {u"ImpersonateUser", u"ImpersonateUsername",
                                                   u"ImpersonatePassword", u"ImpersonateUseNetCredOnly"}));
  };
  auto names = GetClass().Lines(ClassLines::Hidden);
  size_t common = CountOfCommonLines(ClassLines::Hidden);  // what a class hides itself stays hidden
  for (size_t i = 0; i < names.size(); i++)
    if (i >= common || !isOffered(names[i])) properties.Add(names[i]);
}

void TPMAction::GetReadOnlyProperties(TStrings& properties) const {
  AddDescribedLines(properties, *this, ClassLines::ReadOnly);
}

void TPMAction::GetNonSearchProperties(TStrings& properties) const {
  AddDescribedLines(properties, *this, ClassLines::NotSearched);
}

bool TPMAction::ShowInCodeComplete(const Property& property) const {
  const Text& type = property.Type().Name;
  return type != u"TBuildScript" &&
         !IsOneOf(property.Name(), {u"NodeCollapsed", u"ActionTypeID", u"IsAction", u"Enabled"}) &&
         ShowInCodeCompleteEx(type, property.Name());
}

}  // namespace Orvane
