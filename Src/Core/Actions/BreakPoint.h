#pragma once

#include "Core/Actions/ActionScript.h"

namespace Orvane {

// Stops a run before its action.
class TActionBreakPoint : public TObject {
public:
  TActionBreakPoint() { FScript.SetName(u"breakpoint"); }
  static void Describe(ClassBuilder<TActionBreakPoint>& c);

  const Text& GetActionID() const { return FActionID; }
  void SetActionID(const Text& value) { FActionID = value; }
  bool GetEnabled() const { return FEnabled; }
  void SetEnabled(bool value) { FEnabled = value; }
  Text GetCondition() const { return FScript.GetScript(); }
  void SetCondition(const Text& value) { FScript.SetScript(value); }
  Text GetConditionLang() const { return FScript.GetScriptLanguage(); }
  void SetConditionLang(const Text& value) { FScript.SetScriptLanguage(value); }
  uint32_t GetPassCount() const { return FPassCount; }  // the hit from which on it holds; 0: each does
  void SetPassCount(uint32_t value) { FPassCount = value; }
  uint32_t GetHitCount() const { return FHitCount; }
  void Reset() { FHitCount = 0; }

  // For a copy of the action: it has no action ID yet.
  Ref<TActionBreakPoint> Clone() const;

  // Counts a hit, and answers whether the run stops at it. `holds` evaluates the condition, if there is one.
  bool Evaluate(const std::function<bool(TBuildScript& condition)>& holds);

private:
  TBuildScript FScript;
  bool FEnabled = true;
  uint32_t FPassCount = 0, FHitCount = 0;
  Text FActionID;
};

// It shares the breakpoints with their actions.
class TActionBreakPointList : public TObject {
public:
  int32_t GetCount() const { return int32_t(FBreakPoints.size()); }
  const Ref<TActionBreakPoint>& GetByIndex(int32_t index) const { return FBreakPoints.at(size_t(index)); }
  Ref<TActionBreakPoint> GetByAction(const TPMAction& action) const;  // null when it has none
  int32_t IndexOf(const TActionBreakPoint& breakPoint) const;         // -1 when it isn't here

  Ref<TActionBreakPoint> AddNewBreakPoint();
  void Add(const Ref<TActionBreakPoint>& breakPoint) { FBreakPoints.push_back(breakPoint); }
  void AddList(const TActionBreakPointList& list);
  void Insert(const Ref<TActionBreakPoint>& breakPoint, int32_t index);
  void Remove(const TActionBreakPoint& breakPoint);
  void Clear() { FBreakPoints.clear(); }

private:
  std::vector<Ref<TActionBreakPoint>> FBreakPoints;
};

}  // namespace Orvane
