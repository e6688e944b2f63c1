#include "PlugIns/DotNetFrameWork/Compilers/Language.h"

#include "Runtime/Numbers.h"

namespace Orvane::DotNet {
namespace {

using J = TCompilerOptions;

void AddJSharpOptions(TResponseFile& file, const TCompilation& job) {
  const J& o = job.Options;
  if (!o.AdditionalOptions.empty()) file.Add(o.AdditionalOptions);
  file.Add(u"/warn:" + IntToText(int64_t(o.WarningLevel)));
  file.AddSwitches({{u"/securescoping", o.SecureScoping}, {u"/x", o.DisableLangExt}});
  if (!o.PackageAssociations.empty()) {
    const Text list =
        file.SaveBeside(u"jcpa.rsp", o.PackageAssociations, u"Could not create the jcpa file: ");
    file.Add(Concat({u"/jcpa:@\"", list, u"\""}));
  }
  file.AddPathList(u"/lib", u"Library Locations", o.LibLocations);
  file.AddPaths(u"/win32res", u"Win32 Resources", o.Win32Resources);
}

constexpr TOptionSource JSharpProjectOptions[] = {
    {.Name = u"AssemblyName", .Value = &J::OutputFile},
    {.Name = u"BaseAddress", .Value = &J::BaseAddress},
    {.Name = u"DefineConstants", .Value = &J::Defines},
    {.Name = u"NoWarn", .Value = &J::SupressWarnings},
    {.Name = u"Optimize", .IsOn = &J::Optimize},
    {.Name = u"TreatWarningsAsErrors", .IsOn = &J::WarnAsError},
    {.Name = u"AdditionalOptions", .Value = &J::AdditionalOptions},
};

void ReadJSharpOptions(J& options, const TProjectSettings& settings, bool /*isForDevices*/) {
  ReadOptionTable(options, JSharpProjectOptions, settings);
  ReadVisualStudioTarget(options, settings);
  options.Debug = DebugOptionOf(settings(u"DebugSymbols"));
  options.WarningLevel = WarningLevelOf(settings(u"WarningLevel"));
}

}  // namespace

constinit const TManagedLanguage JSharp{.Compiler = u"vjc.exe",
                                        .ErrorMark = u"): error ",
                                        .WarningMark = u"): warning ",
                                        .AddOptions = &AddJSharpOptions,
                                        .Element = u"VISUALJSHARP",
                                        .DeviceElement = {},
                                        .DeviceExtension = {},
                                        .ReadOptions = &ReadJSharpOptions,
                                        .Comment = u"//",
                                        .FormsHaveRootName = true};

}  // namespace Orvane::DotNet
