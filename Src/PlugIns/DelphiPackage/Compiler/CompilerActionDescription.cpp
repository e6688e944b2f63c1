/*
 * Makes the compiler action known by name: its properties, required conditions, callable methods,
 * events and the texts that editors show. Describe is the entry and passes one ClassBuilder
 * through a helper for each group, so everything ends up in the same class description. A property
 * may be bound to a field, to a getter and setter, to a field of a nested object or to a pair of
 * lambdas, and the user of the name sees no difference. The names are the link between the parts:
 * the lists for editors, the registered property editors and the event calls of a run repeat them
 * as plain text, so a renamed one has to change in all these places.
 */
#include "PlugIns/DelphiPackage/Compiler/CompilerAction.h"

namespace Orvane::Delphi {

using T = TDelphiCompilerAction;

void T::Describe(ClassBuilder<T>& c) {
  c.Base<TPMAction>().Title(u"Build Delphi").HelpPage(650, u"Plugins\\Delphi.html");
  c.Published(u"ProjectFile", &T::ProjectFile);
  c.Published(u"SettingsFile", &T::SettingsFile);
  c.Published(u"StartingDir", &T::StartingDir);
  // UseProjectSettings is a set of groups, not a switch. A run loads the chosen groups from the
  // project's settings file into the options of that run, and with an empty set it leaves the
  // options as the action has them.
  c.Published(u"UseProjectSettings", &T::UseProjectSettings).Default();
  // This alone takes just the version numbers from the project. When UseProjectSettings contains
  // usVersionInfo, the run loads the whole version information instead.
  c.Published(u"UseVersionFromDOF", &T::UseVersionFromDOF).Default();
  DescribeCompiler(c);
  DescribeVersion(c);
  DescribeResources(c);
  DescribeOptions(c);
  DescribeEvents(c);
  DescribeLines(c);
  // A required condition comes in two forms: a field that has to be filled, as here, or a
  // predicate that returns true when the action is in order, as below.
  c.Required(u"Project File", u"Project file has not been set", &T::ProjectFile);
  // The predicate looks at the raw FConfigName, before variables are expanded. "Release" passes,
  // while "My%CONFIG%" is refused, since expanding it would need the value of CONFIG, which in
  // turn comes from this name.
  c.Required(u"Config Name",
             u"Config Name cannot contain %CONFIG% as it would cause recursion, CONFIG is a reserved variable "
             u"name in the Delphi Action",
             [](const T& t) { return t.FConfigName.find(u"%CONFIG%") == Text::npos; });
  c.Method(u"SetVersionInfoKey", &T::SetVersionInfoKey);
  c.Method(u"GetVersionInfoKey", &T::GetVersionInfoKey);
  c.Method(u"ReloadPackageList", &T::ReloadPackageList);
  c.Method(u"SetDelphiVariable", &T::SetDelphiVariable);
}

void T::DescribeCompiler(ClassBuilder<T>& c) {
  // Of these two, only DelphiVersion is stored. CompilerVersion has its own getter and setter, is
  // marked NotStored and is hidden from editors further down, but it stays available by name.
  c.Published(u"DelphiVersion", &T::GetDelphiVersion, &T::SetDelphiVersion);
  c.Published(u"CompilerVersion", &T::GetCompilerVersion, &T::SetCompilerVersion).NotStored();
  c.Published(u"Platform", &T::GetPlatform, &T::SetPlatform).Default();
  c.Published(u"ConfigName", &T::GetConfigName, &T::SetConfigName);
  c.Published(u"BuildAll", &T::BuildAll).Default();
  c.Published(u"VerboseOutput", &T::VerboseOutput).Default();
  c.Published(u"Use64bitCompiler", &T::Use64bitCompiler).Default();
  c.Published(u"ExtraCommandline", &T::ExtraCommandline);
  c.Published(u"UseEurekaLogCompiler", &T::UseEurekaLogCompiler).Default();
  c.Published(u"EurekalogVerboseLogging", &T::EurekalogVerboseLogging).Default();
  c.Published(u"UseFastDCCCompiler", &T::UseFastDCCCompiler).Default();
  c.Published(u"FastDCCOptions", &T::FastDCCOptions);
  c.Published(u"WorkAroundD5Bug", &T::WorkAroundD5Bug).Default();
  c.Published(u"KeepCFG", &T::KeepCFG).Default();
  c.Published(u"UpdatePackageSource", &T::UpdatePackageSource).Default();
  c.Published(u"EnableTimeout", &T::FEnableTimeout).Default();
  c.Published(u"TimeoutLength", &T::FTimeoutLength).Default();
  c.Published(u"WarningsAsError", &T::WarningsAsError).Default();
  c.Published(u"HintsAsError", &T::HintsAsError).Default();
  c.Published(u"AllowImplicitImport", &T::AllowImplicitImport).Default();
  // The three counts are results of a run and not settings, so they have no setter here and aren't
  // stored.
  c.Published(u"ErrorCount", &T::CountErrors).NotStored();
  c.Published(u"WarningCount", &T::CountWarnings).NotStored();
  c.Published(u"HintCount", &T::CountHints).NotStored();
  c.Published(u"FrameWorkType", &T::FFrameWorkType).Default();
  // The three-part form names the nested object first and then its field. Users see flat names
  // such as PlatformSDKFile, while the values stay together in SDK, which a run passes on as a
  // whole when it generates the configuration.
  c.Published(u"PlatformSDKType", &T::SDK, &TPlatformSDKSettings::Type).Default();
  c.Published(u"PlatformSDKFile", &T::SDK, &TPlatformSDKSettings::File);
  c.Published(u"PlatformSDKSysRoot", &T::SDK, &TPlatformSDKSettings::SysRoot);
  c.Published(u"PlatformSDKLibPath", &T::SDK, &TPlatformSDKSettings::LibPath);
  c.Published(u"PlatformSDKFrameworkPath", &T::SDK, &TPlatformSDKSettings::FrameworkPath);
}

void T::DescribeVersion(ClassBuilder<T>& c) {
  using V = TVersionInfoContainer;
  // Binds a name to a field inside FVersionInfo. It returns what Published returns, so that
  // Default() can still be chained to it.
  const auto publish = [&](TextView name, auto field) { return c.Published(name, &T::FVersionInfo, field); };
  publish(u"IncludeVerInfo", &V::IncludeVersionInfo).Default();
  publish(u"MajorVersion", &V::MajorVersion).Default();
  publish(u"MinorVersion", &V::MinorVersion).Default();
  publish(u"ReleaseVersion", &V::ReleaseVersion).Default();
  publish(u"BuildVersion", &V::BuildVersion).Default();
  publish(u"IsDebug", &V::IsDebug).Default();
  publish(u"IsPreRelease", &V::IsPreRelease).Default();
  publish(u"IsSpecial", &V::IsSpecial).Default();
  publish(u"IsPrivate", &V::IsPrivate).Default();
  publish(u"Locale", &V::Locale);
  publish(u"IncludeCompileDate", &V::IncludeCompileDate).Default();
  publish(u"AutoUpdateFileVersion", &V::AutoUpdateFileVersionString).Default();
  publish(u"AutoUpdateProductVersion", &V::AutoUpdateProductVersionString).Default();
  publish(u"LinkProductVersionToFileVersion", &V::LinkFileAndProductVersion).Default();
  // No separate flag is kept for this. Reading compares FileType with DLL, and writing hands both
  // the type and the flag to SetFileType, so IsDLL and the file type can't contradict each other.
  c.Computed<bool>(u"IsDLL", [](const T& t) { return t.FVersionInfo.FileType == TVersionFileType::DLL; },
                   [](T& t, bool value) { t.FVersionInfo.SetFileType(TVersionFileType::DLL, value); })
      .Default();
  // The list of keys appears as one text. An assignment therefore passes the text of the whole
  // list, not that of a single key.
  c.Computed<Text>(u"VersionInfoKeys", [](const T& t) { return t.FVersionInfo.VersionInfoKeys.GetText(); },
                   [](T& t, const Text& value) { t.FVersionInfo.VersionInfoKeys.SetText(value); });
  // With this set, a successful run that includes version information raises BuildVersion by one
  // after the compile.
  c.Published(u"AutoIncBuild", &T::GetAutoIncBuild, &T::SetAutoIncBuild).Default();
  c.Published(u"CodePage", &T::GetCodePage, &T::SetCodePage);
  // Reading takes the field directly, but writing goes through the setter, so an assignment by
  // name runs the setter's code as well. The same holds for UpdateVersionInfoKeys and
  // ResourceCompilerType.
  c.Published(u"UpdateDofFile", &T::FUpdateDofFile, &T::SetUpdateDofFile).Default();
  c.Published(u"UpdateVersionInfoKeys", &T::FUpdateVersionInfoKeys, &T::SetUpdateVersionInfoKeys).Default();
  // A run uses the property set only if version information is included and doesn't come from the
  // project. In that case a blank VersionInfoPropertySetName makes the run fail.
  c.Published(u"UsePropertySet", &T::UsePropertySet).Default();
  c.Published(u"VersionInfoPropertySetName", &T::VersionInfoPropertySetName);
  c.Published(u"DebugVersionNumbers", &T::FDebugVersionNumbers).Default();
}

void T::DescribeResources(ClassBuilder<T>& c) {
  // A run ignores this for .pas projects, for which no program resource is made.
  c.Published(u"RegenerateResource", &T::RegenerateResource).Default();
  // This and CompileRIDL have an effect from Delphi 2009 on. For older versions the run returns
  // before it looks at either.
  c.Published(u"CompileProjectResources", &T::CompileProjectResources).Default();
  c.Published(u"IconFile", &T::IconFile);
  c.Published(u"IncludeManifest", &T::IncludeManifest).Default();
  c.Published(u"ManifestFile", &T::ManifestFile);
  c.Published(u"ResourceCompilerType", &T::FResourceCompilerType, &T::SetResourceCompilerType).Default();
  c.Published(u"ResourceCompilerPath", &T::ResourceCompilerPath);
  c.Published(u"ResourceCompilerOptions", &T::ResourceCompilerOptions);
  c.Published(u"CompileRIDL", &T::CompileRIDL).Default();
  c.Published(u"RIDLOutputSameFolder", &T::RIDLOutputSameFolder).Default();
  c.Published(u"GenTLBOptions", &T::GenTLBOptions);
}

// Scripts and pages find the options of the compiler here, too. But for three, only their own object is stored.
template <class V> static void PublishOptions(ClassBuilder<T>& c, TextView names) {
  // The names are parted by single blanks. Adjacent literals are joined without anything between
  // them, so each literal but the last has to end with a blank: without it, "ExtendedSyntax" and
  // "TypedPointers" would become one name that no option has.
  for (const Text& name : Split(names, u' ')) {
    // The property is looked up at each access and not while the action is being described, so
    // this doesn't depend on the options class having been described before. The lambda takes the
    // name by value because the loop variable is gone by the time it is called.
    const auto property = [name] { return &ClassInfo::Of<TDelphiCompilerOptions>().PropertyNamed(name); };
    // Both directions go through a variant, so V has to fit the type of the option. They ask
    // GetOptions at the time of the access and thus reach the object that the action uses at that
    // moment, not one remembered from the registration.
    c.Computed<V>(
         name, [=](const T& t) { return ValueType<V>::FromVariant(property()->GetValue(*t.GetOptions())); },
         [=](T& t, V value) { property()->SetValue(*t.GetOptions(), ValueType<V>::ToVariant(value)); })
        .NotStored();
  }
}

void T::DescribeOptions(ClassBuilder<T>& c) {
  using O = TDelphiCompilerOptions;
  // Options and CompilerOpt are two names for the same object. A change made through one is seen
  // through the other, and both names have to stay for those who use them.
  c.Published(u"Options", &T::GetOptions).NotStored();
  c.Published(u"CompilerOpt", &T::GetOptions).NotStored();
  PublishOptions<bool>(
      c, u"Optimisation AlignFields StackFrames SafeDivide VarStringChecks BoolEval ExtendedSyntax "
         u"TypedPointers OpenStrings HugeStrings AssignableConst RangeChecking IOChecking OverflowChecking "
         u"DebugInfo LocalSymbols ReferenceInfo DefinitionsOnly Assertions UseDebugDCU ShowHints ShowWarnings "
         u"ConsoleApp IncludeTD32 IncludeRemoteSymbols IncludeNamespaces ExportAllSymbols GenerateHPP "
         u"UsePackages AlwaysUseDOFSearchPath AlwaysUseDelphiLibraryPath StringChecks "
         u"EmitRuntimeTypeInformation");
  // These two are numbers with names. Their editors are registered for int32_t, so a change of
  // type here has to be made there too.
  PublishOptions<int32_t>(c, u"Mapfile LinkerOutput");
  PublishOptions<uint32_t>(c, u"MinStackSize MaxStackSize ImageBase");
  PublishOptions<Text>(c, u"ExeDescription OutputDir UnitOutputDir BPLOutputDir DCPOutputDir BPIOutputDir "
                          u"HPPOutputDir OBJOutputDir NamespacePrefixes Conditionals SearchPath LibraryPath "
                          u"UnitAliases Packages");
  // This is the same field as NamespacePrefixes in the list above, so both names read and write
  // one value.
  c.Published(u"NamspacePrefixes", &T::FOptions, &O::NamespacePrefixes).NotStored();  // scripts spell it so
  // These three are the ones stored under their own names, as they lack NotStored. They are bound
  // to FOptions itself, whereas the names published above ask GetOptions.
  c.Published(u"AlwaysUseConditionalsFromDOF", &T::FOptions, &O::AlwaysUseConditionalsFromDOF).Default();
  c.Published(u"NoConfig", &T::FOptions, &O::NoConfig).Default();
  c.Published(u"CustomVCLStyles", &T::FOptions, &O::CustomVCLStyles);
}

void T::DescribeEvents(ClassBuilder<T>& c) {
  using enum Passing;
  // An InOut parameter is filled before the script runs and read back afterwards, so a script
  // answers by assigning to it. The run addresses parameters by these names: for this event it
  // writes the four numbers, calls the script and takes over whatever the four then hold.
  c.Event(u"OnSetVersionNumbers", {{u"MajorVersion", u"Integer", InOut},
                                   {u"MinorVersion", u"Integer", InOut},
                                   {u"ReleaseVersion", u"Integer", InOut},
                                   {u"BuildVersion", u"Integer", InOut}});
  c.Event(u"OnGenerateResourceScript", {{u"SkipResource", u"Boolean", InOut},
                                        {u"FileVersion", u"string", InOut},
                                        {u"ProductVersion", u"string", InOut}});
  c.Event(u"OnBeforeCompileResource", {{u"SkipResource", u"Boolean", InOut}});
  c.Event(u"OnAfterCompileResource", {{u"UpdateDOF", u"Boolean", InOut}});
  c.Event(u"OnGenerateCFG", {{u"LibraryPath", u"string", InOut}});
  // CFGStrings has no InOut because it is an object. The script changes the lines of the list
  // itself, and the run saves the text of that same list.
  c.Event(u"OnCFGGenerated", {{u"CFGStrings", u"TStrings"}});
  c.Event(u"OnBeforeCompile", {{u"SkipCompile", u"Boolean", InOut}});
  // The script decides about success here: 0 makes the build succeed, the unchanged number keeps
  // the result, and another number fails the run with a message that names it.
  c.Event(u"OnAfterCompile", {{u"CompilerResult", u"Integer", InOut}});
}

// ---- What editors show ----

void T::DescribeLines(ClassBuilder<T>& c) {
  // Hiding concerns editors alone. The names remain published, so MajorVersion, for example, can
  // still be read and set by name.
  c.Hide({u"CompilerOpt", u"VersionInfoKeys", u"CodePage", u"Options", u"AutoIncBuild", u"IncludeVerInfo",
          u"MajorVersion", u"MinorVersion", u"ReleaseVersion", u"BuildVersion", u"IsDebug", u"IsPreRelease",
          u"IsSpecial", u"IsPrivate", u"IsDLL", u"Locale", u"VersionInfoPropertySetName", u"CompilerVersion"});
  // Each entry is the name of a published property, an equals sign and the help text.
  c.Help({u"CompilerVersion=Select the Delphi Compiler version you wish to use.", u"BuildAll=Build All",
          u"ExtraCommandline=Add Extra command line options you wish to pass to the Delphi compiler here.",
          u"ProjectFile=Delphi Project File",
          u"IconFile=Select the Icon file to be used as the projects main icon.",
          u"RegenerateResource=Regenerate Resource before compiling. This is needed if you wish to update the "
          u"version info.",
          u"StartingDir=Starting Directory for the compiler.", u"WarningsAsError=Treat Warnings as Errors",
          u"HintsAsError=Treat Hints as Errors",
          u"ResourceCompilerOptions=With rcMicrosoft and rcOther: a whole command line, with %1% for the script",
          u"UseEurekaLogCompiler=Use the EurekaLog Compiler (ecc32.exe) instead of the delphi command line "
          u"compiler"});
  // An entry in brackets is the heading for the names behind it. A name can bring its own caption
  // after an equals sign: UseVersionFromDOF is shown as AlwaysUseVersionFromDOF, though scripts
  // still have to use the property's real name.
  c.Captions({u"[Build Options]", u"DelphiVersion", u"BuildAll= Build All", u"ExtraCommandline",
              u"RegenerateResource=Regenerate Resource", u"UseEurekaLogCompiler",
              u"[Project]", u"ProjectFile=Delphi Project", u"IconFile=Icon", u"StartingDir=Starting Directory",
              u"ExeDescription", u"Packages", u"UsePackages", u"AlwaysUseDOFSearchPath",
              u"AlwaysUseDelphiLibraryPath", u"AlwaysUseConditionalsFromDOF",
              u"UseVersionFromDOF=AlwaysUseVersionFromDOF",
              u"[Code Generation]", u"Optimisation", u"AlignFields", u"StackFrames", u"SafeDivide",
              u"[Syntax Options]", u"VarStringChecks", u"BoolEval", u"ExtendedSyntax", u"TypedPointers",
              u"OpenStrings", u"HugeStrings", u"AssignableConst",
              u"[Runtime Errors]", u"RangeChecking", u"IOChecking", u"OverflowChecking",
              u"[Debugging]", u"DebugInfo", u"LocalSymbols", u"ReferenceInfo", u"DefinitionsOnly", u"Assertions",
              u"UseDebugDCU",
              u"[Messages]", u"ShowHints", u"ShowWarnings",
              u"[Map File]", u"Mapfile",
              u"[Exe/DLL Options]", u"ConsoleApp", u"IncludeTD32", u"IncludeRemoteSymbols",
              u"[Linker Output]", u"LinkerOutput", u"IncludeNamespaces", u"ExportAllSymbols", u"GenerateHPP",
              u"[Memory Sizes]", u"MinStackSize", u"MaxStackSize", u"ImageBase",
              u"[Directories]", u"OutputDir", u"UnitOutputDir", u"BPLOutputDir", u"DCPOutputDir", u"Conditionals",
              u"SearchPath", u"LibraryPath", u"UnitAliases",
              u"[Messages]", u"WarningsAsError", u"HintsAsError", u"AllowImplicitImport",
              u"[Resource Compiler]", u"ResourceCompilerType", u"ResourceCompilerPath",
              u"ResourceCompilerOptions",
              u"[RIDL]", u"CompileRIDL", u"RIDLOutputSameFolder"});
}

}  // namespace Orvane::Delphi
