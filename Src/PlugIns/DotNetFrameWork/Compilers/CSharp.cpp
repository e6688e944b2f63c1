#include "PlugIns/DotNetFrameWork/Compilers/Language.h"

#include "Runtime/Numbers.h"

#include <algorithm>

namespace Orvane::DotNet {
namespace {

using O = TCompilerOptions;

constexpr TextView FileAlignments[] = {u"", u"512", u"1024", u"2048", u"4096", u"8192"};

void AddCSharpOptions(TResponseFile& file, const TCompilation& job) {
  const O& o = job.Options;
  if (o.FileAlign != TCSharpFileAlign::faDefault)
    file.Add(Concat({u"/filealign:", FileAlignments[size_t(o.FileAlign)]}));
  if (!o.Incremental)
    file.AddPath(u"/doc", u"Doc to XML File", o.DocFile);  // the compiler refuses both together
  file.AddSwitches({{u"/checked+", o.Checked},
                    {u"/checked-", !o.Checked},
                    {u"/fullpaths", o.FullPaths},
                    {u"/incremental+", o.Incremental},
                    {u"/unsafe", o.CompileUnsafe}});
  file.Add(u"/warn:" + IntToText(int64_t(o.WarningLevel)));
  file.AddPathList(u"/lib", u"Library Locations", o.LibLocations);
  file.AddPaths(u"/win32icon", u"Icons", o.Icon);
  file.AddPaths(u"/win32res", u"Win32 Resources", o.Win32Resources);
}

constexpr TOptionSource CSharpProjectOptions[] = {
    {.Name = u"ApplicationIcon", .Value = &O::Icon},
    {.Name = u"AssemblyName", .Value = &O::OutputFile},
    {.Name = u"RootNamespace", .Value = &O::RootNameSpace},
    {.Name = u"StartupObject", .Value = &O::MainClass},
    {.Name = u"AllowUnsafeBlocks", .IsOn = &O::CompileUnsafe},
    {.Name = u"BaseAddress", .Value = &O::BaseAddress},
    {.Name = u"CheckForOverflowUnderflow", .IsOn = &O::Checked},
    {.Name = u"DefineConstants", .Value = &O::Defines},
    {.Name = u"DocumentationFile", .Value = &O::DocFile},
    {.Name = u"IncrementalBuild", .IsOn = &O::Incremental},
    {.Name = u"NoStdLib", .IsOn = &O::NoSTDLib},
    {.Name = u"NoWarn", .Value = &O::SupressWarnings},
    {.Name = u"Optimize", .IsOn = &O::Optimize},
    {.Name = u"TreatWarningsAsErrors", .IsOn = &O::WarnAsError},
};

void ReadCSharpOptions(O& options, const TProjectSettings& settings, bool isForDevices) {
  ReadOptionTable(options, CSharpProjectOptions, settings);
  ReadVisualStudioTarget(options, settings);
  options.Debug = DebugOptionOf(settings(u"DebugSymbols"));
  options.WarningLevel = WarningLevelOf(settings(u"WarningLevel"));
  const auto alignment = std::ranges::find(FileAlignments, settings(u"FileAlignment"));
  if (alignment != std::end(FileAlignments))
    options.FileAlign = TCSharpFileAlign(alignment - std::begin(FileAlignments));
  if (isForDevices) options.NoSTDLib = options.NoConfig = true;
}

}  // namespace

constinit const TManagedLanguage CSharp{.Compiler = u"csc.exe",
                                        .ErrorMark = u"): error ",
                                        .WarningMark = u"): warning ",
                                        .AddOptions = &AddCSharpOptions,
                                        .Element = u"CSHARP",
                                        .DeviceElement = u"ECSHARP",
                                        .DeviceExtension = u".csdproj",
                                        .ReadOptions = &ReadCSharpOptions,
                                        .Comment = u"//",
                                        .NeedsNamespace = true};

}  // namespace Orvane::DotNet
