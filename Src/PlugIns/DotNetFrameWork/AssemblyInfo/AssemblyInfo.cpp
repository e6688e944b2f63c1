#include "PlugIns/DotNetFrameWork/AssemblyInfo/AssemblyInfo.h"

#include "PlugIns/DotNetFrameWork/AssemblyInfo/AttributeLanguage.h"
#include "Runtime/ClassInfo.h"
#include "Runtime/Path.h"

#include <algorithm>

namespace Orvane::DotNet {

void TOrvaneAssemblyInfo::Describe(ClassBuilder<TOrvaneAssemblyInfo>& c) {
  c.Method(u"AddEntry", +[](TOrvaneAssemblyInfo& info, const Text& name, const Text& value, bool isQuoted) {
    info.AddEntry(name, TExpanded(value), isQuoted);
  });
  c.Method(u"RemoveEntry", &TOrvaneAssemblyInfo::RemoveEntry);
}

// ---- The entries ----

// The framework's attributes may be named with their namespace or without it.
static TextView WithoutNamespace(TextView name) {
  constexpr TextView space = u"System.Reflection.";
  return StartsText(name, space) ? name.substr(space.size()) : name;
}

TOrvaneAssemblyInfo::TEntries::iterator TOrvaneAssemblyInfo::Find(TextView name) {
  return std::ranges::find_if(FEntries, [plain = WithoutNamespace(name)](const TEntry& entry) {
    return SameText(WithoutNamespace(entry.Name), plain);
  });
}

void TOrvaneAssemblyInfo::AddEntry(const Text& name, const TExpanded& value, bool isQuoted) {
  const auto entry = Find(name);
  if (entry == FEntries.end()) FEntries.push_back({name, value, isQuoted});
  else *entry = {entry->Name, value, isQuoted};
}

void TOrvaneAssemblyInfo::RemoveEntry(const Text& name) {
  if (const auto entry = Find(name); entry != FEntries.end()) FEntries.erase(entry);
}

// ---- The text ----

namespace {

// New attributes of a Pascal file come before this line. Elsewhere they come last.
bool BelongsBehindNewOnes(TextView line, TextView extension, bool hasAttributes) {
  if (line.empty() || line.starts_with(u'{')) return false;
  if (SameText(extension, u".pas")) return !hasAttributes && PosText(u"implementation", line) > 0;
  const bool isPackage = SameText(extension, u".dpk");
  return (isPackage && SameText(line, u"end.")) ||
         ((isPackage || SameText(extension, u".dpr")) && TrimLeft(line).starts_with(u'['));
}

TextView LineBreakOf(TextView text) {
  const size_t end = text.find_first_of(CrLf);
  if (end == TextView::npos) return CrLf;
  return text.substr(end, text.substr(end).starts_with(CrLf) ? 2 : 1);
}

}  // namespace

std::vector<Text> TOrvaneAssemblyInfo::GetNames() const {
  std::vector<Text> names;
  for (const TEntry& entry : FEntries) names.push_back(entry.Name);
  return names;
}

bool TOrvaneAssemblyInfo::ApplyTo(Text& text, const TChange& change) {
  const TAttributeLanguage& language = TAttributeLanguage::Of(change.FileName);
  const Text extension = Path::Extension(change.FileName);
  Text output;
  size_t copied = 0;
  bool isChanged = false;
  std::optional<size_t> placeOfNewOnes;
  for (TextView line : SplitLines(text)) {
    const auto start = size_t(line.data() - text.data());
    output.append(text, copied, start - copied);
    const auto attributes = language.FindAttributes(line);
    if (!placeOfNewOnes && BelongsBehindNewOnes(line, extension, !attributes.empty()))
      placeOfNewOnes = output.size();
    const auto changed = ChangeLine(language, line, attributes, change);
    isChanged |= changed.has_value();
    output += changed ? *changed : line;
    copied = start + line.size();
  }
  text = output.append(text, copied);
  if (FEntries.empty() || change.IsUpdateOnly) return isChanged;
  AddTo(text, placeOfNewOnes, language, change);
  return true;
}

// The new line; nothing when the line stays.
std::optional<Text> TOrvaneAssemblyInfo::ChangeLine(const TAttributeLanguage& language, TextView line,
                                                    const std::vector<TAssemblyAttribute>& attributes,
                                                    const TChange& change) {
  TExpanded output;
  size_t copied = 0;
  for (auto& [name, start, length] : attributes) {
    const auto value = NewValue(language, name, Text(line.substr(start, length)), change);
    if (!value) continue;
    output.Append(line.substr(copied, start - copied));
    output.Append(*value);
    copied = start + length;
  }
  if (copied == 0) return std::nullopt;
  output.Append(line.substr(copied));
  change.Action.LogInfo(u"Setting Attribute : ", output.Changed(Trim));
  return output.Value;
}

// The attribute's value as the source must have it; nothing when it stays.
std::optional<TExpanded> TOrvaneAssemblyInfo::NewValue(const TAttributeLanguage& language, Text name,
                                                       const Text& current, const TChange& change) {
  constexpr TextView ending = u"Attribute";  // which sources may leave out
  auto entry = Find(name);
  if (entry == FEntries.end() && EndsText(name, ending)) {
    name.resize(name.size() - ending.size());
    entry = Find(name);
  }
  const bool isVerbatim = language.HasVerbatimLiterals && current.starts_with(u"@\"");
  bool isQuoted = isVerbatim || current.starts_with(language.Quote);
  TExpanded value(current);
  if (entry != FEntries.end()) {
    value = entry->Value;
    isQuoted |= entry->IsQuoted;
    FEntries.erase(entry);
  }
  change.Decide(name, value);
  if (value.Value == current) return std::nullopt;
  if (!isQuoted) return value;
  return value.Changed([&](const Text& text) {
    if (!isVerbatim) return language.Quoted(text);
    return u'@' + language.Quoted(text.starts_with(u"@\"") ? text.substr(1) : text, true);
  });
}

TExpanded TOrvaneAssemblyInfo::BuildLine(const TAttributeLanguage& language, const TEntry& entry) const {
  return entry.Value.Changed([&](const Text& value) {
    return Concat({language.Begin, entry.Name, u"(", entry.IsQuoted ? language.Quoted(value) : value, u")",
                   language.End});
  });
}

void TOrvaneAssemblyInfo::AddTo(Text& text, std::optional<size_t> place, const TAttributeLanguage& language,
                                const TChange& change) {
  change.Action.LogInfo(u"Processing new Attributes...");
  const Text lineBreak(LineBreakOf(text));
  Text region = Concat({language.RegionBegin, lineBreak});
  for (const TEntry& entry : std::exchange(FEntries, {})) {
    const TExpanded line = BuildLine(language, entry);
    change.Action.LogInfo(u"Adding Entry : ", line);
    region += line.Value + lineBreak;
  }
  region += language.RegionEnd;
  if (!language.RegionEnd.empty()) region += lineBreak;
  if (place) text.insert(*place, region + lineBreak);
  else text += lineBreak + region;
}

}  // namespace Orvane::DotNet
