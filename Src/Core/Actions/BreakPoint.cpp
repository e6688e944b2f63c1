#include "Core/Actions/BreakPoint.h"

#include "Core/Actions/Action.h"

#include <algorithm>

namespace Orvane {

void TActionBreakPoint::Describe(ClassBuilder<TActionBreakPoint>& c) {
  c.Published(u"Enabled", &TActionBreakPoint::FEnabled);
  c.Published(u"Condition", &TActionBreakPoint::GetCondition, &TActionBreakPoint::SetCondition);
  c.Published(u"Language", &TActionBreakPoint::GetConditionLang, &TActionBreakPoint::SetConditionLang);
  c.Published(u"PassCount", &TActionBreakPoint::FPassCount);
  c.Published(u"ActionID", &TActionBreakPoint::FActionID);
}

Ref<TActionBreakPoint> TActionBreakPoint::Clone() const {
  auto clone = Make<TActionBreakPoint>();
  clone->SetCondition(GetCondition());
  clone->SetConditionLang(GetConditionLang());
  clone->FScript.SetName(FScript.GetName());
  clone->FEnabled = FEnabled;
  clone->FPassCount = FPassCount;
  clone->FHitCount = FHitCount;
  return clone;
}

bool TActionBreakPoint::Evaluate(const std::function<bool(TBuildScript&)>& holds) {
  FHitCount++;
  bool conditionHolds = FScript.GetScript().empty() || holds(FScript);
  return FPassCount ? FHitCount >= FPassCount : conditionHolds;
}

Ref<TActionBreakPoint> TActionBreakPointList::GetByAction(const TPMAction& action) const {
  if (FBreakPoints.empty()) return nullptr;  // the action may never need its ID
  Text id = action.GetObjectID();
  auto found = std::ranges::find_if(FBreakPoints, [&](auto& item) { return item->GetActionID() == id; });
  return found == FBreakPoints.end() ? nullptr : *found;
}

int32_t TActionBreakPointList::IndexOf(const TActionBreakPoint& breakPoint) const {
  auto found = std::ranges::find_if(FBreakPoints, [&](auto& item) { return item == &breakPoint; });
  return found == FBreakPoints.end() ? -1 : int32_t(found - FBreakPoints.begin());
}

Ref<TActionBreakPoint> TActionBreakPointList::AddNewBreakPoint() {
  return FBreakPoints.emplace_back(Make<TActionBreakPoint>());
}

void TActionBreakPointList::AddList(const TActionBreakPointList& list) {
  auto added = list.FBreakPoints;  // it may be this very list
  FBreakPoints.insert(FBreakPoints.end(), added.begin(), added.end());
}

void TActionBreakPointList::Insert(const Ref<TActionBreakPoint>& breakPoint, int32_t index) {
  FBreakPoints.insert(FBreakPoints.begin() + index, breakPoint);
}

void TActionBreakPointList::Remove(const TActionBreakPoint& breakPoint) {
  if (int32_t index = IndexOf(breakPoint); index >= 0) FBreakPoints.erase(FBreakPoints.begin() + index);
}

}  // namespace Orvane
