#include "Core/BuiltInActions/Lists/ListActions.h"

#include "Core/Actions/ActionContext.h"
#include "Core/Actions/Complaints.h"
#include "Core/ProjectObjects/FileSets/NamesInLists.h"
#include "Runtime/LineBreaks.h"
#include "Runtime/Numbers.h"

#include <algorithm>

namespace Orvane {
namespace {

constexpr TextView ListHelpPage = u"Plugins\\StackAndQueues.html";

// As much of an item as belongs into one line of the log.
Text ShortItem(const TExpanded& item) {
  const Text text = TSecretsInSight::Hide(item.Shown());
  const Text start = text.size() > 20 ? text.substr(0, 20) + u"..." : text;
  return ReplaceAll(ReplaceAll(start, u"\r", u" "), u"\n", u"");
}

}  // namespace

// ---- Define ----

void TPMListDefineAction::Describe(ClassBuilder<TPMListDefineAction>& c) {
  using T = TPMListDefineAction;
  c.Base<TObjectDefineAction>().StoredAs(u"action.stack-queue.define").Title(u"Stack/Queue define");
  c.HelpPage(7000, ListHelpPage);
  c.Published(u"ListName", &T::GetObjectName, &T::SetObjectName);
  // These two properties are only read: the list itself knows its kind.
  auto isA = [](TPMListType type) {
    return [type](const T& action) { return action.GetList() && action.GetList()->GetListType() == type; };
  };
  auto makeIt = [](TPMListType type, TPMListType other) {
    return [=](T& action, bool value) {
      if (auto list = Cast<TPMListObject>(action.GetObjectToEdit())) list->SetListType(value ? type : other);
    };
  };
  using enum TPMListType;
  c.Computed<bool>(u"IsQueue", isA(ltQueue), makeIt(ltQueue, ltStack)).NotStored();
  c.Computed<bool>(u"IsStack", isA(ltStack), makeIt(ltStack, ltQueue)).NotStored();
  c.Help({u"ListName=The name of the list. Use this name in other actions. The action needs a "
          u"tpmlistobject"});
}

Text TPMListDefineAction::GetFormattedDescription() const {
  auto list = GetList();
  if (!list) return Concat({GetActionName(), u" [ ", GetObjectName(), u" ]"});
  return Concat({u"Define ", LowerAscii(list->GetListTypeText()), u" [", GetObjectName(), u"]"});
}

void TPMListDefineAction::Define() {
  GetList()->ClearList();
  LogInfo(GetList()->GetListTypeText(), u" [", GetObjectName(), u"] defined");
}

// ---- What the others have in common ----

void TListBaseAction::Describe(ClassBuilder<TListBaseAction>& c) {
  c.Base<TObjectUseAction>().Published(u"ListName", &TListBaseAction::FObjectName);
  c.Help({u"ListName=The name of the stack or queue"});
}

TextView TListBaseAction::GetListTypeText() const {
  auto list = FindList();
  return list ? list->GetListTypeText() : cLists.What;
}

Text TListBaseAction::GetFormattedDescription() const {
  if (!FindList()) return GetActionName();
  return Concat({GetActionVerb(), u" ", GetListTypeText(), u" [", FObjectName, u"]"});
}

TExpanded TListBaseAction::ExpandIf(bool expands, TextView setting, const TExpanded& text) const {
  if (!expands || text.IsLiteral) return text;
  TExpanded expanded = Expand(setting, text.Value);
  if (text.IsSecret()) expanded.Masked = cHiddenSecret;
  return expanded;
}

// ---- The operations ----

void TPMListLogItemsAction::Describe(ClassBuilder<TPMListLogItemsAction>& c) {
  c.Base<TListBaseAction>().StoredAs(u"action.stack-queue.logitems").Title(u"Stack/Queue Log Items");
  c.HelpPage(7090, ListHelpPage);
}

bool TPMListLogItemsAction::DoListOperation(TPMListObject& list) {
  std::vector<Text> items;
  for (const TExpanded& item : list.GetListItems()) items.push_back(item.Shown());
  LogInfo(Join(items, CrLf));
  return true;
}

void TPMListPushAction::Describe(ClassBuilder<TPMListPushAction>& c) {
  c.Base<TListBaseAction>().StoredAs(u"action.stack-queue.push").Title(u"Stack/Queue Push Item");
  c.HelpPage(7010, ListHelpPage);
  c.Published(u"Item", &TPMListPushAction::FItem);
  c.Published(u"ExpandVars", &TPMListPushAction::FExpandVars).Default();
  c.Published(u"AddMultipleItems", &TPMListPushAction::FAddMultipleItems).Default();
  c.Help({u"Item=The text to add",
          u"ExpandVars=References in it count",
          u"AddMultipleItems=Each line is an item of its own"});
}

bool TPMListPushAction::DoListOperation(TPMListObject& list) {
  const TExpanded item = ExpandIf(FExpandVars, u"Item to push", TExpanded(FItem));
  if (item.empty()) return true;
  if (!FAddMultipleItems) {
    list.Push(item);
    LogInfo(u"Pushed: ", ShortItem(item));
    return true;
  }
  TryOrFail({}, item, [&] { RefuseNameOfSeveralLines(item); });
  std::vector<TExpanded> lines;
  for (TextView line : SplitLines(item.Value)) lines.push_back(item.With(Text(line)));
  list.Push(lines);
  LogInfo(u"Pushed: ", UIntToText(lines.size()), u" items");
  return true;
}

void TPMListPopAction::Describe(ClassBuilder<TPMListPopAction>& c) {
  c.Base<TListBaseAction>().StoredAs(u"action.stack-queue.pop").Title(u"Stack/Queue Pop");
  c.HelpPage(7020, ListHelpPage);
  c.Published(u"SaveToVariable", &TPMListPopAction::FSaveToVariable);
  c.Published(u"ExpandVars", &TPMListPopAction::FExpandVars).Default();
  c.Published(u"WaitTime", &TPMListPopAction::FWaitTime).Default();
  c.Help({u"SaveToVariable=The variable that gets the item",
          u"ExpandVars=References in it count",
          u"WaitTime=How long to wait for an item (in s), in a branch of an ASync Action Group"});
}

// Other actions must be able to fill the list meanwhile, so the wait locks it only to look into it.
bool TPMListPopAction::Execute() {
  const bool waits = FWaitTime > 0 && GetActionContext()->GetIsAsync();
  for (int64_t left = waits ? int64_t(FWaitTime) * 1000 : 0; left > 0; left -= 10) {
    FHasToWait = true;
    const bool result = TListBaseAction::Execute();
    if (!FHasToWait) return result;
    if (!Sleep(10)) Fail(u"Stopped.");
  }
  FHasToWait = false;
  if (!waits) return TListBaseAction::Execute();
  LogError(GetComplaint());
  Fail(u"Timeout occured while waiting on the list");
}

bool TPMListPopAction::DoListOperation(TPMListObject& list) {
  if (!FSaveToVariable.empty() && !IsVariableDefined(FSaveToVariable))  // or the item would be lost
    Fail(u"Variable not defined: ", FSaveToVariable);
  const auto taken = list.TryPop();
  if (!taken && FHasToWait) return true;
  FHasToWait = false;
  if (!taken) throw Exception(u"No items in the list.");
  const TExpanded& head = *taken;
  try {
    const TExpanded item = ExpandIf(FExpandVars, u"Popped value", head);
    SaveTo(FSaveToVariable, item);
    LogInfo(u"Item popped: ", item);
    return true;
  } catch (...) {
    list.Insert(head, 0);  // another try shall find it, and not the next one
    throw;
  }
}

void TPMListPeekAction::Describe(ClassBuilder<TPMListPeekAction>& c) {
  c.Base<TListBaseAction>().StoredAs(u"action.stack-queue.peek").Title(u"Stack/Queue Peek");
  c.HelpPage(7030, ListHelpPage);
  c.Published(u"SaveToVariable", &TPMListPeekAction::FSaveToVariable);
  c.Published(u"ExpandVars", &TPMListPeekAction::FExpandVars).Default();
  c.Help({u"SaveToVariable=The variable that gets the item",
          u"ExpandVars=References in it count"});
}

bool TPMListPeekAction::DoListOperation(TPMListObject& list) {
  const TExpanded item = ExpandIf(FExpandVars, u"Peeked value", list.Peek());
  LogInfo(u"Item peeked: ", item);
  SaveTo(FSaveToVariable, item);
  return true;
}

void TPMListGetCountAction::Describe(ClassBuilder<TPMListGetCountAction>& c) {
  c.Base<TListBaseAction>().StoredAs(u"action.stack-queue.count").Title(u"Stack/Queue get Count");
  c.HelpPage(7050, ListHelpPage);
  c.Published(u"SaveToVariable", &TPMListGetCountAction::FSaveToVariable);
  c.Help({u"SaveToVariable=The variable that gets the number"});
}

bool TPMListGetCountAction::DoListOperation(TPMListObject& list) {
  const Text count = IntToText(list.GetCount());
  LogInfo(u"Items in ", list.GetListTypeText(), u": ", count);
  SaveTo(FSaveToVariable, TExpanded(count));
  return true;
}

void TPMListInsertAction::Describe(ClassBuilder<TPMListInsertAction>& c) {
  c.Base<TListBaseAction>().StoredAs(u"action.stack-queue.insert").Title(u"Stack/Queue Insert item");
  c.HelpPage(7040, ListHelpPage);
  c.Published(u"Item", &TPMListInsertAction::FItem);
  c.Published(u"Index", &TPMListInsertAction::FIndex);
  c.Published(u"ExpandVars", &TPMListInsertAction::FExpandVars).Default();
  c.Help({u"Item=The text to add",
          u"Index=Its place, from 0",
          u"ExpandVars=References in it count"});
}

bool TPMListInsertAction::DoListOperation(TPMListObject& list) {
  const TExpanded item = ExpandIf(FExpandVars, u"Item to insert", TExpanded(FItem));
  const auto index = TryInt32(ExpandRequired(u"Index to insert", FIndex).Value);
  if (!index) Fail(u"Invalid index: ", FIndex);
  if (item.empty()) return true;
  list.Insert(item, *index);
  LogInfo(u"Added (at index ", IntToText(*index), u"): ", item);
  return true;
}

void TPMListIsEmptyAction::Describe(ClassBuilder<TPMListIsEmptyAction>& c) {
  c.Base<TListBaseAction>().StoredAs(u"action.stack-queue.isempty").Title(u"Stack/Queue is Empty");
  c.HelpPage(7060, ListHelpPage);
  c.Published(u"SaveToVariable", &TPMListIsEmptyAction::FSaveToVariable);
  c.Published(u"FailIfCondition", &TPMListIsEmptyAction::FFailIfCondition).Default();
  c.Help({u"SaveToVariable=The variable that gets True or False",
          u"FailIfCondition=When the action fails"});
}

bool TPMListIsEmptyAction::DoListOperation(TPMListObject& list) {
  using enum TListEmptyFailCondition;
  const bool isEmpty = list.IsEmpty();
  const Text message = Concat({list.GetListTypeText(), isEmpty ? u" is empty" : u" is not empty"});
  if (!FSaveToVariable.empty()) SetVariable(FSaveToVariable, isEmpty);
  if (FFailIfCondition == (isEmpty ? lfFailIfEmpty : lfFailIfNotEmpty)) Fail(message);
  LogInfo(message);
  return true;
}

void TPMListClearAction::Describe(ClassBuilder<TPMListClearAction>& c) {
  c.Base<TListBaseAction>().StoredAs(u"action.stack-queue.clear").Title(u"Stack/Queue Clear");
  c.HelpPage(7070, ListHelpPage);
}

bool TPMListClearAction::DoListOperation(TPMListObject& list) {
  list.ClearList();
  LogInfo(list.GetListTypeText(), u" cleared");
  return true;
}

void TPMListContainsAction::Describe(ClassBuilder<TPMListContainsAction>& c) {
  c.Base<TListBaseAction>().StoredAs(u"action.stack-queue.contains").Title(u"Stack/Queue Contains");
  c.HelpPage(-1, ListHelpPage);
  c.Published(u"SaveToVariable", &TPMListContainsAction::FSaveToVariable);
  c.Published(u"ContainsValue", &TPMListContainsAction::FContainsValue);
  c.Published(u"FailIfCondition", &TPMListContainsAction::FFailIfCondition).Default();
  c.Help({u"SaveToVariable=The variable that gets True or False",
          u"ContainsValue=The item to look for",
          u"FailIfCondition=When the action fails"});
}

Text TPMListContainsAction::GetFormattedDescription() const {
  auto list = FindList();
  if (!list) return GetActionName();
  return Concat({list->GetListTypeText(), u" ", GetActionVerb(), u" [", FObjectName, u"]"});
}

bool TPMListContainsAction::DoListOperation(TPMListObject& list) {
  using enum TListContainsFailCondition;
  const TExpanded value = ExpandText(FContainsValue);
  const auto items = list.GetListItems();
  const bool contains = std::ranges::any_of(items, [&](auto& item) {  // the output of a program ends in a line break
    return SameText(WithoutLastLineBreaks(item.Value), WithoutLastLineBreaks(value.Value));
  });
  if (!FSaveToVariable.empty()) SetVariable(FSaveToVariable, contains);
  const bool fails = FFailIfCondition == (contains ? lcFailIfContains : lcFailIfNotContains);
  const Text message =
      ShownTexts(list.GetListTypeText(), contains ? u" contains : " : u" does not contain : ", value);
  if (fails) Fail(message);
  LogInfo(message);
  return true;
}

}  // namespace Orvane
