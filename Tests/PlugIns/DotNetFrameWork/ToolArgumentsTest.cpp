#include "DotNetTest.h"

using namespace Orvane;
using testing::Contains;
using testing::ElementsAre;
using testing::ElementsAreArray;

namespace {

class ToolArgumentsThreads : public TDotNetTest {
protected:
  struct TCase {
    Settings Set;
    std::vector<std::string> Arguments;
  };
  void ExpectArguments(TextView tool, TextView action, const std::vector<TCase>& cases) {
    for (auto& [settings, arguments] : cases)
      EXPECT_THAT(ArgumentsOf(tool, action, settings), ElementsAreArray(arguments)) << ToUtf8(action);
  }
  // The last thing that is said by an action that never comes to run its tool.
  Text ComplaintOf(TextView tool, TextView action, const Settings& settings) {
    const TStandInTool standIn(FFolder.File(tool));
    return Run(action, settings, false).back();
  }
};

}  // namespace

TEST_F(ToolArgumentsThreads, OfTheAssemblyCache) {
  const Settings reference{{u"Force", u"True"},      {u"ReferenceCount", u"True"},   {u"RefScheme", u"FILEPATH"},
                           {u"RefID", u"C:\\a b\\"}, {u"RefDescription", u"My App"}, {u"AssemblyPath", u"a.dll"}};
  ExpectArguments(u"SDK/gacutil.exe", u"GAC Install",
                  {{reference, {"/f", "/r", "FILEPATH", "C:\\a b\\", "My App", "/i", "a.dll"}},
                   {{{u"UseListFile", u"True"}, {u"AssemblyListFile", u"all.txt"}}, {"/il", "all.txt"}}});
  ExpectArguments(u"SDK/gacutil.exe", u"GAC Uninstall",
                  {{{{u"AssemblyName", u"a"}}, {"/u", "a"}},
                   {{{u"UseAssemblyPath", u"True"}, {u"AssemblyPath", u"a.dll"}}, {"/u", "a.dll"}},
                   {{{u"UseAssemblyPath", u"True"}, {u"UseListFile", u"True"}, {u"AssemblyListFile", u"all.txt"}},
                    {"/ul", "all.txt"}}});
  ExpectArguments(u"SDK/gacutil.exe", u"GAC Download Cache",
                  {{reference, {"/ldl"}}, {{{u"DeleteDownloadCache", u"True"}}, {"/cdl"}}});
}

TEST_F(ToolArgumentsThreads, OfManifests) {
  const Settings project{{u"ProjectPath", FFolder.Path()},
                         {u"ProjectName", u"App"},
                         {u"ApplicationFilesPath", u"/a b/"}};
  Settings signedOne = project;
  signedOne.merge(Settings{{u"TargetProcessor", u"x86"},
                           {u"TrustLevel", u"FullTrust"},
                           {u"Certificate", u"c.pfx"},
                           {u"CertPassword", u"secret"}});
  ExpectArguments(u"SDK/mage.exe", u"Manifest Generation and Editing Tool [MAGE]",
                  {{project, {"-New", "Application", "-Name", "App", "-FromDirectory", "/a b"}},
                   {signedOne,
                    {"-New", "Application", "-Name", "App", "-Processor", "x86", "-CertFile", "c.pfx", "-Password",
                     "secret", "-TrustLevel", "FullTrust", "-FromDirectory", "/a b"}},
                   {{{u"ManifestType", u"mmDeployment"},
                     {u"ProjectName", u"App"},
                     {u"AppManifestPath", u"m"},
                     {u"ProviderUrl", u"http://a"}},
                    {"-New", "Deployment", "-Name", "App", "-AppManifest", "m", "-ProviderUrl", "http://a",
                     "-Install", "true"}},
                   {{{u"ManifestType", u"mmUpdate"}, {u"ProjectName", u"App"}, {u"UpdateTarget", u"m"}},
                    {"-Update", "m", "-Name", "App"}}});
  // Where the tool starts, the folder isn't found by its relative name.
  ExpectArguments(u"SDK/mage.exe", u"Manifest Generation and Editing Tool [MAGE]",
                  {{{{u"ProjectPath", FFolder.Path()}, {u"ProjectName", u"App"}, {u"ApplicationFilesPath", u"."}},
                    {"-New", "Application", "-Name", "App", "-FromDirectory", ToUtf8(Path::Absolute(u"."))}}});
  const TStandInTool tool(FFolder.File(u"SDK/mage.exe"), u"echo 'Unrecognized command line argument: x'");
  for (const Text& message : Run(u"Manifest Generation and Editing Tool [MAGE]", signedOne, false))
    EXPECT_EQ(message.find(u"secret"), Text::npos) << ToUtf8(message);
}

