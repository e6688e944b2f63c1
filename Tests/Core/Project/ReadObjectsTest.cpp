/*
 * Tests what happens when a project file that can be read has slips in it: IDs or names that stand
 * twice, lists beside loose entries, settings without effect and misspelt properties. Read loads a
 * text and collects the warnings of that load, so a test can check both the project and what was
 * told about it. Several tests save the result and load it again to show that nothing was dropped.
 * The last one is about the line breaks and the byte order mark of a file that is saved over.
 */
#include "ProjectSupport.h"

#include "Core/Project/XMLProject.h"
#include "Core/Utils/HostHooks.h"
#include "Core/Variables/VariableNamespace.h"

using namespace Orvane;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace {

// Projects with slips that show only when all of the file is read.
struct ReadObjects : ProjectTest {
  Ref<TPMProject> Read(TextView text) {
    Warnings.clear();
    // The hook is global and refers to this fixture, so it is taken away again once Load has
    // returned.
    AssignProjectWarningProc([this](const Text& warning) { Warnings.push_back(ToUtf8(warning)); });
    auto project = Load(text);
    AssignProjectWarningProc(nullptr);
    return project;
  }
  // Warnings of the last Read alone, as it clears them first. They are in UTF-8 for the matchers
  // on std::string.
  std::vector<std::string> Warnings;
};

}  // namespace

TEST_F(ReadObjects, WhatRefersToAnIDMeansTheFirstThatHasIt) {
  auto project = Read(uR"(project
begin
  target
  begin
    name = Build
    targetid = {1}
    action.call
    begin
      id = {a}
      called = {1}
    end
  end
  target
  begin
    name = Default
    targetid = {1}
    action.pack
    begin
      id = {A}
      action.pack
      begin
        id = {b}
      end
    end
  end
end)");
  const auto& targets = *project->GetActionLists();
  const auto build = targets.GetListByName(u"Build"), copy = targets.GetStartActionList();
  EXPECT_EQ(targets.GetListByTargetID(u"{1}"), build);
  EXPECT_EQ(targets.GetListByTargetID(copy->GetTargetID()), copy);
  EXPECT_EQ(Cast<TCallAction>(build->FindActionByID(u"{a}"))->GetReferredTargetID(), u"{1}");

  const auto doubled = copy->GetRootAction()->GetChildAction(0);
  // The replaced ID is forgotten, so the original ID is the new one too. HasLastingID then tells
  // that this ID didn't come from the file, in contrast to {b} just below.
  EXPECT_EQ(doubled->GetOriginalActionID(), doubled->GetObjectID());
  EXPECT_FALSE(doubled->HasLastingID());
  EXPECT_EQ(doubled->GetChildAction(0)->GetObjectID(), u"{b}");
  EXPECT_TRUE(doubled->GetChildAction(0)->HasLastingID());
  const std::string targetID = ToUtf8(copy->GetTargetID()), id = ToUtf8(doubled->GetObjectID());
  // A warning names the line of the second object, the line of the first and the new ID in the
  // syntax of the file.
  EXPECT_THAT(Warnings,
              ElementsAre(AllOf(HasSubstr("line 13: "), HasSubstr("line 3,"), HasSubstr("id = " + targetID)),
                          AllOf(HasSubstr("line 17: "), HasSubstr("line 7."), HasSubstr("id = " + id))));
  // Saving settles the matter: the file that comes out has no doubled IDs.
  Read(Save(project));
  EXPECT_THAT(Warnings, IsEmpty());
}

// What was copied together with a target that is gone keeps its IDs.
TEST_F(ReadObjects, ATargetThatIsReplacedHasNoNamesakes) {
  const Text target = u"target\nbegin\nname = Default\ntargetid = {1}\naction.pack\nbegin\nid = {a}\nend\nend\n";
  auto project = Read(Concat({u"project\nbegin\n", target, target, u"end"}));
  // One warning for the name and none for the IDs: the first target is replaced, so {1} and {a}
  // aren't taken when the second one brings them.
  EXPECT_THAT(Warnings, ElementsAre(HasSubstr("line 12: there is another target Default in line 3")));
  EXPECT_EQ(project->GetActionLists()->GetStartActionList()->GetTargetID(), u"{1}");
  EXPECT_TRUE(project->FindActionByOriginalID(u"{a}"));
}

