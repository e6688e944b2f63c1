/*
 * Turns what the user set for the C#, VB.NET and J# compilers into a TCompilation. The Describe
 * functions tie property names to members, the shared ones in TSourceCompilerAction and the rest
 * in the class of each language. PrepareCompilation then expands the folder and the lists of
 * files, references and resources, cuts the lists into entries, and notes in the job whether one
 * of the lists held a secret. The remaining options travel along in job.Options as the user typed
 * them.
 */
#include "PlugIns/DotNetFrameWork/Compilers/SourceCompilers.h"

#include "Core/Utils/Strings/StringQuotes.h"
#include "Runtime/Path.h"

namespace Orvane::DotNet {

// ---- What all three have ----

void TSourceCompilerAction::Describe(ClassBuilder<TSourceCompilerAction>& c) {
  using T = TSourceCompilerAction;
  c.Base<TPMManagedCompilerAction>();
  c.Published(u"ProjectDir", &T::FProjectDir);
  c.Published(u"Files", &T::FFiles);
  c.Published(u"RecurseDir", &T::RecurseDir);
  c.Published(u"RecurseFiles", &T::RecurseFiles);
  c.Published(u"Target", &T::Target).Default();
  c.Published(u"OutputFile", &T::OutputFile);
  c.Published(u"Optimize", &T::Optimize).Default();
  c.Published(u"Debug", &T::Debug).Default();
  c.Published(u"Defines", &T::Defines);
  c.Published(u"MainClass", &T::MainClass);
  c.Published(u"BaseAddress", &T::BaseAddress);
  c.Published(u"WarnAsError", &T::WarnAsError).Default();
  c.Published(u"SupressWarnings", &T::SupressWarnings);
  c.Published(u"Modules", &T::Modules);
  c.Published(u"References", &T::FReferences);
  c.Published(u"LibLocations", &T::LibLocations);
  c.Published(u"Resources", &T::FResources);
  c.Published(u"LinkResources", &T::FLinkResources);
  c.Published(u"Win32Resources", &T::Win32Resources);
  c.Published(u"NoLogo", &T::NoLogo).Default();
  c.Published(u"OutputInUTF8", &T::OutputInUTF8).Default();
  c.Required(u"Project Directory", u"Project directory has not been set", &T::FProjectDir);
  // Only C# can do without Files, when RecurseFiles is set. The other languages need Files even
  // then.
  c.Required(u"Files", u"Files to compile has not been set", [](const T& action) {
    return !action.FFiles.empty() || (action.GetLanguage() == CSharp && !action.RecurseFiles.empty());
  });
}

Text TSourceCompilerAction::GetFormattedDescription() const {
  if (FProjectDir.empty() && FFiles.empty()) return GetActionName();
  return Concat({GetActionName(), u" [ ", Path::WithoutSeparator(FProjectDir), u"\\", FFiles, u" ]"});
}

// Expands the whole list before cutting it, so one variable may stand for several entries. The
// entries are plain texts that no longer know whether they are secret, which is why the job has to
// remember it. The |= keeps a mark that an earlier list has set.
std::vector<Text> TSourceCompilerAction::ExpandList(TCompilation& job, TextView setting, const Text& list,
                                                    TextView separators) const {
  const TExpanded expanded = Expand(setting, list);
  job.HoldsSecrets |= expanded.IsSecret();
  return SplitList(expanded.Value, separators);
}

// "logo.bmp=App.Logo" has a name of its own.
std::vector<TManagedResource> TSourceCompilerAction::ExpandResources(TCompilation& job, TextView setting,
                                                                     const Text& list) const {
  std::vector<TManagedResource> resources;
  for (const Text& entry : ExpandList(job, setting, list, u",")) {
    // Without a "=" the search gives npos, which min cuts down to the length: the whole entry is
    // then the file, and the name stays empty. In "logo.bmp=App.Logo" sign is 8, and as Copy
    // counts from 1, sign + 2 = 10 is the "A" behind the sign.
    const size_t sign = std::min(entry.find(u'='), entry.size());
    resources.push_back({StripQuotes(Trim(entry.substr(0, sign))), Text(Trim(Copy(entry, sign + 2)))});
  }
  return resources;
}

TCompilation TSourceCompilerAction::PrepareCompilation() {
  // The compiler runs in the folder, and finds its response file there only by the whole path.
  const auto absolute = [](const Text& folder) { return Path::WithSeparator(Path::Absolute(Trim(folder))); };
  // The job has to exist before the lists are expanded, as ExpandList marks secrets in it. The
  // folder is trimmed and made absolute only after its variables are replaced.
  TCompilation job{.Options = *this,
                   .Folder = ExpandRequired(u"Project Directory", FProjectDir).Changed(absolute)};
  // The separators differ on purpose of each list: references are cut at ";" and ",", resources at
  // ",", and files only at ";", so a comma in a file name survives.
  job.References = ExpandList(job, u"References", FReferences, u";,");
  job.LinkedResources = ExpandResources(job, u"Link Resource", FLinkResources);
  job.Resources = ExpandResources(job, u"Resource", FResources);
  job.Files = ExpandList(job, u"Files", FFiles, u";");
  // Of the three actions only VB.NET publishes RootNameSpace. While it is empty, resources keep
  // just the names that their entries give.
  if (RootNameSpace.empty()) return job;
  const Text root = Expand(u"Root NameSpace", RootNameSpace).Value;
  // A name that the user gave stays as it is, and .resources files stay without one. Linked
  // resources are not renamed at all.
  for (TManagedResource& resource : job.Resources)
    if (resource.Name.empty() && !EndsText(resource.File, u".resources"))
      resource.Name = ManifestName(root, resource.File, job.Folder.Value);
  return job;
}

// ---- C# ----

void TPMCSharpCompilerAction::Describe(ClassBuilder<TPMCSharpCompilerAction>& c) {
  using T = TPMCSharpCompilerAction;
  c.Base<TSourceCompilerAction>()
      .Title(u"Microsoft C# Compiler")
      .HelpPage(2510, u"Plugins\\CSharpCompiler.html");
  c.Published(u"DocFile", &T::DocFile);
  c.Published(u"FileAlign", &T::FileAlign).Default();
  c.Published(u"CodePage", &T::CodePage);
  c.Published(u"Incremental", &T::Incremental).Default();
  c.Published(u"NoConfig", &T::NoConfig).Default();
  c.Published(u"CompileUnsafe", &T::CompileUnsafe).Default();
  c.Published(u"Checked", &T::Checked).Default();
  c.Published(u"FullPaths", &T::FullPaths).Default();
  c.Published(u"WarningLevel", &T::WarningLevel).Default();
  c.Published(u"NoSTDLib", &T::NoSTDLib).Default();
  c.Published(u"Icon", &T::Icon);
}

// ---- VB.NET ----

void TPMVBDotNetCompilerAction::Describe(ClassBuilder<TPMVBDotNetCompilerAction>& c) {
  using T = TPMVBDotNetCompilerAction;
  c.Base<TSourceCompilerAction>()
      .Title(u"Microsoft VB.NET Compiler")
      .Keywords(u"Visual Basic")
      .HelpPage(2530, u"Plugins\\VBDotNetCompiler.html");
  c.Published(u"TargetCF", &T::TargetCF).Default();
  c.Published(u"SDKPath", &T::SDKPath);
  c.Published(u"RootNameSpace", &T::RootNameSpace);
  c.Published(u"Verbose", &T::Verbose).Default();
  c.Published(u"Quiet", &T::Quiet).Default();
  c.Published(u"RemoveIntChecks", &T::RemoveIntChecks).Default();
  c.Published(u"DelaySign", &T::DelaySign).Default();
  c.Published(u"Imports", &T::Imports);
  c.Published(u"KeyContainer", &T::KeyContainer);
  c.Published(u"KeyFile", &T::KeyFile);
  c.Published(u"Icon", &T::Icon);
  c.Published(u"OptionExplicit", &T::OptionExplicit).Default();
  c.Published(u"OptionStrict", &T::OptionStrict).Default();
  c.Published(u"OptionCompare", &T::OptionCompare).Default();
}

// ---- J# ----

void TPMJSharpCompilerAction::Describe(ClassBuilder<TPMJSharpCompilerAction>& c) {
  using T = TPMJSharpCompilerAction;
  c.Base<TSourceCompilerAction>()
      .Title(u"Microsoft J# Compiler")
      .HelpPage(2550, u"Plugins\\JSharpCompiler.html");
  c.Published(u"CodePage", &T::CodePage);
  c.Published(u"DisableLangExt", &T::DisableLangExt).Default();
  c.Published(u"JCPA", &T::FJCPA);
  c.Published(u"WarningLevel", &T::WarningLevel).Default();
  c.Published(u"SecureScoping", &T::SecureScoping).Default();
}

// The base has to run first, as it makes the job whose Options take the J# lines. They are handed
// over unexpanded.
TCompilation TPMJSharpCompilerAction::PrepareCompilation() {
  TCompilation job = TSourceCompilerAction::PrepareCompilation();
  job.Options.PackageAssociations = FJCPA.Texts();
  return job;
}

}  // namespace Orvane::DotNet