TEST_F(ToolArgumentsThreads, OfRegistration) {
  const auto regasm = [](Settings settings) { return settings.insert({u"AssemblyPath", u"a.dll"}), settings; };
  ExpectArguments(u"v4.0/Regasm.exe", u"Register Assembly in COM [REGASM]",
                  {{regasm({{u"ExportToTLB", u"t"}, {u"Codebase", u"True"}}), {"a.dll", "/codebase"}},
                   {regasm({{u"ExportToTLB", u"t"}, {u"RegAsmMode", u"asmGenAndRegTLB"}}), {"a.dll", "/tlb:t"}},
                   {regasm({{u"RegAsmMode", u"asmGenerateRegFile"}}), {"a.dll", "/regfile"}},
                   {regasm({{u"RegAsmMode", u"asmUnregister"}}), {"a.dll", "/unregister"}},
                   {regasm({{u"RegAsmMode", u"asmUnregister"}, {u"UnregisterTlb", u"True"}}),
                    {"a.dll", "/unregister", "/tlb"}}});

  const auto regsvcs = [this](Settings settings) {
    settings.merge(
        Settings{{u"AssemblyFile", FFolder.File(u"a.dll")}, {u"TlbFileName", u"t"}, {u"AppRootDir", u"a b"}});
    return settings;
  };
  const std::string file = ToUtf8(FFolder.File(u"a.dll"));
  ExpectArguments(u"v4.0/regsvcs.exe", u"Serviced Components Installation Tool  [REGSVCS]",
                  {{regsvcs({}), {"/fc", "/appdir:a b", "/reconfig", "/tlb:t", file}},
                   {regsvcs({{u"CreateMode", u"raCreate"}, {u"NoReconfigure", u"True"}}),
                    {"/c", "/appdir:a b", "/tlb:t", file}},
                   {regsvcs({{u"CreateMode", u"raUninstall"}, {u"QuietMode", u"True"}}),
                    {"/u", "/appdir:a b", "/q", file}}});
}

// Projects may have been made on Windows.
TEST_F(ToolArgumentsThreads, PathsHaveTheSeparatorsOfThisSystem) {
  ExpectArguments(u"SDK/sn.exe", u"Generate Key Pair",
                  {{{{u"OutputFile", u"\"my keys\\k.snk\""}}, {"-k", "my keys/k.snk"}}});
  ExpectArguments(u"v4.0/Regasm.exe", u"Register Assembly in COM [REGASM]",
                  {{{{u"AssemblyPath", u"d\\a.dll"},
                     {u"ExportToTLB", u"d\\a.tlb"},
                     {u"RegAsmMode", u"asmGenAndRegTLB"}},
                    {"d/a.dll", "/tlb:d/a.tlb"}}});
  ExpectArguments(u"SDK/gacutil.exe", u"GAC Uninstall", {{{{u"AssemblyName", u"a\\b"}}, {"/u", "a\\b"}}});
  ExpectArguments(u"SDK/TLBImp.exe", u"Type Library Import",
                  {{{{u"TypeLibraryName", u"d\\a.dll\\2"}, {u"AssemblyOutFile", u"o"}},
                    {"d/a.dll\\2", "/out:o"}}});
}

TEST_F(ToolArgumentsThreads, OfTypeLibraries) {
  ExpectArguments(u"SDK/TLBExp.exe", u"Type Library Export",
                  {{{{u"AssemblyName", u"a.dll"}, {u"OutputFile", u"my t"}, {u"Silent", u"True"}},
                    {"a.dll", "/out:my t", "/silent"}}});
  ExpectArguments(u"SDK/TLBImp.exe", u"Type Library Import",
                  {{{{u"TypeLibraryName", u"\"a b.dll\""},
                     {u"ResourceID", u"2"},
                     {u"AssemblyOutFile", u"o"},
                     {u"References", u"x\r\n\r\ny z"},
                     {u"Transform", u"True"}},
                    {"a b.dll\\2", "/out:o", "/reference:x", "/reference:y z", "/transform:DispRet"}}});
  EXPECT_THAT(ComplaintOf(u"SDK/TLBImp.exe", u"Type Library Import",
                          {{u"TypeLibraryName", u"a"}, {u"References", u"x\r\n%Unknown%"}}),
              Starts(u"E Error expanding Reference 2"));
}

