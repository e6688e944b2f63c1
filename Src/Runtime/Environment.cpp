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
      if (sign != BytesView::npos)
        Entries.emplace_back(FromUtf8(line.substr(0, sign)), FromUtf8(line.substr(sign + 1)));
    }
  }

  std::mutex Lock;  // guards the entries and their block
  Environment::Entries Entries;
  std::shared_ptr<const SystemStrings> Block;  // null after a change
};

EnvironmentTable& Variables() {
  static auto& table = *new EnvironmentTable;
  return table;
}

auto FindVariable(auto& entries, TextView name) {
  auto exact = std::ranges::find(entries, name, &Entries::value_type::first);
  if (exact != entries.end()) return exact;
  return std::ranges::find_if(entries, [&](auto& entry) { return SameText(entry.first, name); });
}

thread_local const TLayer* innermostLayer = nullptr;

}  // namespace

bool Has(TextView name) {
  std::lock_guard lock(Variables().Lock);
  return FindVariable(Variables().Entries, name) != Variables().Entries.end();
}

Text Get(TextView name) {
  std::lock_guard lock(Variables().Lock);
  return Get(Variables().Entries, name);
}

void Set(TextView name, TextView value) {
  std::lock_guard lock(Variables().Lock);
  Variables().Block = nullptr;
  Set(Variables().Entries, name, value);
}

void Remove(TextView name) {
  std::lock_guard lock(Variables().Lock);
  Variables().Block = nullptr;
  Remove(Variables().Entries, name);
}

Entries List() {
  std::lock_guard lock(Variables().Lock);
  return Variables().Entries;
}

// ---- Layers ----

TLayer::TLayer(TAddChanges addChanges, const TLayer* outer)
    : FAddChanges(std::move(addChanges)), FOuter(outer), FBefore(std::exchange(innermostLayer, this)) {}

TLayer::~TLayer() { innermostLayer = FBefore; }

const TLayer* TLayer::Innermost() { return innermostLayer; }

// The outermost first, so that those behind them win.
Entries TLayer::GetChanges() {
  std::vector<const TLayer*> layers;
  for (const TLayer* each = innermostLayer; each; each = each->FOuter) layers.push_back(each);
  Entries changes;
  for (; !layers.empty(); layers.pop_back())
    if (layers.back()->FAddChanges) layers.back()->FAddChanges(changes);
  return changes;
}

static Entries ListWith(const Entries& changes) {
  Entries entries = List();
  for (auto& [name, value] : changes) {
    if (value.empty()) Remove(entries, name);
    else Set(entries, name, value);
  }
  return entries;
}

Text GetForPrograms(TextView name) {
  const Entries changes = TLayer::GetChanges();
  return changes.empty() ? Get(name) : Get(ListWith(changes), name);
}

Entries ListForPrograms() { return ListWith(TLayer::GetChanges()); }

// ---- Blocks ----

std::shared_ptr<const SystemStrings> GetBlock() {
  if (const Entries changes = TLayer::GetChanges(); !changes.empty()) return MakeBlock(ListWith(changes));
  std::lock_guard lock(Variables().Lock);
  if (!Variables().Block) Variables().Block = MakeBlock(Variables().Entries);
  return Variables().Block;
}

std::shared_ptr<const SystemStrings> MakeBlock(const Entries& entries) {
  std::vector<Bytes> lines;
  for (auto& [name, value] : entries)
    lines.push_back(ToUtf8(Concat({name, u"=", ReplaceAll(value, CrLf, u"\n")})));  // as in arguments
  return std::make_shared<SystemStrings>(std::move(lines));
}

// ---- Lists ----

Text Get(const Entries& entries, TextView name) {
  auto found = FindVariable(entries, name);
  return found == entries.end() ? Text() : found->second;
}

void Set(Entries& entries, TextView name, TextView value) {
  if (name.empty() || name.find_first_of(TextView(u"=\0", 2)) != TextView::npos ||
      value.find(u'\0') != TextView::npos)
    throw EArgumentException(Concat({u"\"", name, u"\" cannot be an environment variable"}));
  auto found = FindVariable(entries, name);
  if (found == entries.end()) entries.emplace_back(name, value);
  else found->second = value;
}

void Remove(Entries& entries, TextView name) {
  auto found = FindVariable(entries, name);
  if (found != entries.end()) entries.erase(found);
}

}  // namespace Orvane::Environment
