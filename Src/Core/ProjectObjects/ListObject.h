#pragma once

#include "Core/ProjectObjects/ObjectsOfKind.h"
#include "Core/ProjectObjects/ProjectObject.h"
#include "Core/Variables/Expanded.h"

#include <deque>
#include <mutex>

namespace Orvane {

inline constexpr TextView cListCategory = u"ListObject";

enum class TPMListType { ltQueue, ltStack };
inline void Describe(EnumBuilder<TPMListType>& e) { e.Members(u"ltQueue ltStack"); }

// A named queue or stack of texts, which actions of all branches fill and drain. The head is the next item to
// leave the list. Secret items stay secret.
class TPMListObject : public TProjectObject {
public:
  static void Describe(ClassBuilder<TPMListObject>& c);
  Text GetCategory() const override { return Text(cListCategory); }
  Text TypeName() const { return u"BaseList"; }
  void Reset() override { ClearList(); }

  TPMListType GetListType() const { return FListType; }
  void SetListType(TPMListType value) { FListType = value; }
  TextView GetListTypeText() const { return FListType == TPMListType::ltQueue ? u"Queue" : u"Stack"; }

  void Push(const TExpanded& value);  // not an empty one
  void Push(const std::vector<TExpanded>& values);
  std::optional<TExpanded> TryPop();
  TExpanded Pop();  // these raise when there is nothing
  TExpanded Peek() const;
  void Insert(const TExpanded& value, int32_t index);  // 0: at the head
  void ClearList();

  int32_t GetCount() const;
  bool IsEmpty() const { return GetCount() == 0; }
  std::vector<TExpanded> GetListItems() const;  // the head first

private:
  mutable std::mutex FLock;  // guards the items
  std::deque<TExpanded> FItems;
  std::atomic<TPMListType> FListType = TPMListType::ltQueue;
};

class TPMListList : public TObjectsOfKind<TPMListObject> {
public:
  using TObjectsOfKind::TObjectsOfKind;
};
// The lists of the project that is being edited, of the types named; none outside the designer.
Ref<TPMListList> ListsOfDesigner(TextView typeNames = {});

}  // namespace Orvane
