#include "PlugIns/JavaPackage/Compilers/JavaCompilers.h"

#include "Core/Actions/Action.h"
#include "Core/Serialization/SerializationRegistry.h"
#include "Runtime/CommandLine.h"
#include "Runtime/NameSearch.h"

#include <algorithm>

namespace Orvane::Java {
namespace {

template <class T, size_t N> void Publish(ClassBuilder<T>& c, const TCompilerSwitch<T> (&switches)[N]) {
  for (const TCompilerSwitch<T>& each : switches) {
    if (const auto* isOn = std::get_if<bool T::*>(&each.Field)) c.Published(each.Property, *isOn).Default();
    else c.Published(each.Property, std::get<Text T::*>(each.Field));
  }
}

template <class T, size_t N>
void Add(TCommandLine& line, const TPMAction& action, const T& settings, const TCompilerSwitch<T> (&switches)[N]) {
  for (const TCompilerSwitch<T>& each : switches) {
    if (const auto* isOn = std::get_if<bool T::*>(&each.Field)) {
      line.AddSwitches({{each.Name, settings.**isOn}});
      continue;
    }
    const TExpanded text = action.Expand(each.Property, settings.*std::get<Text T::*>(each.Field)).Changed(Trim);
    if (text.empty()) continue;
    line.AddArgument(text.Changed([&](const Text& path) {
      return Concat({each.Name, QuoteUnlessOneArgument(PathForProgram(path))});
    }));
  }
}

template <class T> Ref<TPMJavaCompilerSettings> New() { return Make<T>(); }

}  // namespace

// ---- Their own options ----

const TCompilerSwitch<TPMJikesCompilerSettings> TPMJikesCompilerSettings::Switches[] = {
    {u"NoLineNumberTable", u"-O", &TPMJikesCompilerSettings::FNoLineNumberTable},
    {u"IncrementalMode", u"++", &TPMJikesCompilerSettings::FIncrementalMode},
    {u"NoByteCodeCompiler", u"+B", &TPMJikesCompilerSettings::FNoByteCodeCompiler},
    {u"EmacErrorReporting", u"+D", &TPMJikesCompilerSettings::FEmacErrorReporting},
    {u"DependancyReportFile", u"+DR=", &TPMJikesCompilerSettings::FDependancyReportFile},
    {u"ListErrorsInEmacsFormat", u"+E", &TPMJikesCompilerSettings::FListErrorsInEmacsFormat},
    {u"FullDependancyNoZip", u"+F", &TPMJikesCompilerSettings::FFullDependancyNoZip},
    {u"KeyWordMap", u"+K", &TPMJikesCompilerSettings::FKeyWordMap},
    {u"GenerateMakeFileDependancies", u"+M", &TPMJikesCompilerSettings::FGenerateMakeFileDependancies},
    {u"Pedantic", u"+P", &TPMJikesCompilerSettings::FPedantic},
    {u"FullDependancyInclZip", u"+U", &TPMJikesCompilerSettings::FFullDependancyInclZip},
    {u"CautionsAsErrors", u"+Z", &TPMJikesCompilerSettings::FCautionsAsErrors},
    {u"DoNotDiscardComments", u"+c", &TPMJikesCompilerSettings::FDoNotDiscardComments},
};

void TPMJikesCompilerSettings::Describe(ClassBuilder<TPMJikesCompilerSettings>& c) {
  c.Base<TPMJavaCompilerSettings>().StoredAs(u"tpmjikescompilersettings");
  Publish(c, Switches);
  c.Published(u"TabValue", &TPMJikesCompilerSettings::FTabValue).Default();
  c.Help({u"TabValue=Does nothing"});
}

void TPMJikesCompilerSettings::AddSwitches(TCommandLine& line, const TPMAction& action) const {
  Add(line, action, *this, Switches);
}

const TCompilerSwitch<TPMBorlandJavaCompilerSettings> TPMBorlandJavaCompilerSettings::Switches[] = {
    {u"Exclude", u"-exclude ", &TPMBorlandJavaCompilerSettings::FExclude},
    {u"Quiet", u"-quiet", &TPMBorlandJavaCompilerSettings::FQuiet},
    {u"Obfuscate", u"-obfuscate", &TPMBorlandJavaCompilerSettings::FObfuscate},
};

void TPMBorlandJavaCompilerSettings::Describe(ClassBuilder<TPMBorlandJavaCompilerSettings>& c) {
  c.Base<TPMJavaCompilerSettings>().StoredAs(u"tpmborlandjavacompilersettings");
  Publish(c, Switches);
}

void TPMBorlandJavaCompilerSettings::AddSwitches(TCommandLine& line, const TPMAction& action) const {
  Add(line, action, *this, Switches);
}

void RegisterJavaCompilerSettings() {
  TSerializationRegistry::RegisterClasses<TPMBorlandJavaCompilerSettings, TPMJikesCompilerSettings>();
}

// ---- All compilers ----

// Users choose from them in this order.
std::span<const TJavaCompiler> JavaCompilers() {
  using enum TJavaTarget;
  constexpr TextView javac = u"bin\\javac.exe";
  static const TJavaCompiler compilers[] = {
      {.Name = u"Borland Java Compiler",
       .Executable = u"bin\\bcj.exe",
       .NewSettings = New<TPMBorlandJavaCompilerSettings>},
      {u"Sun Javac 1.2", javac},
      {u"Sun Javac 1.3", javac},
      {u"Sun Javac 1.4", javac},
      {u"Sun Javac 1.5", javac, jt15},
      {u"Sun Javac 1.6", javac, jt16},
      {u"Sun Javac 1.7", javac, jt17},
      {u"Oracle Javac 1.8", javac, jt18},
      {u"Symantec Java Compiler", u"sj.exe"},
      {.Name = u"Jikes",
       .Executable = u"jikes.exe",
       .TakesDebugList = false,
       .TakesTarget = false,
       .NewSettings = New<TPMJikesCompilerSettings>},
  };
  return compilers;
}

const TJavaCompiler* FindJavaCompiler(TextView name) {
  const auto compilers = JavaCompilers();
  if (const TJavaCompiler* compiler = FindNamed(compilers, name, &TJavaCompiler::Name)) return compiler;
  const auto found = std::ranges::find_if(compilers, [&](auto& each) { return name.starts_with(each.Name); });
  return found == compilers.end() ? nullptr : &*found;
}

Ref<TPMJavaCompilerSettings> NewJavaCompilerSettings(TextView compilerName) {
  const TJavaCompiler* compiler = FindJavaCompiler(compilerName);
  return compiler && compiler->NewSettings ? compiler->NewSettings() : nullptr;
}

}  // namespace Orvane::Java