TEST_F(ToolArgumentsThreads, OfNativeImages) {
  const Settings assembly{{u"AssemblyPath", FFolder.File(u"my a.dll")}, {u"Queued", u"True"}};
  const std::string file = ToUtf8(FFolder.File(u"my a.dll"));
  ExpectArguments(u"v4.0/ngen.exe", u"NGen 2.0 Install Native Image",
                  {{assembly, {"install", file, "/queue:3"}},
                   {{{u"UseAssemblyName", u"True"},
                     {u"AssemblyName", u"a, Version=1"},
                     {u"UseAppBase", u"True"},
                     {u"AppBasePath", u"b"},
                     {u"NoDep", u"True"}},
                    {"install", "a, Version=1", "/NoDependencies", "/AppBase:b"}}});
  ExpectArguments(u"v4.0/ngen.exe", u"NGen 2.0 Uninstall Native Image",
                  {{assembly, {"uninstall", file, "/queue"}}});
  ExpectArguments(u"v4.0/ngen.exe", u"NGen 2.0 Update Native Images",
                  {{{{u"Verbose", u"True"}}, {"update", "/verbose"}}});
}

TEST_F(ToolArgumentsThreads, OfTheAssembler) {
  ExpectArguments(u"v4.0/ilasm.exe", u"MSIL Assembler [ILASM]",
                  {{{{u"SourceFile", u"a.il\r\n\r\nb c.il\r\n"}, {u"ImageFlags", u"9"}},
                    {"/exe", "a.il", "b c.il"}},
                   {{{u"SourceFile", u"a.il"},
                     {u"OverrideImageBase", u"True"},
                     {u"ImageBase", u"4194304"},
                     {u"BuildDLL", u"True"},
                     {u"UseKey", u"True"},
                     {u"Key", u"@k"}},
                    {"/base=4194304", "/dll", "/key:@k", "a.il"}}});
}

TEST_F(ToolArgumentsThreads, OfTheWebCompiler) {
  constexpr TextView action = u"Precompile ASP.NET 2.0 Application", tool = u"v4.0/aspnet_compiler.exe";
  ExpectArguments(
      tool, action,
      {{{}, {"-v", "/"}},
       {{{u"UsePathSpecifier", u"apMetabase"}, {u"FullMetabasePath", u"LM/1"}, {u"FullRebuild", u"True"}},
        {"-m", "LM/1", "-c"}},
       {{{u"UsePathSpecifier", u"apVirtualPhysical"},
         {u"PhysicalDirPath", u"C:\\my site\\"},
         {u"UseTargetDir", u"True"},
         {u"TargetDirPath", u"out"},
         {u"FullRebuild", u"True"},
         {u"FixedNames", u"True"},
         {u"UseStrongName", u"snKeyFile"},
         {u"KeyFilePath", u"k"},
         {u"DelaySigning", u"True"}},
        {"-v", "/", "-p", "C:\\my site\\", "out", "-fixednames", "-keyfile", "k"}}});
  EXPECT_EQ(ComplaintOf(tool, action, {{u"UsePathSpecifier", u"apVirtualPhysical"}}),
            u"E Physical Directory Path is empty");
}

TEST_F(ToolArgumentsThreads, OfTheUser) {
  const Settings settings{{u"Options", u"/out:a \"b c\""}, {u"StartDir", FFolder.Path()}};
  // The framework is searched first; this one has only an SDK with the tool.
  ExpectArguments(u"SDK/al.exe", u"Run AL.EXE", {{settings, {"/out:a", "b c"}}});
  ExpectArguments(u"v4.0/Aspnet_regiis.exe", u"ASP.Net IIS Registration", {{settings, {"/out:a", "b c"}}});
  for (TextView output : {u"echo trouble >&2", u"echo 'Invalid arguments.'"}) {
    const TStandInTool tool(FFolder.File(u"v4.0/Aspnet_regiis.exe"), output);
    Run(u"ASP.Net IIS Registration", settings, false);
  }
  EXPECT_THAT(ArgumentsOf(u"SDK/sn.exe", u"Run SN.EXE", {}), ElementsAre());
}