TEST_F(ReadObjects, NamesThatStandTwiceAreTold) {
  const Text variable = u"variable\nbegin\nname = V\nend\n", target = u"target\nbegin\nname = Clean\nend\n";
  // Wraps a content in an object of the given name. The content must be empty or end with a line
  // break, or else "end" would be joined to its last line.
  const auto in = [](TextView name, const Text& content) {
    return Concat({name, u"\nbegin\n", content, u"end\n"});
  };
  const Text group = in(u"action.group", variable + variable);
  // V stands twice in the project itself, in its list, once in each of these, and in one group. In
  // all four cases they share a namespace, and one warning is expected.
  for (const Text& content : {variable + variable, in(u"tvariablenamespace", variable + variable),
                              variable + in(u"tvariablenamespace", variable), in(u"target", group)}) {
    Read(in(u"project", content));
    EXPECT_THAT(Warnings, ElementsAre(HasSubstr("there is another variable V in line "))) << ToUtf8(content);
  }
  for (const Text& content : {target + target, in(u"targets", target + target)}) {
    Read(in(u"project", content));
    EXPECT_THAT(Warnings, ElementsAre(HasSubstr("there is another target Clean in line "))) << ToUtf8(content);
  }
  // Here V stands three times without a warning, as the project and the two groups have a
  // namespace each. An inner variable may have the name of an outer one.
  Read(in(u"project", variable + in(u"target", in(u"action.group", variable) + in(u"action.group", variable))));
  EXPECT_THAT(Warnings, IsEmpty());
}

// People write some targets and variables into the project itself, and others into the lists of it.
TEST_F(ReadObjects, WhatStandsBesideAListStays) {
  auto project = Read(uR"(project
begin
  variable
  begin
    name = A
  end
  target
  begin
    name = First
    action.pack
    begin
    end
  end
  targets
  begin
    target
    begin
      name = Second
    end
  end
  tvariablenamespace
  begin
    variable
    begin
      name = B
    end
  end
  target.args
  begin
    target.arg
    begin
      name = C
    end
  end
end)");
  EXPECT_TRUE(project->GetVariables()->ContainsVariable(u"A") && project->GetVariables()->ContainsVariable(u"B"));
  for (TextView name : {u"First", u"Second"}) EXPECT_TRUE(project->GetActionLists()->GetListByName(name));
  // Only the parameters are out of place, as they belong to a target. The loose and the listed
  // targets and variables are put together without a word.
  EXPECT_THAT(Warnings, ElementsAre(HasSubstr("line 28: project can't have target.args in it")));
  // Though refused, the parameters are kept and written back.
  EXPECT_NE(Save(project).find(u"name = C"), Text::npos);
}

TEST_F(ReadObjects, ListsOfATargetThatStandTwiceAllCount) {
  const auto in = [](TextView name, TextView content) {
    return Concat({name, u"\nbegin\n", content, u"\nend\n"});
  };
  Text content = u"name = Default\n";
  // Each round adds a list of parameters, a root action and a list of dependencies, so the target
  // has two of each.
  for (Text name : {u"A", u"B"})
    content += in(u"target.args", in(u"target.arg", u"name = " + name)) +
               in(u"trootaction", in(u"action.pack", {})) +
               in(u"target.dependencies", in(u"target.dependency", u"targetid = " + name));
  auto project = Read(in(u"project", in(u"target", content)));
  auto target = project->GetActionLists()->GetStartActionList();
  EXPECT_THAT(Warnings, IsEmpty());
  // One action from each root action, so the second was added to the first and didn't replace it.
  EXPECT_EQ(target->GetActionCount(), 2);
  EXPECT_EQ(target->GetParameters()->GetCount(), 2);
  // Entries keep the order of the file: A is 0 and B, from the second list, is 1.
  EXPECT_EQ(target->GetDependencies()->IndexOf(u"B"), 1);
}

