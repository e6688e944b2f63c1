#include "Core/Actions/Packages/PackageLoadContext.h"
#include "Core/Actions/Packages/PackageLoader.h"
#include "Core/OutlinedProject.h"
#include "PlugIns/StandInTool.h"

using namespace Orvane;
using testing::ElementsAre;

namespace {

// Builds whole small projects, with scripts in the place of the tools.
class CompilerRunThreads : public TOutlineTest {
protected:
  static void SetUpTestSuite() {
    TOutlineTest::SetUpTestSuite();
    CorePackageLoaderService()->LoadPackage(FromUtf8(TEST_PLUGIN_PATH), TPackageLoadContext(true));
  }
  CompilerRunThreads() { Define(u"Here", Folder.Path()); }

  TStandInTool Tool(const Text& variable, TextView name, TextView behaviour = {}) {
    TStandInTool tool(Folder.File(Concat({u"tools/", name})), behaviour);
    Define(variable, tool.GetPath());
    return tool;
  }
  Text Sample(TextView name) {
    return Folder.File(Text(name), FileSystem::ReadFile(Concat({FromUtf8(TEST_FILES_DIR), u"/Projects/", name})));
  }
  Text Read(TextView name) { return Shown(FromUtf8(FileSystem::ReadFile(Folder.File(Text(name))))); }
  Text Shown(const Text& text) { return ReplaceAll(text, Folder.Path(), u"~"); }
  std::vector<std::string> Names() {
    std::vector<std::string> names;
    for (auto& each : FileSystem::ListNames(Folder.Path()))
      if (!each.IsDirectory) names.push_back(ToUtf8(each.Name));
    return names;
  }

  TemporaryFolder Folder;
};

}  // namespace

TEST_F(CompilerRunThreads, BuildsAnOldProject) {
  Folder.File(u"Ledger7.dpr", "program Ledger7;");
  Sample(u"Ledger7.dof");
  Folder.File(u"Ledger7.cfg", "-mine");
  auto compiler = Tool(u"DELPHI7", u"dcc32.exe", u"cat Ledger7.cfg > seen.txt; echo 'a.pas(3) Warning: W1000 x'; echo 'a.pas(3) Hint: H2 x';echo '1234 lines, 0.1 seconds'");
  auto resources = Tool(u"DELPHI7_BRCC32", u"brcc32.exe");
  for (auto& l : Run(u"tdelphicompileraction ProjectFile=%Here%/Ledger7.dpr DelphiVersion=Delphi7 IncludeVerInfo=True UseVersionFromDOF=True UpdateDofFile=True\n"))
    std::puts(ToUtf8(Shown(l)).c_str());
  for (auto& n : Names()) std::puts(("== " + n).c_str());
  for (auto& n : compiler.Arguments()) std::puts(("dcc " + n).c_str());
  for (auto& n : resources.Arguments()) std::puts(("rc " + n).c_str());
  std::puts(ToUtf8(Read(u"Ledger7.rc")).c_str());
  std::puts(ToUtf8(Read(u"seen.txt")).c_str());
  std::puts(ToUtf8(Read(u"Ledger7.dof")).c_str());
}
