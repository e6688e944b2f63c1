#include "Runtime/Environment.h"

#include "Runtime/Exceptions.h"

#include <algorithm>
#include <mutex>
#include <unistd.h>

namespace Orvane::Environment {
namespace {

struct EnvironmentTable {
  EnvironmentTable() {
    for (char** entry = environ; entry && *entry; entry++) {
      BytesView line = *entry;
      size_t sign = line.find('=');
      if (sign != BytesView::npos) Entries.emplace_back(FromUtf8(line.substr(0, sign)), FromUtf8(line.substr(sign + 1)));
    }
  }
  auto Find(TextView name) {
    auto exact = std::ranges::find_if(Entries, [&](auto& entry) { return entry.first == name; });
    if (exact != Entries.end()) return exact;
    return std::ranges::find_if(Entries, [&](auto& entry) { return SameText(entry.first, name); });
  }

  std::mutex Lock;  // guards the entries
  std::vector<std::pair<Text, Text>> Entries;
};

EnvironmentTable& Variables() {
  static auto& table = *new EnvironmentTable;
  return table;
}

}  // namespace

bool Has(TextView name) {
  std::lock_guard lock(Variables().Lock);
  return Variables().Find(name) != Variables().Entries.end();
}

Text Get(TextView name) {
  std::lock_guard lock(Variables().Lock);
  auto found = Variables().Find(name);
  return found == Variables().Entries.end() ? Text() : found->second;
}

void Set(TextView name, TextView value) {
  if (name.empty() || name.find_first_of(TextView(u"=\0", 2)) != TextView::npos || value.find(u'\0') != TextView::npos)
    throw EArgumentException(Concat({u"\"", name, u"\" cannot be an environment variable"}));
  std::lock_guard lock(Variables().Lock);
  auto found = Variables().Find(name);
  if (found == Variables().Entries.end()) Variables().Entries.emplace_back(name, value);
  else found->second = value;
}

void Remove(TextView name) {
  std::lock_guard lock(Variables().Lock);
  auto found = Variables().Find(name);
  if (found != Variables().Entries.end()) Variables().Entries.erase(found);
}

std::vector<std::pair<Text, Text>> List() {
  std::lock_guard lock(Variables().Lock);
  return Variables().Entries;
}

}  // namespace Orvane::Environment
