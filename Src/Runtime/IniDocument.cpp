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

IniDocument::Section::Section(Text header) : Header(std::move(header)) {}

TextView IniDocument::Section::Name() const {
  const TextView name = Trim(Header).substr(1);
  return Trim(name.substr(0, name.find(u']')));
}

IniDocument::IniDocument(BytesView content) {
  const TEncoding& encoding = TEncoding::Detect(content);
  if (&encoding != &TEncoding::Ascii()) FEncoding = &encoding;  // an ASCII file may get other letters
  FHasPreamble = TEncoding::OfPreamble(content);
  if (FHasPreamble) content.remove_prefix(encoding.Preamble().size());

  Text text = encoding.GetString(content);
  if (const TextView lineBreak = LineBreakOf(text); !lineBreak.empty()) FLineBreak = lineBreak;
  for (TextView line : SplitLines(text)) {
    if (IsIniHeader(line)) FSections.Add(Section(Text(line)));
    else if (FSections.IsEmpty()) FHead.emplace_back(line);
    else FSections.Last().Lines.Add(Line(Text(line)));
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
  return FSections.Find(Trim(section));
}

const IniDocument::Line* IniDocument::Find(TextView section, TextView name) const {
  const Section* owner = Find(section);
  return owner ? owner->Lines.Find(Trim(name)) : nullptr;
}

Text IniDocument::ReadString(TextView section, TextView name, TextView fallback) const {
  const Line* line = Find(section, name);
  return line ? line->Value() : Text(fallback);
}

Text IniDocument::ReadWritten(TextView section, TextView name) const {
  const Line* line = Find(section, name);
  return line ? Text(line->Written()) : Text();
}

bool IniDocument::GoesOnBelow(TextView section, TextView name) const {
  const Line* line = Find(section, name);
  if (!line || line == &*std::prev(Find(section)->Lines.end())) return false;
  const Text& below = (++line)->Content;
  const TextView text = TrimLeft(below);
  if (Trim(text).empty() || text.size() == below.size() || text[0] == u';' || text[0] == u'#') return false;
  // Lists of packages have items such as "name==1.2" and "name>=1.2".
  return !line->IsValue() || below.substr(line->Sign + 1).starts_with(u'=') ||
         (line->Sign > 0 && TextView(u"<>!~").find(below[line->Sign - 1]) != TextView::npos);
}

std::optional<int64_t> IniDocument::FindInteger(TextView section, TextView name) const {
  const Text value = ReadString(section, name);
  if (!StartsText(value, u"0x")) return TryInt(value);
  const auto number = TryHex(value.substr(2));
  return number ? std::optional(int64_t(*number)) : std::nullopt;
}

int64_t IniDocument::ReadInteger(TextView section, TextView name, int64_t fallback) const {
  return FindInteger(section, name).value_or(fallback);
}

bool IniDocument::ReadBool(TextView section, TextView name, bool fallback) const {
  return ReadInteger(section, name, fallback) != 0;
}

void IniDocument::ReadSections(TStrings& names) const {
  names.Clear();
  for (const Section& section : FSections) names.Add(Text(section.Name()));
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
  if (Section* found = FSections.Find(Trim(section))) return *found;
  Section added(Concat({u"[", section, u"]"}));
  CheckIniName(section, added.Is(Trim(section)));
  return FSections.Add(std::move(added));
}

void IniDocument::WriteString(TextView section, TextView name, TextView value) {
  // What a program has put out ends with a line break, which is no part of the value.
  while (value.ends_with(u'\n') || value.ends_with(u'\r')) value.remove_suffix(1);
  Line added(Concat({name, u"=", value}));
  CheckIniName(name, added.Is(Trim(name)) && !IsIniHeader(added.Content));
  if (HasLineBreak(value)) throw EArgumentException(Concat({u"An ini file can't hold the lines of ", name}));

  TNamedItems<Line>& lines = FindOrAdd(section).Lines;
  if (Line* old = lines.Find(Trim(name))) {
    Line changed(Concat({TextView(old->Content).substr(0, old->ValueStart), value}));
    FIsChanged |= changed.Content != old->Content;
    *old = std::move(changed);
    return;
  }
  auto end = lines.end();  // before the blank lines that part it from the next section
  while (end != lines.begin() && Trim(end[-1].Content).empty()) --end;
  lines.Insert(size_t(end - lines.begin()), std::move(added));
  FIsChanged = true;
}

void IniDocument::DeleteKey(TextView section, TextView name) {
  Section* owner = FSections.Find(Trim(section));
  if (owner && owner->Lines.Erase(Trim(name))) FIsChanged = true;
}

void IniDocument::EraseSection(TextView section) { FIsChanged |= FSections.Erase(Trim(section)); }

bool IniDocument::SetSaved(BytesView content) {
  FIsChanged = false;
  const TEncoding& found = TEncoding::Detect(content);
  return FEncoding == (&found == &TEncoding::Ascii() ? &TEncoding::Utf8() : &found);
}

namespace {

// The documents of the files that were used last. Loops read or write one key at a time, maybe from one file
// into another, and needn't parse all the others anew. A file's whole content is compared, so that no change by
// others is missed, however soon it follows.
class TRecentIniDocuments {
public:
  TRecentIniDocuments() { FKnown.reserve(Most); }  // so that `Keep` can't fail
  IniDocument Take(BytesView content) {
    {
      std::lock_guard lock(FLock);
      auto known = std::ranges::find(FKnown, content, &TKnown::Content);
      if (known != FKnown.end()) {
        IniDocument document = std::move(known->Document);
        FKnown.erase(known);
        return document;
      }
    }
    return IniDocument(content);
  }
  void Keep(Bytes content, IniDocument document) {
    std::lock_guard lock(FLock);
    if (FKnown.size() == Most) FKnown.erase(FKnown.begin());
    FKnown.push_back({std::move(content), std::move(document)});
  }

private:
  static constexpr size_t Most = 4;
  struct TKnown {
    Bytes Content;
    IniDocument Document;
  };
  std::mutex FLock;  // guards the list
  std::vector<TKnown> FKnown;
};

TRecentIniDocuments& RecentIniDocuments() {
  static auto& documents = *new TRecentIniDocuments;
  return documents;
}

}  // namespace

TIniFile::TIniFile(TextView path)
    : FContent(FileSystem::FileExists(path) ? FileSystem::ReadFile(path) : Bytes()),
      FDocument(RecentIniDocuments().Take(FContent)) {}

TIniFile::~TIniFile() {
  if (FContent.empty() || FDocument.IsChanged()) return;
  RecentIniDocuments().Keep(std::move(FContent), std::move(FDocument));
}

void ChangeIniFile(TextView path, const std::function<void(IniDocument&)>& change) {
  const TFileMutex mutex(path);
  TIniFile file(path);
  change(file.FDocument);
  if (!file.FDocument.IsChanged()) return;
  Bytes content = file.FDocument.ToBytes();
  if (content != file.FContent) FileSystem::SaveQuickly(path, content);
  file.FContent = file.FDocument.SetSaved(content) ? std::move(content) : Bytes();
}

}  // namespace Orvane
