#include "Core/ProjectObjects/ListObject.h"

#include "Core/ProjectObjects/ProjectObjectDesignService.h"
#include "Runtime/Exceptions.h"

namespace Orvane {

void TPMListObject::Describe(ClassBuilder<TPMListObject>& c) {
  c.Base<TProjectObject>().StoredAs(u"tpmlistobject");
  c.Published(u"ListType", &TPMListObject::GetListType, &TPMListObject::SetListType);
  c.Help({u"ListType=Of a queue, the oldest item is the next; of a stack, the latest"});
}

void TPMListObject::Push(const TExpanded& value) {
  if (value.empty()) return;
  std::lock_guard lock(FLock);
  if (FListType == TPMListType::ltQueue) FItems.push_back(value);
  else FItems.push_front(value);
}

void TPMListObject::Push(const std::vector<TExpanded>& values) {
  for (const TExpanded& value : values) Push(value);
}

std::optional<TExpanded> TPMListObject::TryPop() {
  std::lock_guard lock(FLock);
  if (FItems.empty()) return std::nullopt;
  TExpanded head = std::move(FItems.front());
  FItems.pop_front();
  return head;
}

TExpanded TPMListObject::Pop() {
  auto head = TryPop();
  if (!head) throw Exception(u"No items in the list.");
  return std::move(*head);
}

TExpanded TPMListObject::Peek() const {
  std::lock_guard lock(FLock);
  if (FItems.empty()) throw Exception(u"No items in the list");
  return FItems.front();
}

void TPMListObject::Insert(const TExpanded& value, int32_t index) {
  if (value.empty()) return;
  std::lock_guard lock(FLock);
  if (index < 0 || size_t(index) > FItems.size()) throw EListError(u"There is no such place in the list");
  FItems.insert(FItems.begin() + index, value);
}

void TPMListObject::ClearList() {
  std::lock_guard lock(FLock);
  FItems.clear();
}

int32_t TPMListObject::GetCount() const {
  std::lock_guard lock(FLock);
  return int32_t(FItems.size());
}

std::vector<TExpanded> TPMListObject::GetListItems() const {
  std::lock_guard lock(FLock);
  return {FItems.begin(), FItems.end()};
}

Ref<TPMListList> ListsOfDesigner(TextView typeNames) {
  auto designer = PMProjectObjectDesignServices();
  if (!designer) return Make<TPMListList>();
  return Make<TPMListList>(designer->GetObjectList(Text(cListCategory))->GetObjects(), typeNames);
}

}  // namespace Orvane
