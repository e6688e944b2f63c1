/*
 * Ties the VB.NET compiler to the rest by one record, VisualBasic, whose function pointers lead to
 * the code here. AddVisualBasicOptions goes from options to the lines of a response file;
 * ReadVisualBasicOptions goes from the settings of a project to options. Both work on
 * TCompilerOptions, so a new option usually needs a member there and a place in both directions.
 */
#include "PlugIns/DotNetFrameWork/Compilers/Language.h"

#include "Runtime/Strings.h"

namespace Orvane::DotNet {
namespace {

using V = TCompilerOptions;

void AddVisualBasicOptions(TResponseFile& file, const TCompilation& job) {
  const V& o = job.Options;
  file.AddSwitches({{u"/netcf", o.TargetCF}, {u"/verbose", o.Verbose}, {u"/delaysign", o.DelaySign}});
  // All lines go into one option: System and System.Data give "/imports:System,System.Data".
  file.AddTexts(u"/imports", u"Import namespace", o.Imports, u",");
  file.AddOption(u"/keycontainer", u"Key Container", o.KeyContainer);
  file.AddPath(u"/keyfile", u"Key File", o.KeyFile);
  // The last switch carries its value in its name, and is on only for OptCompareText.
  file.AddSwitches({{u"/quiet", o.Quiet},
                    {u"/removeintchecks", o.RemoveIntChecks},
                    {u"/optionexplicit", o.OptionExplicit},
                    {u"/optionstrict", o.OptionStrict},
                    {u"/optioncompare:text", o.OptionCompare == TVBDotNetOptionCompare::OptCompareText}});
  file.AddPath(u"/sdkpath", u"SDK Path", o.SDKPath);
  file.AddOption(u"/rootnamespace", u"Root NameSpace", o.RootNameSpace);
  // Unlike the imports, these lists give an option for each path.
  file.AddPaths(u"/libpath", u"Library Paths", o.LibLocations);
  file.AddPaths(u"/win32icon", u"Icons", o.Icon);
  file.AddPaths(u"/win32resource", u"Win32 Resources", o.Win32Resources);
}

// Each row leads from a project setting to one member, by Value for a text or by IsOn for a flag.
// Settings that need more than copying are handled in ReadVisualBasicOptions.
constexpr TOptionSource VisualBasicProjectOptions[] = {
    {.Name = u"AssemblyKeyContainerName", .Value = &V::KeyContainer},
    {.Name = u"ApplicationIcon", .Value = &V::Icon},
    {.Name = u"AssemblyName", .Value = &V::OutputFile},
    {.Name = u"DelaySign", .IsOn = &V::DelaySign},
    {.Name = u"OptionExplicit", .IsOn = &V::OptionExplicit},
    {.Name = u"OptionStrict", .IsOn = &V::OptionStrict},
    {.Name = u"RootNamespace", .Value = &V::RootNameSpace},
    {.Name = u"StartupObject", .Value = &V::MainClass},
    {.Name = u"BaseAddress", .Value = &V::BaseAddress},
    {.Name = u"NoWarn", .Value = &V::SupressWarnings},
    {.Name = u"Optimize", .IsOn = &V::Optimize},
    {.Name = u"TreatWarningsAsErrors", .IsOn = &V::WarnAsError},
    {.Name = u"RemoveIntegerChecks", .IsOn = &V::RemoveIntChecks},
};

// The constants "A=1" with DefineDebug on and DefineTrace off give "A=1,DEBUG=True". The result is
// parted by commas, which agrees with the DefineSeparator of VisualBasic.
Text ReadVisualBasicDefines(const TProjectSettings& settings) {
  TStrings defines;
  defines.SetCommaText(settings(u"DefineConstants"));
  if (IsOn(settings(u"DefineDebug"))) defines.SetValue(u"DEBUG", u"True");
  if (IsOn(settings(u"DefineTrace"))) defines.SetValue(u"TRACE", u"True");
  return defines.GetCommaText();
}

void ReadVisualBasicOptions(V& options, const TProjectSettings& settings, bool isForDevices) {
  using enum TVBDotNetOptionCompare;
  // The table goes first and fills OutputFile from AssemblyName, so ReadVisualStudioTarget gets
  // options that already hold it.
  ReadOptionTable(options, VisualBasicProjectOptions, settings);
  ReadVisualStudioTarget(options, settings);
  options.OptionCompare = settings(u"OptionCompare") == u"Binary" ? OptCompareBinary : OptCompareText;
  options.Defines = ReadVisualBasicDefines(settings);
  options.Debug = DebugOptionOf(settings(u"DebugSymbols"));
  options.TargetCF = isForDevices;
}

}  // namespace

// With constinit the build fails if the record can't be filled at compile time, so code that runs
// during start-up finds it complete. The marks begin with the bracket that closes a position, as
// in "a.vb(12) : error BC30451".
constinit const TManagedLanguage VisualBasic{.Compiler = u"vbc.exe",
                                             .ErrorMark = u") : error ",
                                             .WarningMark = u") : warning ",
                                             .DefineSeparator = u",",
                                             .AddOptions = &AddVisualBasicOptions,
                                             .Element = u"VisualBasic",
                                             .DeviceElement = u"EVisualBasic",
                                             .DeviceExtension = u".vbdproj",
                                             .ReadOptions = &ReadVisualBasicOptions,
                                             .NeedsImports = true,
                                             .Comment = u"'",
                                             .FormsHaveRootName = true};

}  // namespace Orvane::DotNet
