#pragma once

#include "Core/BuildContext/HalyardContextNode.h"
#include "Runtime/Exceptions.h"
#include "Runtime/Numbers.h"

namespace Orvane {

// The elements of one name in a part of the context file. Scripts read `Count`, and an element by its number.
template <class T>
class THalyardContextList : public TPMInterfacedDispatchWrapper {
public:
  static void Describe(ClassBuilder<THalyardContextList>& c) {
    c.Public(u"Count", &THalyardContextList::GetCount);
    c.Method(u"Item", &THalyardContextList::GetExisting);
  }

  THalyardContextList(const TXmlNode& list, TextView elementName) {
    for (const TXmlNode& element : list.Elements(elementName)) FItems.push_back(Make<T>(element));
  }

  int32_t GetCount() const { return int32_t(FItems.size()); }
  Ref<T> GetItem(int index) const {  // nothing outside the list
    return size_t(index) < FItems.size() ? FItems[size_t(index)] : nullptr;
  }

  int GetIDOfName(TextView name) override {
    int id = TPMInterfacedDispatchWrapper::GetIDOfName(name);
    if (id != UnknownName) return id;
    if (auto number = TryInt(name))
      return FirstItemID + (*number >= 0 && *number < GetCount() ? int(*number) : GetCount());
    int index = IndexOfMember(name);
    return index < 0 ? UnknownName : FirstItemID + index;
  }
  ScriptMember KindOf(int id) override {
    return id < FirstItemID ? TPMInterfacedDispatchWrapper::KindOf(id) : ScriptMember::Value;
  }
  Variant Invoke(int id, std::span<const Variant> arguments) override {
    if (id < FirstItemID) return TPMInterfacedDispatchWrapper::Invoke(id, arguments);
    return GetExisting(id - FirstItemID);
  }

protected:
  TextView GetDefaultMember() const override { return u"Item"; }
  virtual int IndexOfMember(TextView) const { return -1; }  // for scripts that name an element
  // The last element of that name; -1 if there is none.
  int IndexOfName(Text (T::*getName)() const, TextView name) const {
    int index = GetCount() - 1;
    while (index >= 0 && !SameText((*FItems[size_t(index)].*getName)(), name)) index--;
    return index;
  }

private:
  Ref<T> GetExisting(int index) const {
    if (Ref<T> item = GetItem(index)) return item;
    throw EListError(u"There is no element of that number");
  }

  static constexpr int FirstItemID = 500;  // behind the members that are described
  std::vector<Ref<T>> FItems;
};

}  // namespace Orvane
