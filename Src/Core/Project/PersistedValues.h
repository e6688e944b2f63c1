#pragma once

#include "Core/Utils/Xml/XmlTextWriter.h"
#include "Runtime/NameMap.h"
#include "Runtime/Xml.h"

#include <mutex>

namespace Orvane {

// Named values, each of an owner: what an action or a property set keeps between runs. Any thread may
// use them.
class PersistedValues {
public:
  using Values = std::vector<std::pair<Text, Text>>;
  using Table = SortedNameMap<Values>;  // by owner

  void Set(const Text& owner, const Text& name, const Text& value);
  Text Get(TextView owner, TextView name) const;
  bool Has(TextView owner) const;
  std::vector<Text> NamesOf(TextView owner) const;  // in the order in which they came
  void Clear(TextView owner);  // and what is kept for "OWNER/PART"
  Table GetAll() const;
  // Changes the table in one step for all who read it.
  template <class Work> void Edit(Work work) {
    std::lock_guard lock(FLock);
    work(FValues);
  }

  // In XML an owner is an element, with its own name in an attribute, that has an element for each value.
  void Read(const std::vector<TXmlNode>& owners, TextView attribute);
  static void Write(const Table& table, XmlTextWriter& xml, TextView element, TextView attribute);

private:
  mutable std::mutex FLock;  // guards the table
  Table FValues;
};

}  // namespace Orvane
