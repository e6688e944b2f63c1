#pragma once

#include "Core/Actions/Action.h"

namespace Orvane::DotNet {

struct TAssemblyAttribute;
struct TAttributeLanguage;

// What the attributes of an assembly shall be, for one source file that declares them. In the file only their
// values change, and those that it lacks are added in a region of their own.
class TOrvaneAssemblyInfo : public TObject {
public:
  static void Describe(ClassBuilder<TOrvaneAssemblyInfo>& c);  // scripts change the entries

  // A value that isn't quoted is only written in quotes where the old one is.
  void AddEntry(const Text& name, const TExpanded& value, bool isQuoted);
  void RemoveEntry(const Text& name);

  struct TChange {
    TPMAction& Action;  // whose log is told
    // Is asked for each attribute, and may choose another value than the old or the wanted one.
    std::function<void(const Text& name, TExpanded& value)> Decide;
    Text FileName;
    bool IsUpdateOnly = false;  // adds none
  };
  // Whether there was something to change in the text. The entries are used up, but for those that weren't added.
  bool ApplyTo(Text& text, const TChange& change);
  std::vector<Text> GetNames() const;

private:
  struct TEntry {
    Text Name;
    TExpanded Value;
    bool IsQuoted;
  };
  using TEntries = std::vector<TEntry>;

  TEntries::iterator Find(TextView name);
  std::optional<Text> ChangeLine(const TAttributeLanguage& language, TextView line,
                                 const std::vector<TAssemblyAttribute>& attributes, const TChange& change);
  std::optional<TExpanded> NewValue(const TAttributeLanguage& language, Text name, const Text& current,
                                    const TChange& change);
  TExpanded BuildLine(const TAttributeLanguage& language, const TEntry& entry) const;
  void AddTo(Text& text, std::optional<size_t> place, const TAttributeLanguage& language, const TChange& change);

  TEntries FEntries;
};

}  // namespace Orvane::DotNet
