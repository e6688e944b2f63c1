#include "Runtime/IniDocument.h"

#include "Runtime/Exceptions.h"
#include "Runtime/FileMutex.h"
#include "Runtime/FileSystem.h"
#include "Runtime/LineBreaks.h"
#include "Runtime/Numbers.h"

#include <algorithm>
#include <mutex>
#include <optional>
#include <utility>

namespace Orvane {
namespace {

bool IsIniHeader(TextView line) { return Trim(line).starts_with(u'['); }

TextView WithoutQuotes(TextView value) {
  bool quoted = value.size() >= 2 && value.front() == value.back() && (value[0] == u'"' || value[0] == u'\'');
  return quoted ? value.substr(1, value.size() - 2) : value;
}

bool HasLineBreak(TextView text) { return text.find_first_of(CrLf) != TextView::npos; }

void CheckIniName(TextView name, bool readsBack) {
  if (readsBack && !HasLineBreak(name)) return;
  throw EArgumentException(Concat({u"An ini file can't hold the name ", name}));
}

}  // namespace

IniDocument::Line::Line(Text content) : Content(std::move(content)) {
  if (TrimLeft(Content).starts_with(u';')) return;
  Sign = Content.find(u'=');
  if (IsValue()) ValueStart = Content.size() - TrimLeft(TextView(Content).substr(Sign + 1)).size();
}

Text IniDocument::Line::Value() const {
  return Text(WithoutQuotes(Written()));
}

IniDocument::Section::Section(Text header) : Header(std::move(header)) {
  TextView name = Trim(Header).substr(1);
  Name = Trim(name.substr(0, name.find(u']')));
}

IniDocument::IniDocument(BytesView content) {
  const TEncoding& encoding = TEncoding::Detect(content);
  if (&encoding != &TEncoding::Ascii()) FEncoding = &encoding;  // an ASCII file may get other letters
  FHasPreamble = TEncoding::OfPreamble(content);
  if (FHasPreamble) content.remove_prefix(encoding.Preamble().size());

  Text text = encoding.GetString(content);
  if (const TextView lineBreak = LineBreakOf(text); !lineBreak.empty()) FLineBreak = lineBreak;
  for (TextView line : SplitLines(text)) {
    if (IsIniHeader(line)) FSections.emplace_back(Text(line));
    else if (FSections.empty()) FHead.emplace_back(line);
    else FSections.back().Lines.emplace_back(Text(line));
  }
}

IniDocument IniDocument::Load(TextView path) {
  return FileSystem::FileExists(path) ? IniDocument(FileSystem::ReadFile(path)) : IniDocument();
}

Bytes IniDocument::ToBytes() const {
  auto forEachLine = [&](auto proc) {
    for (const Text& line : FHead) proc(line);
    for (const Section& section : FSections) {
      proc(section.Header);
      for (const Line& line : section.Lines) proc(line.Content);
    }
  };
  size_t length = 0;
  forEachLine([&](const Text& line) { length += line.size() + FLineBreak.size(); });
  Text text;
  text.reserve(length);
  forEachLine([&](const Text& line) { text.append(line).append(FLineBreak); });
  const TEncoding& utf8 = TEncoding::Utf8();
  const TEncoding& encoding = FEncoding == &utf8 || FEncoding->CanEncode(text) ? *FEncoding : utf8;
  return Bytes(FHasPreamble ? encoding.Preamble() : BytesView()) + encoding.GetBytes(text);
}

const IniDocument::Section* IniDocument::Find(TextView section) const {
  auto found = std::ranges::find_if(FSections, [&](auto& each) { return each.Is(section); });
  return found == FSections.end() ? nullptr : &*found;
}

const IniDocument::Line* IniDocument::Find(TextView section, TextView name) const {
  const Section* owner = Find(section);
  if (!owner) return nullptr;
  auto found = std::ranges::find_if(owner->Lines, [&](auto& line) { return line.Is(name); });
  return found == owner->Lines.end() ? nullptr : &*found;
}

Text IniDocument::ReadString(TextView section, TextView name, TextView fallback) const {
  const Line* line = Find(section, name);
  return line ? line->Value() : Text(fallback);
}

Text IniDocument::ReadWritten(TextView section, TextView name) const {
  const Line* line = Find(section, name);
  return line ? Text(line->Written()) : Text();
}

int64_t IniDocument::ReadInteger(TextView section, TextView name, int64_t fallback) const {
  Text value = ReadString(section, name);
  if (!StartsText(value, u"0x")) return TryInt(value).value_or(fallback);
  return int64_t(TryHex(value.substr(2)).value_or(uint64_t(fallback)));
}

bool IniDocument::ReadBool(TextView section, TextView name, bool fallback) const {
  return ReadInteger(section, name, fallback) != 0;
}

void IniDocument::ReadSections(TStrings& names) const {
  names.Clear();
  for (const Section& section : FSections) names.Add(section.Name);
}

void IniDocument::ReadSection(TextView section, TStrings& names) const {
  names.Clear();
  if (const Section* found = Find(section))
    for (const Line& line : found->Lines)
      if (line.IsValue()) names.Add(Text(line.Name()));
}

void IniDocument::ReadSectionValues(TextView section, TStrings& lines) const {
  lines.Clear();
  if (const Section* found = Find(section))
    for (const Line& line : found->Lines)
      if (line.IsValue()) lines.Add(Concat({line.Name(), u"=", line.Value()}));
}

IniDocument::Section& IniDocument::FindOrAdd(TextView section) {
  if (const Section* found = Find(section)) return const_cast<Section&>(*found);
  Section added(Concat({u"[", section, u"]"}));
  CheckIniName(section, added.Is(section));
  return FSections.emplace_back(std::move(added));
}

void IniDocument::WriteString(TextView section, TextView name, TextView value) {
  // What a program has put out ends with a line break, which is no part of the value.
  while (value.ends_with(u'\n') || value.ends_with(u'\r')) value.remove_suffix(1);
  Line added(Concat({name, u"=", value}));
  CheckIniName(name, added.Is(name) && !IsIniHeader(added.Content));
  if (HasLineBreak(value)) throw EArgumentException(Concat({u"An ini file can't hold the lines of ", name}));

  std::vector<Line>& lines = FindOrAdd(section).Lines;
  auto old = std::ranges::find_if(lines, [&](auto& line) { return line.Is(name); });
  if (old != lines.end()) {
    Line changed(Concat({TextView(old->Content).substr(0, old->ValueStart), value}));
    FIsChanged |= changed.Content != old->Content;
    *old = std::move(changed);
    return;
  }
  auto end = lines.end();  // before the blank lines that part it from the next section
  while (end != lines.begin() && Trim(end[-1].Content).empty()) --end;
  lines.insert(end, std::move(added));
  FIsChanged = true;
}

void IniDocument::DeleteKey(TextView section, TextView name) {
  if (Find(section) && std::erase_if(FindOrAdd(section).Lines, [&](auto& line) { return line.Is(name); }) > 0)
    FIsChanged = true;
}

void IniDocument::EraseSection(TextView section) {
  if (std::erase_if(FSections, [&](auto& each) { return each.Is(section); }) > 0) FIsChanged = true;
}

bool IniDocument::SetSaved(BytesView content) {
  FIsChanged = false;
  const TEncoding &utf8 = TEncoding::Utf8(), &found = TEncoding::Detect(content);
  return !content.empty() && FEncoding == &utf8 && (&found == &utf8 || &found == &TEncoding::Ascii());
}

namespace {

// The document that was saved last. Loops write one key at a time, and needn't read all the others anew. The
// file's whole content is compared, so that no change of other processes is missed.
class TLastIniDocument {
public:
  IniDocument Take(BytesView content) {
    {
      std::lock_guard lock(FLock);
      if (FDocument && FContent == content) return *std::exchange(FDocument, std::nullopt);
    }
    return IniDocument(content);
  }
  void Keep(Bytes content, IniDocument document) {
    std::lock_guard lock(FLock);
    std::swap(FContent, content);
    FDocument = std::move(document);
  }

private:
  std::mutex FLock;  // guards both
  Bytes FContent;
  std::optional<IniDocument> FDocument;
};

}  // namespace

void ChangeIniFile(TextView path, const std::function<void(IniDocument&)>& change) {
  const TFileMutex mutex(path);
  const Bytes before = FileSystem::FileExists(path) ? FileSystem::ReadFile(path) : Bytes();
  static auto& last = *new TLastIniDocument;
  IniDocument document = last.Take(before);
  change(document);
  Bytes after = document.IsChanged() ? document.ToBytes() : before;
  if (after != before) FileSystem::SaveQuickly(path, after);
  if (document.SetSaved(after)) last.Keep(std::move(after), std::move(document));
}

}  // namespace Orvane
