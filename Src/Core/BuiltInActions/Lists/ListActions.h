#pragma once

#include "Core/BuiltInActions/Objects/ObjectActions.h"
#include "Core/ProjectObjects/ListObject.h"

namespace Orvane {

// Brings a queue or a stack along, and empties it when it runs.
class TPMListDefineAction : public TObjectDefineAction {
public:
  static void Describe(ClassBuilder<TPMListDefineAction>& c);
  Text GetFormattedDescription() const override;

  TPMListDefineAction() : TObjectDefineAction(cLists) {}

protected:
  void Define() override;
  Ref<TProjectObject> NewObject() const override { return Make<TPMListObject>(); }

private:
  Ref<TPMListObject> GetList() const { return Cast<TPMListObject>(GetObject()); }
};

class TListBaseAction : public TObjectUseAction {
public:
  static void Describe(ClassBuilder<TListBaseAction>& c);
  TListBaseAction() : TObjectUseAction(cLists) {}
  Text GetFormattedDescription() const override;  // "Push items on Queue [Files]"

protected:
  virtual bool DoListOperation(TPMListObject& list) = 0;
  virtual TextView GetActionVerb() const = 0;

  bool DoOperation(TProjectObject& object) override {
    return DoListOperation(static_cast<TPMListObject&>(object));
  }
  Ref<TPMListObject> FindList() const { return Cast<TPMListObject>(FindObject()); }
  TextView GetListTypeText() const;  // "Queue", "Stack"; "List" where there is none
  TExpanded ExpandIf(bool expands, TextView setting, const TExpanded& text) const;
  void SaveTo(const TVariableName& variable, const TExpanded& value) {
    if (!variable.empty()) SetVariable(variable, value);
  }
};

class TPMListLogItemsAction : public TListBaseAction {
public:
  static void Describe(ClassBuilder<TPMListLogItemsAction>& c);

protected:
  bool DoListOperation(TPMListObject& list) override;
  TextView GetActionVerb() const override { return u"Log items on"; }
  Text GetComplaint() const override { return Concat({GetListTypeText(), u" operation failed"}); }
};

class TPMListPushAction : public TListBaseAction {
public:
  static void Describe(ClassBuilder<TPMListPushAction>& c);

protected:
  bool DoListOperation(TPMListObject& list) override;
  TextView GetActionVerb() const override { return u"Push items on"; }
  Text GetComplaint() const override { return u"Push operation failed"; }

private:
  Text FItem;
  bool FExpandVars = true, FAddMultipleItems = false;
};

// In a branch beside others it may wait for an item.
class TPMListPopAction : public TListBaseAction {
public:
  static void Describe(ClassBuilder<TPMListPopAction>& c);
  bool Execute() override;

protected:
  bool DoListOperation(TPMListObject& list) override;
  TextView GetActionVerb() const override { return u"Pop item from"; }
  Text GetComplaint() const override { return u"Pop operation failed"; }

private:
  TVariableName FSaveToVariable;
  bool FExpandVars = false;
  bool FHasToWait = false;  // while the list is empty, instead of failing
  uint32_t FWaitTime = 0;  // in seconds
};

class TPMListPeekAction : public TListBaseAction {
public:
  static void Describe(ClassBuilder<TPMListPeekAction>& c);

protected:
  bool DoListOperation(TPMListObject& list) override;
  TextView GetActionVerb() const override { return u"Peek item from"; }
  Text GetComplaint() const override { return u"Peek operation failed"; }

private:
  TVariableName FSaveToVariable;
  bool FExpandVars = false;
};

class TPMListGetCountAction : public TListBaseAction {
public:
  static void Describe(ClassBuilder<TPMListGetCountAction>& c);

protected:
  bool DoListOperation(TPMListObject& list) override;
  TextView GetActionVerb() const override { return u"Count items on"; }
  Text GetComplaint() const override { return u"Get count operation failed"; }

private:
  TVariableName FSaveToVariable;
};

class TPMListInsertAction : public TListBaseAction {
public:
  static void Describe(ClassBuilder<TPMListInsertAction>& c);

protected:
  bool DoListOperation(TPMListObject& list) override;
  TextView GetActionVerb() const override { return u"Insert item into"; }
  Text GetComplaint() const override { return u"Insert operation failed"; }

private:
  Text FItem, FIndex;
  bool FExpandVars = false;
};

enum class TListEmptyFailCondition { lfFailIfEmpty, lfFailIfNotEmpty, lfDontFail };
inline void Describe(EnumBuilder<TListEmptyFailCondition>& e) {
  e.Members(u"lfFailIfEmpty lfFailIfNotEmpty lfDontFail");
}

class TPMListIsEmptyAction : public TListBaseAction {
public:
  static void Describe(ClassBuilder<TPMListIsEmptyAction>& c);

protected:
  bool DoListOperation(TPMListObject& list) override;
  TextView GetActionVerb() const override { return u"Check emptiness of"; }
  Text GetComplaint() const override { return Concat({GetListTypeText(), u" is Empty operation failed"}); }

private:
  TVariableName FSaveToVariable;
  TListEmptyFailCondition FFailIfCondition = TListEmptyFailCondition::lfFailIfEmpty;
};

class TPMListClearAction : public TListBaseAction {
public:
  static void Describe(ClassBuilder<TPMListClearAction>& c);

protected:
  bool DoListOperation(TPMListObject& list) override;
  TextView GetActionVerb() const override { return u"Clear"; }
  Text GetComplaint() const override { return Concat({u"Clear ", GetListTypeText(), u" failed"}); }
};

enum class TListContainsFailCondition { lcFailIfContains, lcFailIfNotContains, lcDontFail };
inline void Describe(EnumBuilder<TListContainsFailCondition>& e) {
  e.Members(u"lcFailIfContains lcFailIfNotContains lcDontFail");
}

class TPMListContainsAction : public TListBaseAction {
public:
  static void Describe(ClassBuilder<TPMListContainsAction>& c);
  Text GetFormattedDescription() const override;

protected:
  bool DoListOperation(TPMListObject& list) override;
  TextView GetActionVerb() const override { return u"Contains"; }
  Text GetComplaint() const override {
    return Concat({GetListTypeText(), u" contains : ", FContainsValue, u" failed"});
  }

private:
  TVariableName FSaveToVariable;
  Text FContainsValue;
  TListContainsFailCondition FFailIfCondition = TListContainsFailCondition::lcFailIfContains;
};

}  // namespace Orvane