// The format writes one into each such action.
TEST_F(ReadObjects, AnEmptyListOfParametersIsFine) {
  Read(u"project\nbegin\ntarget\nbegin\naction.project.include\nbegin\nprojectparametercollection\nbegin\n"
       u"end\nend\nend\nend");
  EXPECT_THAT(Warnings, IsEmpty());
}

TEST_F(ReadObjects, SettingsForAWholeTargetAreTold) {
  auto project = Read(uR"(project
begin
  target
  begin
    name = Default
    trootaction
    begin
      id = {1}
      actioncomment = "All of it"
      enabled = false
      tbuildscript
      begin
        name = Condition
        script = False
      end
      action.pack
      begin
      end
      action.pack
      begin
      end
    end
  end
end)");
  EXPECT_THAT(Warnings, ElementsAre(HasSubstr("line 6: enabled of trootaction does nothing"),
                                    HasSubstr("line 6: the script Condition of trootaction does nothing")));
  auto root = project->GetActionLists()->GetStartActionList()->GetRootAction();
  // The root is marked as not enabled, yet the run still goes on from its first action to the
  // second.
  EXPECT_EQ(root->GetNextAction(*root->GetChildAction(0)), root->GetChildAction(1));
}

// A name that no class has as a property, but which is that of a class.
TEST_F(ReadObjects, AMisspeltPropertyComesBackFromXml) {
  // "variable" is the name under which a class is stored, so in XML this property could be taken
  // for an object. Blanks in the values must survive too.
  for (TextView value : {u"V", u"\" \"", u"\"a b\""}) {
    auto project = Read(Concat({u"project\nbegin\ntarget\nbegin\nname = Default\naction.pack\nbegin\nvariable = ",
                                value, u"\nend\nend\nend"}));
    const Text before = Save(project);
    auto written = Make<TMemoryStream>();
    ASSERT_TRUE(TXMLProjectWriter().WriteToStream(project, *written, TEncoding::Utf8(), true));
    auto xml = Make<TStringStream>(u"\uFEFF" + FromUtf8(written->Content()));
    auto read = Cast<TPMProject>(TXMLProjectReader(cCurrentProjectFileVersion).LoadFromStream(*xml));
    EXPECT_EQ(ToUtf8(Save(read)), ToUtf8(before));
  }
}

// Else a version control shows every line of a project as changed, once a designer has saved it.
TEST_F(ReadObjects, ASavedFileKeepsItsLineBreaksAndItsMark) {
  const TemporaryFolder folder;
  const std::string mark = "\xEF\xBB\xBF";
  for (TextView name : {u"a.pmp8", u"a.pmx8"})
    for (std::string start : {"", mark.c_str()})
      for (std::string lineBreak : {"\n", "\r\n"}) {
        // The file has to exist before it is saved, because its line breaks and its mark are what
        // the writer goes by. The loops give eight such files.
        const Text file = folder.File(name, start + "project" + lineBreak + "begin" + lineBreak + "end");
        auto writer = TProjectWriterFactory::CreateWriter(file);
        ASSERT_TRUE(writer->WriteToFile(Make<TPMProject>(), file, TEncoding::Utf8()));
        const Bytes saved = FileSystem::ReadFile(file);
        // The mark is kept in the text format alone. A .pmx8 file is written without one, even
        // over a file that had it.
        EXPECT_EQ(saved.starts_with(mark), !start.empty() && name.ends_with(u"pmp8"));
        EXPECT_EQ(saved.find('\r') != Bytes::npos, lineBreak == "\r\n");
        // Another encoding that is asked for wins over the old file: UTF-16 starts with its own
        // mark, the bytes FF FE.
        ASSERT_TRUE(writer->WriteToFile(Make<TPMProject>(), file, TEncoding::Unicode()));
        EXPECT_TRUE(FileSystem::ReadFile(file).starts_with("\xFF\xFE"));
      }
}
