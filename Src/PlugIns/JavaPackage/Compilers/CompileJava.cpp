/*
 * Runs a Java compiler as one action of a project. Execute finds the compiler first, then builds
 * the command line from class path, options and source files, and at last runs it in the base
 * directory, where a nonzero exit code makes the action fail. The compiler comes from a JDK in the
 * options or, when no JDK is named and the options have none, from the environment. AdaptSettings
 * keeps the compiler's own settings object in step with the chosen JDK, from construction and
 * loading on.
 */
#include "PlugIns/JavaPackage/Compilers/CompileJava.h"

#include "Core/Actions/Complaints.h"
#include "Core/Actions/FolderTree.h"
#include "Core/Utils/Files/FileInfo.h"
#include "Core/Utils/Files/PathUtils.h"
#include "Core/Utils/Machine/RunProcess.h"
#include "PlugIns/JavaPackage/Compilers/JDKOptions.h"
#include "PlugIns/JavaPackage/JavaPaths.h"
#include "Runtime/CommandLine.h"
#include "Runtime/Numbers.h"
#include "Runtime/Path.h"
#include "Runtime/Process.h"

namespace Orvane::Java {

void TPMJavaCompilerAction::Describe(ClassBuilder<TPMJavaCompilerAction>& c) {
  using T = TPMJavaCompilerAction;
  c.Base<TPMAction>().Title(u"Java Compiler").HelpPage(2270, u"Plugins\\JavaCompiler.html");
  c.Published(u"BaseDirectory", &T::FBaseDirectory);
  // SetAssertions and SetTarget apply the same rule, so Assertions can't stay true with a target
  // below jt14, whichever of the two is set last.
  c.Published(u"Assertions", &T::FAssertions, &T::SetAssertions).Default();
  c.Published(u"ClassPath", &T::FClassPath);
  c.Published(u"DisableWarnings", &T::FDisableWarnings).Default();
  c.Published(u"DestDirectory", &T::FDestDirectory);
  c.Published(u"SourcePath", &T::FSourcePath);
  c.Published(u"Encoding", &T::FEncoding);
  c.Published(u"JVMOptions", &T::FJVMOptions);
  c.Published(u"Verbose", &T::FVerbose).Default();
  c.Published(u"Deprecation", &T::FDeprecation).Default();
  c.Published(u"BootClassPath", &T::FBootClassPath);
  c.Published(u"ExtDirs", &T::FExtDirs);
  c.Published(u"DebugOptions", &T::FDebugOptions).Default();
  c.Published(u"AdditionalArgs", &T::FAdditionalArgs);
  c.Published(u"SourceFiles", &T::FSourceFiles);
  c.Published(u"Target", &T::FTarget, &T::SetTarget).Default();
  c.Published(u"JDK", &T::FJDK);
  c.Published(u"CompilerType", &T::FCompilerType);
  // An empty name is enough only when the options have no JDK and the environment offers a
  // compiler. Whether a given name is known is not looked at here; FindKit does that when the
  // action runs.
  c.Required(u"JDK", u"A JDK has not been specified", [](const T& t) {
    return t.TakesKitOfEnvironment() ? !t.CompilerOfEnvironment().empty() : !t.FJDK.empty();
  });
  c.Hide({u"CompilerSettings", u"DebugOptions", u"JDK", u"CompilerType"});
  c.Captions({u"[Compiler Options]", u"DisableWarnings=Disable Warnings", u"Deprication=Deprication",
              u"Assertions=Assertions", u"Verbose=Verbose", u"Encoding=Encoding", u"[Paths]",
              u"ClassPath=Class Path", u"SourcePath=Source Path", u"[Addtional Options]",
              u"JVMOptions=JVM Options", u"AdditionalArgs=Additional Arguments", u"[Cross Compiling]",
              u"BootClassPath=Boot Class Path", u"ExtDirs=Extension Directories", u"Target=Target JVM",
              u"[Project]", u"SourceFiles=Source Files", u"DestDirectory=Destination Directory",
              u"BaseDirectory=Base Directory"});
  c.Help({u"BaseDirectory=Where the compiler starts, and relative names with it",
          u"SourceFiles=Names with blanks in quotes; * and ? may stand in them",
          u"Target=jtDefault is what the compiler makes by itself. Those since Java 9 refuse jt14",
          u"JDK=The name of one in the options. Where they have none, that of JAVA_HOME or of the PATH counts"});
}

void TPMJavaCompilerAction::AfterConstruction() {
  TPMAction::AfterConstruction();
  // The name has to be set before AdaptSettings, which looks up the compiler by it. Without
  // options or a default JDK it stays empty.
  if (const auto options = JDKOptions())
    if (const auto jdk = options->GetDefaultJDK()) FJDK = jdk->Name;
  AdaptSettings();
  SetCanTerminate(true);
}

void TPMJavaCompilerAction::SetTarget(TJavaTarget value) {
  // Must be stored first, because SetAssertions compares the new value with FTarget.
  FTarget = value;
  SetAssertions(FAssertions);  // which older versions don't have
}

// ---- The settings of the compiler ----

void TPMJavaCompilerAction::AdaptSettings() {
  const auto options = JDKOptions();
  // A name the options don't know gives null here, and the compiler type that was stored stays in
  // force.
  const auto jdk = options ? options->GetJDKInfoByName(FJDK) : nullptr;
  if (jdk) FCompilerType = jdk->CompilerType;  // else a project keeps what is for a JDK of other machines
  const auto fresh = NewJavaCompilerSettings(FCompilerType);
  // The fresh object is made mainly to compare classes. If the class is the same, the old object
  // stays and with it the values the user entered; otherwise the fresh one takes its place, which
  // is null for a compiler without settings of its own.
  const bool isForThisCompiler = fresh && FSettings && &fresh->GetClass() == &FSettings->GetClass();
  if (!isForThisCompiler) FSettings = fresh;
}

void TPMJavaCompilerAction::GetChildren(const TSerializeChildProc& proc) const {
  TPMAction::GetChildren(proc);
  if (FSettings) proc(FSettings);
}

void TPMJavaCompilerAction::AddChildObject(const Ref<TSerializableObject>& child) {
  TPMAction::AddChildObject(child);
  // Takes settings of whatever compiler they are for. AdaptSettings, called from Loaded, replaces
  // them if their class doesn't fit the JDK.
  if (const auto settings = Cast<TPMJavaCompilerSettings>(child)) FSettings = settings;
}

void TPMJavaCompilerAction::Loaded() {
  TPMAction::Loaded();
  AdaptSettings();
}

// ---- The compiler ----

bool TPMJavaCompilerAction::TakesKitOfEnvironment() const {
  // Both conditions count: a name that the options don't know is an error in FindKit and doesn't
  // lead to the environment.
  return FJDK.empty() && JDKOptions()->GetJDKs().empty();
}

Text TPMJavaCompilerAction::CompilerOfEnvironment() const {
  const Text home = NativePath(GetVariableAsString(u"JAVA_HOME"));
  // JAVA_HOME wins whenever it is set; the PATH is searched only when it is empty.
  if (!home.empty()) return Path::Join(home, u"bin/javac");
  Text compiler;
  TPathUtils::SearchPath(GetVariableAsString(u"PATH"), u"javac", compiler);
  return compiler;
}

TPMJavaCompilerAction::TKit TPMJavaCompilerAction::FindKit() {
  const auto options = JDKOptions();
  const Text place = options->WhereToSet(u"Name0 and Home0");
  if (TakesKitOfEnvironment()) {
    const TExpanded program(Path::Absolute(CompilerOfEnvironment()));  // it runs in the BaseDirectory
    if (program.empty()) Fail(u"There is no JDK. Install one, set JAVA_HOME, or write ", place);
    // The environment doesn't tell the version, so the entry for 1.8 decides which options the
    // compiler is given. The class path of the kit stays empty, since only a JDK of the options
    // has one.
    return {*FindJavaCompiler(u"Oracle Javac 1.8"), program, {}};
  }
  const auto jdk = options->GetJDKInfoByName(FJDK);
  if (!jdk) Fail(u"JDK Configuration : ", FJDK, u" was not found. Check JDK settings: ", place);
  // The stored type is only a name. It has to lead to an entry, because that entry holds the
  // relative path of the executable and says which options the compiler takes.
  const TJavaCompiler* compiler = FindJavaCompiler(jdk->CompilerType);
  if (!compiler) Fail(u"Compiler Adapter for : ", jdk->CompilerType, u" was not found. Check JDK settings");
  LogInfo(u"Using Compiler : ", jdk->CompilerType);
  const TExpanded program = Expand(u"JDKDir", jdk->JDKDir).Changed([&](const Text& home) {
    return FindProgramFile(Path::Join(NativePath(home), NativePath(compiler->Executable)));
  });
  return {*compiler, program, jdk->ClassPath};
}

// ---- The command line ----

TExpanded TPMJavaCompilerAction::GetClassPath(const TKit& kit) const {
  // Java searches the list from left to right, so the current folder and the JDK come before the
  // user's entries, and the destination is last. With kit path a.jar, ClassPath b.jar and
  // destination out, the text is .;a.jar;b.jar;out before NativePathList adapts it. Empty parts
  // leave their semicolons: without a.jar and b.jar it is .;;;out.
  TExpanded path = Expand(u"ClassPath", Concat({u".;", kit.ClassPath, u";", FClassPath}));
  path.Append(u";");
  path.Append(Expand(u"Destination Directory", FDestDirectory).Changed(Trim));
  return path.Changed(NativePathList);
}

void TPMJavaCompilerAction::AddOptions(TCommandLine& line, const TJavaCompiler& compiler) const {
  AddPaths(line, u"-d", u"Destination Directory", FDestDirectory);
  line.AddSwitches({{u"-deprecation", FDeprecation}});
  line.AddOption(u"-encoding", u"Encoding", Text(Trim(FEncoding)));
  AddDebugOptions(line, compiler);
  line.AddSwitches({{u"-nowarn", FDisableWarnings}});
  AddVersions(line, compiler);
  AddPaths(line, u"-sourcepath", u"Source Path", FSourcePath);
  line.AddSwitches({{u"-verbose", FVerbose}});
  AddPaths(line, u"-bootclasspath", u"BootClassPath", FBootClassPath);
  AddPaths(line, u"-extdirs", u"Extension Dirs", FExtDirs);
  const TExpanded machineOptions = ExpandCommandLine(u"JVM Options", FJVMOptions).Changed(Trim);
  // The prefix -J hands an option on to the virtual machine that runs the compiler: -Xmx512m
  // becomes -J-Xmx512m. An empty setting is left out, or a bare -J would be on the line.
  if (!machineOptions.empty())
    line.AddArgument(machineOptions.Changed([](const Text& options) { return u"-J" + options; }));
  // Null for compilers that have no settings of their own.
  if (FSettings) FSettings->AddSwitches(line, *this);
  line.AddParameters(u"Additional Args", FAdditionalArgs);
}

void TPMJavaCompilerAction::AddPaths(TCommandLine& line, TextView option, TextView setting,
                                     const Text& paths) const {
  AddPathOption(line, option, Expand(setting, paths).Changed(NativePathList));
}

void TPMJavaCompilerAction::AddDebugOptions(TCommandLine& line, const TJavaCompiler& compiler) const {
  // The index is cast to TJavaDebugOption below, so the names must stay in the order of its
  // members.
  static constexpr TextView names[] = {u"source", u"lines", u"vars"};
  std::vector<Text> parts;
  for (size_t i = 0; i < std::size(names); i++)
    if (FDebugOptions.Contains(TJavaDebugOption(i))) parts.emplace_back(names[i]);
  // All three together are the plain -g. Source and lines alone give -g:source,lines, but only if
  // the compiler takes such a list; if it doesn't, or if nothing is chosen, no switch is added and
  // the compiler's default holds.
  if (parts.size() == std::size(names)) line.AddSwitches({{u"-g", true}});
  else if (compiler.TakesDebugList && !parts.empty()) line.AddArgument(TExpanded(u"-g:" + Join(parts, u",")));
}

void TPMJavaCompilerAction::AddVersions(TCommandLine& line, const TJavaCompiler& compiler) const {
  using enum TJavaTarget;
  // With jtDefault neither -source nor -target is given, and the compiler decides on both.
  if (FTarget == jtDefault) return;
  const Text version = u"1." + IntToText(int(FTarget));
  // The number of the enumerator is the part after the dot, so jt14 gives 1.4. Assertions ask for
  // -source because javac 1.4 took assert for a keyword only with -source 1.4. A compiler whose
  // own target is newer gets it too, so that the language matches the older target.
  if (FAssertions || compiler.OwnTarget > FTarget) line.AddArgument(u"-source", version, TQuoted::qtNone);
  if (compiler.TakesTarget) line.AddArgument(u"-target", version, TQuoted::qtNone);
}

namespace {

// On Windows the compilers look for the files of a mask; here shells do, and there is none between. What has no
// files stays, and the compiler says what it misses.
TExpanded WithFilesOfMasks(TExpanded sourceFiles, TextView folder) {
  std::vector<Text> files;
  for (const Text& argument : SplitCommandLine(sourceFiles.Value)) {
    const Text spec = NativePath(argument), place = Path::Folder(spec);
    const size_t count = files.size();
    if (TFileSpec::HasWildcards(Path::Name(spec)))
      for (const TFileEntry& entry :
           FileSystem::List(Path::Absolute(place.empty() ? u"." : place, folder), Path::Name(spec)))
        if (!entry.IsDirectory()) files.push_back(FoundFileArgument(place + entry.Name));
    // Nothing was added for this argument: either it is a plain name or its mask matched no file.
    // It is passed on itself, in quotes where needed.
    if (files.size() == count) files.push_back(QuoteArgument(spec));
  }
  sourceFiles.Value = Join(files, u" ");
  return sourceFiles;
}

}  // namespace

// ---- The run ----

namespace {

// The option with the class path. What is too long for a command line goes through a file.
class TClassPathOption {
public:
  explicit TClassPathOption(const TExpanded& list)
      : FText(list.Changed([](const Text& text) { return Concat({u"-classpath \"", text, u"\""}); })) {
    constexpr size_t longest = 255;
    // The limit applies to the list alone, without the option name and the quotes. A list of 255
    // characters still goes on the command line; one of 256 goes to a file.
    if (list.Value.size() <= longest) return;
    FFile = TFileInfo::GetTemporaryFileName(u"pmt");
    // The file holds the whole option, not only the list, because the compiler puts the content of
    // an @ file in the place of that argument.
    FileSystem::SaveQuickly(FFile, ToUtf8(FText.Value));
  }
  // The object owns its temporary file, and a copy would delete the same file a second time.
  TClassPathOption(const TClassPathOption&) = delete;
  ~TClassPathOption() {
    // An exception must not leave a destructor: it would end the program, and a file left behind
    // is no reason to fail.
    try {
      if (!FFile.empty()) FileSystem::DeleteFile(FFile);
    } catch (const Exception&) {
      // The file is gone already, or somebody else will delete it.
    }
  }
  TExpanded GetArgument() const { return FFile.empty() ? FText : TExpanded(u"@" + QuoteArgument(FFile)); }

private:
  const TExpanded FText;
  Text FFile;
};

}  // namespace

bool TPMJavaCompilerAction::Execute() {
  const TKit kit = FindKit();
  const TExpanded folder = Expand(u"BaseDirectory", FBaseDirectory).Changed(NativePath);
  // An empty directory is allowed and skips this check.
  if (!folder.empty() && !FileSystem::DirectoryExists(folder.Value))
    Fail(u"Base directory does not exist : ", folder, ButThereIs(folder));
  auto line = Make<TCommandLine>(*this);
  // Has to live until Compile returns. The command line may hold only the name of the temporary
  // file, which the destructor deletes.
  const TClassPathOption classPath(GetClassPath(kit));
  line->AddArgument(classPath.GetArgument());
  AddOptions(*line, kit.Compiler);
  line->AddArgument(WithFilesOfMasks(ExpandCommandLine(u"Source Files", FSourceFiles), folder.Value));
  Compile(kit.Program, *line, folder.Value);
  return true;
}

// What the compiler complains of, a line each: "A.java:3: error: ';' expected".
static Text ErrorsIn(const TStrings& output) {
  Text errors;
  // The line break goes in front, so the list can follow the exit code directly, and without
  // errors nothing is added to the message.
  for (auto& [line, object] : output)
    if (PosText(u"error:", line) || PosText(u"error :", line)) errors += Concat({CrLf, line});
  return errors;
}

// Also what a compiler says that has found nothing wrong is a part of the log.
void TPMJavaCompilerAction::Compile(const TExpanded& program, const TCommandLine& line, const Text& folder) {
  TStrings output;
  const int exitCode = TryOrFail(u"An error occurred while running the compiler\r\n", [&] {
    // The signal lets a user's request to stop reach the running compiler, as AfterConstruction
    // has announced with SetCanTerminate.
    return RunProcess(program.Value, line.GetAsString(), true, folder, &output, GetTerminateSignal().get());
  });
  // Logged before the exit code is tested, because Fail leaves the method and the output would be
  // lost just when it is needed. The log takes GetAsLogString, not the string that was run; keep
  // the two apart.
  LogInfo(u"Using compiler : ", program, u"\r\n  with command line  : ", line.GetAsLogString(), CrLf,
          output.GetText());
  if (exitCode != 0) Fail(u"The compiler returned : ", IntToText(exitCode), ErrorsIn(output));
}

}  // namespace Orvane::Java
