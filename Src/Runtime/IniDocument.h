#pragma once

#include "Runtime/Encoding.h"
#include "Runtime/NamedItems.h"
#include "Runtime/Strings.h"

#include <functional>
#include <optional>

namespace Orvane {

// Sections of lines "name=value". What is not changed stays as it was written: order, comments, lines of no
// meaning, the spelling of names and the encoding. Names are found ignoring case; the first of two that are
// the same counts.
//
// Reading takes off the blanks around a value, and then one pair of quotes. Writing adds neither.
class IniDocument {
public:
  IniDocument() = default;
  explicit IniDocument(BytesView content);
  static IniDocument Load(TextView path);  // a file that isn't there is an empty document
  Bytes ToBytes() const;

  bool SectionExists(TextView section) const { return Find(section); }
  bool ValueExists(TextView section, TextView name) const { return Find(section, name); }
  Text ReadString(TextView section, TextView name, TextView fallback = {}) const;
  Text ReadWritten(TextView section, TextView name) const;  // with its quotes
  std::optional<int64_t> FindInteger(TextView section, TextView name) const;  // nothing for other values
  int64_t ReadInteger(TextView section, TextView name, int64_t fallback) const;
  bool ReadBool(TextView section, TextView name, bool fallback) const;  // any integer but 0 is true

  // Whether indented lines below the value look like a part of it, as the ini files of some programs have it. They
  // are none here.
  bool GoesOnBelow(TextView section, TextView name) const;

  // These replace what is in the list.
  void ReadSections(TStrings& names) const;
  void ReadSection(TextView section, TStrings& names) const;
  void ReadSectionValues(TextView section, TStrings& lines) const;  // "name=value"

  // Raises for what could not be read back: a line break within, a name with "=".
  void WriteString(TextView section, TextView name, TextView value);
  void DeleteKey(TextView section, TextView name);
  void EraseSection(TextView section);
  bool IsChanged() const { return FIsChanged; }
  // Tells the document that a file has what ToBytes gave. Answers whether reading that file would give the
  // same document, with the same encoding.
  bool SetSaved(BytesView content);

private:
  struct Line {
    explicit Line(Text content);
    Text Content;
    size_t Sign = Text::npos;  // where the "=" stands; not in comments and the like
    size_t ValueStart = Text::npos;
    bool IsValue() const { return Sign != Text::npos; }
    TextView Name() const { return Trim(TextView(Content).substr(0, Sign)); }
    bool Is(TextView name) const { return IsValue() && SameText(Name(), name); }
    TextView Written() const { return TrimRight(TextView(Content).substr(ValueStart)); }
    Text Value() const;
  };
  struct Section {
    explicit Section(Text header);
    Text Header;
    TNamedItems<Line> Lines;
    TextView Name() const;
    bool Is(TextView name) const { return SameText(Name(), name); }
  };

  const Section* Find(TextView section) const;
  const Line* Find(TextView section, TextView name) const;
  Section& FindOrAdd(TextView section);

  std::vector<Text> FHead;  // before the first section
  TNamedItems<Section> FSections;
  const TEncoding* FEncoding = &TEncoding::Utf8();
  bool FHasPreamble = false, FIsChanged = false;
  Text FLineBreak{CrLf};
};

// What is in a file now, for those who look up a few values in it, maybe again and again.
class TIniFile {
public:
  explicit TIniFile(TextView path);  // as `Load`
  TIniFile(const TIniFile&) = delete;
  ~TIniFile();
  const IniDocument& operator*() const { return FDocument; }
  const IniDocument* operator->() const { return &FDocument; }

private:
  friend void ChangeIniFile(TextView path, const std::function<void(IniDocument&)>& change);

  Bytes FContent;
  IniDocument FDocument;
};

// Reads, changes and saves a file under its lock, so that nobody's changes are lost.
void ChangeIniFile(TextView path, const std::function<void(IniDocument&)>& change);

}  // namespace Orvane
