/*
 * Writes resource scripts and runs the resource compiler on them, and has the type library
 * generator make a library from its source. GenerateResource returns the script that
 * CompileResource can then be given, while CompileProjectResources writes a script of its own and
 * passes it to CompileResource itself. The programs are started through FTools in FStartingDir, so
 * bare file names on their command lines refer to that folder. Parameters are pieced together as
 * TExpanded, with file names put in after the options around them are expanded.
 */
#include "PlugIns/DelphiPackage/Compiler/ProjectResources.h"

#include "Core/Actions/ActionScript.h"
#include "Core/Actions/CommandLineBuilder.h"
#include "Core/Actions/Complaints.h"
#include "Core/Actions/MessageGroup.h"
#include "Core/ProjectObjects/VersionInfo.h"
#include "Core/Utils/Strings/StringLines.h"
#include "Core/Utils/Strings/StringReplace.h"
#include "PlugIns/DelphiPackage/IDE/InstalledTools.h"
#include "PlugIns/DelphiPackage/Resources/ResourceScript.h"
#include "Runtime/CommandLine.h"
#include "Runtime/Encoding.h"
#include "Runtime/FileSystem.h"
#include "Runtime/Numbers.h"
#include "Runtime/Path.h"

namespace Orvane::Delphi {

using enum TCompilerVersion;
using enum TPMDelphiResourceCompiler;

static Text BaseName(const Text& path) { return Path::ChangeExtension(Path::Name(path), {}); }
static Text Quoted(const Text& path) { return QuoteArgument(PathForProgram(path)); }

// ---- The resource script ----

TExpanded TProjectResources::GenerateResource(const TExpanded& projectFile) const {
  const TMessageGroup group(FAction, u"Generating Resource File....");
  TStrings lines;
  // An empty icon setting is no error: the script then has no MAINICON line.
  const TExpanded icon = TryOrFail({}, [&] { return FAction.ExpandText(FAction.IconFile); });
  if (!icon.empty()) {
    FAction.LogInfo(u"Including ICON File :", icon);
    AddFile(lines, u"MAINICON ICON ", icon);
  }
  if (FAction.IncludeManifest) {
    const TExpanded manifest = FAction.ExpandRequired(u"Manifest File", FAction.ManifestFile);
    FAction.LogInfo(u"Including Manifest File :", manifest);
    for (TextView line : {u"/*", u"Include manifest xml for XP/Vista", u"*/"}) lines.Add(Text(line));
    AddFile(lines, u"1 24 ", manifest);
  }
  AddStyles(lines);
  if (FAction.GetVersionInfo().IncludeVersionInfo) AddVersion(lines, BaseName(projectFile.Value));

  // The script goes to the starting folder and not beside the project: "App.dproj" becomes
  // "App.rc" there.
  TExpanded script = FStartingDir.Changed(Path::WithSeparator);
  script.Append(projectFile.Changed([](const Text& path) {
    return Path::ChangeExtension(Path::Name(path), u".rc");
  }));
  FAction.LogInfo(u"Saving Resource file : ", script);
  // The script is saved in the code page that LanguageSwitches names to the compiler with "-c".
  // The two must stay the same, or the compiler would misread characters beyond ASCII.
  const TEncoding& encoding = TEncoding::OfCodePage(FAction.GetVersionInfo().CodePage);
  WarnOfLostCharacters(FAction, encoding, lines.GetText(), script);
  FileSystem::SaveQuickly(script.Value, encoding.GetBytes(lines.GetText()));
  return script;
}

void TProjectResources::AddFile(TStrings& lines, TextView start, const TExpanded& file) const {
  // False only for rcBorland with a version before Delphi2010. Another type of resource compiler
  // gets true even with an older Delphi.
  const bool isDoubled =
      FAction.GetDelphiVersion() >= Delphi2010 || FAction.GetResourceCompilerType() != rcBorland;
  const Text path = PathInResourceScript(PathOfInput(file.Value), FStartingDir.Value, isDoubled);
  lines.Add(Concat({start, u"\"", path, u"\""}));
}

void TProjectResources::AddStyles(TStrings& lines) const {
  // The styles may be stored on several lines, but are split at semicolons below, so they are
  // brought into one line first. Blank entries, as between two semicolons, are skipped.
  const Text styles = ListInOneLine(FAction.GetOptions()->CustomVCLStyles);
  if (FAction.GetDelphiVersion() < DelphiXE2 || styles.empty()) return;
  for (const Text& style : Split(styles, u';')) {
    if (Trim(style).empty()) continue;
    const Text path = FAction.ExpandRequired(u"Custom VCL Style", style).Value;
    // The file name without its extension becomes the name of the resource: "Carbon.vsf" gives a
    // line that starts with "Carbon VCLSTYLE".
    AddFile(lines, BaseName(path) + u" VCLSTYLE ", TExpanded(path));
  }
}

void TProjectResources::AddVersion(TStrings& lines, const Text& moduleName) const {
  FAction.LogInfo(u"Generating Version Info...");
  // The lines are gathered in a list of their own, so that nothing half done gets into the script
  // when the version is skipped or fails.
  TStrings version;
  bool isSkipped = false;
  const bool isWhole = TVersionInfo::GenerateVersionInfoRC(
      FAction.GetVersionInfo(), version, moduleName, true, [&](Text& fileVersion, Text& productVersion) {
        // A false result of GenerateVersionInfoRC is taken for a failure unless the script asked
        // to skip, so the answer is remembered here to tell the two apart.
        return isSkipped = AskScript(fileVersion, productVersion);
      });
  if (isWhole)
    lines.AddStrings(version);
  else if (!isSkipped)
    Fail();  // the log knows why
}

// Whether the script wants no version.
bool TProjectResources::AskScript(Text& fileVersion, Text& productVersion) const {
  TScriptCall call(FAction, u"OnGenerateResourceScript");
  // Without a handler for the event the version is kept, and both texts stay as they were.
  if (!call) return false;
  // The values are set before the call, so a script that touches none of them skips nothing and
  // changes nothing. Afterwards all three are read back.
  call[u"SkipResource"] = false;
  call[u"FileVersion"] = fileVersion;
  call[u"ProductVersion"] = productVersion;
  call.Run();
  fileVersion = call[u"FileVersion"].ToText();
  productVersion = call[u"ProductVersion"].ToText();
  return call[u"SkipResource"].ToBool();
}

// ---- Resource compilers ----

void TProjectResources::CompileResource(const TExpanded& script, const TExpanded& output) const {
  // An error while the command line is put together is logged under its own heading before the
  // action fails, which sets it apart from errors in running the compiler.
  const TCompiler compiler = [&] {
    try {
      return GetCompiler(script, output);
    } catch (const std::exception& error) {
      FAction.LogError(u"Error setting up Resource compiler");
      Fail(MessageOf(error));
    }
  }();
  if (compiler.Program.empty()) {
    FAction.LogError(u"Resource Compiler exe not found!");
    const bool isBorland = FAction.GetResourceCompilerType() == rcBorland;
    // Only the Borland compiler is found through a system variable, so only its message tells
    // where the path comes from. The path of the others is a setting of the action.
    const Text variable = ResourceCompilerVariable(FAction.GetDelphiVersion());
    Fail(isBorland ? SourceOfPath(u"the resource compiler", variable) : Text());
  }
  if (compiler.Parameters.empty()) Fail(u"Resource Compiler Parameters not set!");
  const TMessageGroup group(FAction, GroupName(compiler));
  FAction.LogInfo(compiler.Parameters);
  // The standard output is held back here and not logged as it comes, since its status depends on
  // the exit code, which is known only at the end. Lines of the error output are logged by Run at
  // once.
  TStrings messages;
  const int32_t exitCode =
      TryOrFail(ShownTexts(u"Error running Resource Compiler : ", compiler.Program, CrLf),
                [&] { return FTools.Run(compiler.Program, compiler.Parameters, FStartingDir, &messages); });
  const TStatusTag tag = exitCode == 0 ? TStatusTag::Information : TStatusTag::Error;  // a Catch gets the errors
  for (auto& [line, object] : messages) FAction.SendMessage(line, tag);
  if (exitCode != 0) Fail(u"Resource Compile Failed.");
  FAction.LogSuccess(u"Resource Compiled OK.");
}

Text TProjectResources::GroupName(const TCompiler& compiler) const {
  switch (FAction.GetResourceCompilerType()) {
    case rcBorland:
      return u"Running Borland Resource compiler....";
    case rcMicrosoft:
      return u"Running Microsoft Resource compiler....";
    default:
      return ShownTexts(u"Running Custom Resource compiler [", compiler.Program, u"]....");
  }
}

TProjectResources::TCompiler TProjectResources::GetCompiler(const TExpanded& script,
                                                            const TExpanded& output) const {
  const bool isBorland = FAction.GetResourceCompilerType() == rcBorland;
  return isBorland ? GetBorlandCompiler(script, output) : GetOtherCompiler(script, output);
}

Text TProjectResources::LanguageSwitches() const {
  const TVersionInfoContainer& version = FAction.GetVersionInfo();
  // Code page 1252 with locale 0x0409 gives "-c1252 -l0409 ". The blank at the end is needed, as
  // callers append the next parameter directly.
  return Concat({u"-c", IntToText(version.CodePage), u" -l", HexText(uint32_t(version.Locale), 4), u" "});
}

TProjectResources::TCompiler TProjectResources::GetBorlandCompiler(const TExpanded& script,
                                                                   const TExpanded& output) const {
  TCompiler compiler;
  compiler.Program = FindTool(FAction, ResourceCompilerVariable(FAction.GetDelphiVersion()));
  compiler.Parameters = TExpanded(u"-v " + LanguageSwitches());
  if (FAction.GetDelphiVersion() == Delphi13) compiler.Parameters.Append(u" -= ..\\bin64\\resinator.exe ");
  compiler.Parameters.Append(script.Changed(Quoted));
  // Without an output name there is no "-fo", and the compiler chooses the name of its result.
  if (output.empty()) return compiler;
  compiler.Parameters.Append(u" -fo");
  // Only the file name is given, so the result lands in FStartingDir, where the compiler runs,
  // whatever folder `output` names.
  compiler.Parameters.Append(output.Changed([](const Text& path) { return Quoted(Path::Name(path)); }));
  return compiler;
}

// The options of the user have "%1%" for the script and "%2%" for what is made of it.
TProjectResources::TCompiler TProjectResources::GetOtherCompiler(const TExpanded& script,
                                                                 const TExpanded& output) const {
  const bool isMicrosoft = FAction.GetResourceCompilerType() == rcMicrosoft;
  const TExpanded name = output.Changed([](const Text& path) { return Quoted(Path::Name(path)); });
  // With no options of the user, rcMicrosoft and the output "App.dres", this becomes "%1%", then "
  // -v %1%", then "-fo%2%  -v %1%". The switch is added in front only if the options have neither
  // "%2%" nor the name of the output.
  Text options = FAction.ResourceCompilerOptions.empty() ? Text(u"%1%") : FAction.ResourceCompilerOptions;
  if (isMicrosoft) options = u" -v " + options;
  // The longer forms are removed first: if "%2%" went first, a "-fo" without a name would be left
  // over.
  if (output.empty())
    for (TextView part : {u"-fo%2%", u"-fo %2%", u"%2%"}) options = ReplaceAll(options, part, {});
  else if (isMicrosoft && options.find(u"%2%") == Text::npos && options.find(name.Value) == Text::npos)
    options = u"-fo%2% " + options;
  TCompiler compiler;
  compiler.Program = FAction.ExpandText(FAction.ResourceCompilerPath, false).Changed([](const Text& path) {
    return Trim(path);
  });
  compiler.Parameters = TExpanded(LanguageSwitches());
  compiler.Parameters.Append(ExpandAround({{u"%1%", script.Changed(Quoted)}, {u"%2%", name}}, Trim(options)));
  // This only warns, and the compiler is still run. The search is for the bare file name, so
  // options that spell out the script themselves raise no warning.
  if (compiler.Parameters.Value.find(Path::Name(script.Value)) == Text::npos)
    FAction.LogWarning(u"The resource compiler isn't given its script: write %1% in ResourceCompilerOptions.");
  return compiler;
}

// Only what lies around the files is expanded: a percent sign in a path is no reference.
TExpanded TProjectResources::ExpandAround(const TFileMarks& files, TextView options) const {
  // The text is cut at the first mark found, and both sides are treated the same way. With "-fo%2%
  // %1%", "%1%" is found first, then the left side is cut at "%2%". The recursion ends because
  // each side is shorter than the text it came from.
  for (auto& [mark, file] : files) {
    const size_t place = options.find(mark);
    if (place == TextView::npos) continue;
    TExpanded line = ExpandAround(files, options.substr(0, place));
    line.Append(file);
    line.Append(ExpandAround(files, options.substr(place + mark.size())));
    return line;
  }
  return FAction.ExpandText(Text(options));
}

// ---- What projects of Delphi 2009 and later have ----

void TProjectResources::CompileProjectResources(const TExpanded& settingsFile) const {
  // A project without a settings file has no such resources, which is no failure.
  if (!FileSystem::FileExists(settingsFile.Value)) return;
  const auto beside = [&](TextView ending) {
    return settingsFile.Changed(
        [&](const Text& path) { return Path::ChangeExtension(path, {}) + Text(ending); });
  };
  // "App.dproj" gives "AppResource.rc" here and "App.dres" as the output below.
  const TExpanded script = beside(u"Resource.rc");
  {
    // The block ends this group before CompileResource opens its own. The return for an empty list
    // leaves the whole method, so nothing is compiled then.
    const TMessageGroup group(FAction, u"Generating Project Resources");
    FAction.LogInfo(u"Loding resources from file : ", settingsFile);
    const std::vector<Text> lines =
        TryOrFail(ShownTexts(u"Error loading RCItem from settings file : ", settingsFile, CrLf),
                  [&] { return GetProjectResources(settingsFile.Value); });
    if (lines.empty()) return;
    FAction.LogInfo(u"Found [", IntToText(int64_t(lines.size())), u"] Project resources.");
    FAction.LogInfo(u"Generating Project resources file : ", script);
    const Text content = Join(lines, CrLf) + Text(CrLf);
    WarnOfLostCharacters(FAction, TEncoding::Ansi(), content, script);
    TryOrFail(u"Error replacing project resources file : ",
              [&] { FileSystem::SaveQuickly(script.Value, TEncoding::Ansi().GetBytes(content)); });
  }
  FAction.LogInfo(u"Compiling project resources file : ", script);
  CompileResource(script, beside(u".dres"));
}

void TProjectResources::GenerateTypeLibrary(const TExpanded& settingsFile) const {
  if (!FileSystem::FileExists(settingsFile.Value)) return;
  const Text source =
      TryOrFail(ShownTexts(u"Error loading RIDL filename from settings file : ", settingsFile, CrLf),
                [&] { return GetRIDLFileName(settingsFile.Value); });
  // Most settings need no type library: without a source named in them there is nothing to do.
  if (source.empty()) return;
  const Text variable = Concat({CompilerOf(FAction.GetDelphiVersion()).VariablePrefix, u"DIR"});
  TExpanded generator = FindTool(FAction, variable);
  if (generator.empty()) {  // the library of an earlier build may do
    FAction.LogError(u"Error detecting path to typlib generator gentlb.exe");
    return FAction.LogError(SourceOfPath(u"the IDE", variable));
  }
  // The variable names the folder of the IDE and not a program, so the rest of the path is added
  // here.
  generator.Append(u"\\bin\\gentlb.exe");

  const Text library = Path::ChangeExtension(source, u".tlb"), options(Trim(FAction.GenTLBOptions));
  TExpanded parameters = FAction.Expand(u"GenTLBOptions", options.empty() ? Text(u"-P") : options);
  // With the source "C:\P\App.ridl" the library is "C:\P\App.tlb" if RIDLOutputSameFolder is set.
  // Otherwise it is "App.tlb", which goes to the starting folder.
  parameters.Append(u" -T" + Quoted(FAction.RIDLOutputSameFolder ? library : Path::Name(library)));
  if (FAction.GetPlatform() == TPlatform::Win64) parameters.Append(u" -E64");
  parameters.Append(u" -D\"");
  parameters.Append(FStartingDir);
  parameters.Append(u"\" " + Quoted(source));

  const TMessageGroup group(FAction, u"Running TypeLib Generator....");
  int32_t exitCode = 0;
  try {
    exitCode = FTools.Run(generator, parameters, FStartingDir);
  } catch (const Exception& error) {  // the library of an earlier build may do
    return FAction.LogError(u"Error running TypeLib Generator : ", generator, CrLf, error.Message());
  }
  // A generator that is missing or can't be started only logs an error, but one that ran and
  // reports failure fails the action.
  if (exitCode != 0) Fail(u"Type Library Generation Failed.");
  FAction.LogSuccess(u"Type Library Generated OK.");
}

}  // namespace Orvane::Delphi
