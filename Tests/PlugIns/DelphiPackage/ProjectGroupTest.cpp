#include "PlugIns/PackageOutlineTest.h"

using namespace Orvane;

namespace {

class ProjectGroupThreads : public TPackageOutlineTest {
protected:
  // The projects of a group with this content, their paths from the folder of the group.
  Text ProjectsOf(BytesView group) {
    Variables.clear();
    Define(u"V");
    Define(u"Group", FFolder.File(u"all.bpg", group));
    const Text said = Said(u"tbpgfileiterator PMVariable=V BPGFile=\"%Group%\"\n  say %V%");
    return ReplaceAll(said, FFolder.Path() + u"/", u"~");
  }
};

}  // namespace

TEST_F(ProjectGroupThreads, GivesItsProjects) {
  const std::pair<BytesView, TextView> cases[] = {
      {"ROOT = x\n  PROJECTS = A.exe  B.exe\n#---\n", u"A.exe B.exe"},
      {"PROJECTS = A.exe B.exe \\\n  C.exe D.exe \\\n  E.exe\n#---\n", u"A.exe B.exe C.exe D.exe E.exe"},
      {"PROJECTS = A.exe B.bpl a.exe\n\ndefault: $(PROJECTS)\na.exe: A.dpr\n  $(DCC)\nB.bpl: "
       "pkg/../lib/B.dpk\nC: x\n",
       u"~A.dpr ~lib/B.dpk a.exe"},
      {"PROJECTS = A.exe\n\nA.exe : A.dpr\n", u"A.exe"},
      {"PROJECTS = A.exe\nA.exe: A.dpr\n", u"~A.dpr"},
      {"PROJECTS = A.exe", u"A.exe"},
      {"PROJECTS =", u""},
  };
  for (auto& [group, projects] : cases) EXPECT_EQ(ProjectsOf(group), projects) << group;
}

TEST_F(ProjectGroupThreads, SaysWhyItCannotBeRead) {
  EXPECT_EQ(ProjectsOf("PROJECTS = A.exe \\\n"),
            u"Error while reading BPG File \"~all.bpg\": The file ends within the list of projects. !");
  EXPECT_TRUE(ProjectsOf("<Project><Projects Include='a.dproj'/></Project>")
                  .starts_with(u"Error while reading BPG File \"~all.bpg\": It has no line with PROJECTS."));
  EXPECT_TRUE(
      Said(u"tbpgfileiterator PMVariable=V BPGFile=%Nowhere%").starts_with(u"Error Expanding File Spec : "));
}
