#include "Core/Actions/CommandLineBuilder.h"

#include "Core/Actions/Action.h"
#include "Core/Utils/SecretsInSight.h"
#include "Core/Utils/Strings/StringQuotes.h"
#include "Runtime/CommandLine.h"
#include "Runtime/FileSystem.h"
#include "Runtime/Path.h"

#include <algorithm>

namespace Orvane {
namespace {

// Users may have put the whole text in quotes. Quotes within it belong to the text.
Text WithoutOuterQuotes(const Text& text) {
  const Text plain = StripQuotes(text);
  const bool isWhole = plain.find(text[0]) == Text::npos;
  return isWhole ? plain : text;
}

Text QuoteDouble(const Text& text, bool onlyIfSpaces) {
  const Text plain = WithoutOuterQuotes(text);
  if (onlyIfSpaces && plain.find_first_of(u" \t\r\n") == Text::npos) return plain;
  return AlwaysQuoted(plain);
}

Text Quote(const Text& text, TQuoted quoted) {
  switch (quoted) {
    case TQuoted::qtNone: break;
    case TQuoted::qtSingle: return QuoteString(text);
    case TQuoted::qtDouble: return QuoteDouble(text, false);
    case TQuoted::qtAutoSingle: return QuoteString(text, true);
    case TQuoted::qtAutoDouble: return QuoteDouble(text, true);
  }
  return text;
}

constexpr TextView HiddenPassword = u"****";

}  // namespace

void TArgument::Describe(ClassBuilder<TArgument>& c) {
  c.Published(u"Name", &TArgument::GetName, &TArgument::SetName);
  c.Published(u"Value", &TArgument::GetValue, &TArgument::SetValue);
  c.Published(u"NameSep", &TArgument::FNameSep);
  c.Published(u"Sep", &TArgument::FSep);
  c.Published(u"Quoted", &TArgument::FQuoted);
  c.Published(u"QuoteName", &TArgument::FQuoteName);
}

Text TArgument::GetAsLogString() const {
  if (!FIsPassword) return Render(FName.Shown(), FValue.Shown());
  // Without a value, the name is all there is to hide.
  return FValue.empty() ? Render(Text(HiddenPassword), {}) : Render(FName.Shown(), Text(HiddenPassword));
}

Text TArgument::Render(const Text& name, const Text& value) const {
  if (value.empty()) return FQuoteName ? Quote(name, FQuoted) : name;
  return Concat({name, name.empty() ? TextView() : FNameSep, Quote(value, FQuoted)});
}

Text PathOfInput(TextView paths) {
  std::vector<Text> parts = Split(paths, u';');
  for (Text& path : parts) {
    const Text place = Path::SeenFrom(path);
    const bool isThere = FileSystem::FileExists(place) || FileSystem::DirectoryExists(place);
    path = PathForProgram(isThere ? Path::Absolute(path) : path);
  }
  return Join(parts, u";");
}

void TCommandLine::Describe(ClassBuilder<TCommandLine>& c) {
  c.Method(u"RemoveArgument", &TCommandLine::RemoveArgument);
  c.Method(u"RemoveArgument2", &TCommandLine::RemoveArgument2);
  c.Method(u"RemoveArgumentByName", &TCommandLine::RemoveArgument2);
  c.Method(u"GetArgument", &TCommandLine::GetArgument);
  c.Method(u"GetArgumentByName", &TCommandLine::GetArgumentByName);
  c.Method(u"AddArgument", static_cast<Ref<TArgument> (TCommandLine::*)(const Text&, const Text&, TQuoted)>(
                               &TCommandLine::AddArgument));
  c.Method(u"AddPasswordArgument", &TCommandLine::AddPasswordArgument);
}

void TCommandLine::AddOption(TextView option, TextView setting, const Text& value, const TToolOption& how) {
  TExpanded expanded = how.IsRequired ? FAction->ExpandRequired(setting, value) : FAction->Expand(setting, value);
  if (expanded.empty()) return;
  if (how.IsPassword) TSecretsInSight::Add(expanded.Value);
  expanded = expanded.Changed([&](const Text& text) {
    Text plain = WithoutOuterQuotes(text);
    if (how.Setting == TToolSetting::Input) plain = PathOfInput(plain);
    else if (how.Setting == TToolSetting::Path) plain = PathForProgram(plain);
    return how.IsAlwaysQuoted ? AlwaysQuoted(plain) : QuoteArgument(plain);
  });
  auto argument = FArguments.emplace_back(
      NewArgument(TExpanded(Text(option)), std::move(expanded), TQuoted::qtNone, how.IsPassword));
  if (option.ends_with(u':') || option.ends_with(u'=')) argument->SetNameSep({});
}

void TCommandLine::AddSwitches(std::initializer_list<std::pair<TextView, bool>> switches) {
  for (auto& [name, isOn] : switches)
    if (isOn) AddArgument(TExpanded(Text(name)));
}

void TCommandLine::AddParameters(TextView setting, const Text& parameters) {
  const TExpanded expanded = FAction->ExpandCommandLine(setting, parameters).Changed(Trim);
  if (!expanded.empty()) AddArgument(expanded);
}

Ref<TArgument> TCommandLine::NewArgument(TExpanded name, TExpanded value, TQuoted quoted, bool isPassword) const {
  // The program may print it. Without a value, the name is all there is to hide.
  if (isPassword) TSecretsInSight::Add(StripQuotes(value.empty() ? name.Value : value.Value));
  auto argument = Make<TArgument>(std::move(name), std::move(value), isPassword);
  argument->SetNameSep(FDefValueSep);
  argument->SetSep(FDefArgSep);
  argument->SetQuoted(quoted);
  return argument;
}

Ref<TArgument> TCommandLine::AddArgument(const TExpanded& argument) {
  return FArguments.emplace_back(NewArgument(argument, {}, TQuoted::qtNone));
}

Ref<TArgument> TCommandLine::AddArgument(const Text& name, const Text& value, TQuoted quoted) {
  return FArguments.emplace_back(NewArgument(TExpanded(name), TExpanded(value), quoted));
}

Ref<TArgument> TCommandLine::AddPasswordArgument(const Text& name, const Text& value, TQuoted quoted) {
  return FArguments.emplace_back(NewArgument(TExpanded(name), TExpanded(value), quoted, true));
}

void TCommandLine::RemoveArgument(const Ref<TArgument>& argument) { std::erase(FArguments, argument); }

void TCommandLine::RemoveArgument2(const Text& name) { RemoveArgument(GetArgumentByName(name)); }

Ref<TArgument> TCommandLine::GetArgument(int32_t index) const {
  return index >= 0 && index < GetCount() ? FArguments[size_t(index)] : nullptr;
}

Ref<TArgument> TCommandLine::GetArgumentByName(const Text& name) const {
  return GetArgument(int32_t(IndexOf(name)));
}

size_t TCommandLine::IndexOf(const Ref<TArgument>& argument) const {
  return size_t(std::ranges::find(FArguments, argument) - FArguments.begin());
}

size_t TCommandLine::IndexOf(TextView name) const {
  auto found = std::ranges::find_if(FArguments, [&](auto& argument) { return argument->GetName() == name; });
  return size_t(found - FArguments.begin());
}

Ref<TArgument> TCommandLine::Insert(size_t anchor, int offset, const Ref<TArgument>& argument) {
  if (anchor == FArguments.size()) return nullptr;
  FArguments.insert(FArguments.begin() + ptrdiff_t(anchor) + offset, argument);
  return argument;
}

Text TCommandLine::Render(Text (TArgument::*asText)() const) const {
  Text line, separator;
  for (auto& argument : FArguments) {
    line += separator + (*argument.*asText)();
    separator = argument->GetSep();
  }
  return line;
}

}  // namespace Orvane
