/*
 * Loads a build context from XML files and checks the tree that scripts and native code see. Read
 * follows a dotted path as a script would, while other tests use the native getters. A test begins
 * with an empty context, LoadSample fills it, and later loads work on what is already there. That
 * order matters where a test checks what a refused or failed load leaves behind.
 */
#include "Core/BuildContext/HalyardContext.h"
#include "Core/BuildContext/RegisterBuildContextTypes.h"

#include "Support.h"

#include <gmock/gmock.h>

namespace Orvane {
namespace {

struct BuildContext : testing::Test {
  static void SetUpTestSuite() { RegisterBuildContextTypes(); }

  // The value that a script reads by a path such as "build.version.dotnet.major".
  Variant Read(TextView path) const {
    // Each part is looked up in the object that the part before it gave.
    // `build.changesets.0.comment` goes from the build to its list, to the item named `0` and to
    // its comment, so a list index is a name like the others.
    Variant value = FContext;
    for (const Text& name : Split(path, u'.')) {
      auto object = Cast<IScriptObject>(value.ToObject());
      int id = object->GetIDOfName(name);
      // A plain Exception that names the missing part alone, so tests can tell it from the
      // EListError of a list.
      if (id == IScriptObject::UnknownName) throw Exception(u"unknown: " + name);
      EXPECT_EQ(object->KindOf(id), ScriptMember::Value);  // JavaScript and Python ask first
      value = object->Invoke(id, {});
    }
    return value;
  }
  bool LoadSample() { return FContext->LoadFromFile(FromUtf8(TEST_FILES_DIR "/Context.xml")); }

  // GoogleTest makes a new fixture for each test, so no test sees what another one loaded.
  Ref<TPMHalyardContext> FContext = Make<TPMHalyardContext>();
  TemporaryFolder FFolder;
};

TEST_F(BuildContext, WithoutAServerAllIsThereAndEmpty) {
  // A missing file and one whose root element isn't closed both give false without an exception.
  EXPECT_FALSE(FContext->LoadFromFile(FFolder.File(u"missing.xml")));
  EXPECT_FALSE(FContext->LoadFromFile(FFolder.File(u"broken.xml", "<context context-major-version='2'>")));
  EXPECT_FALSE(Read(u"isrunningunderhalyard").ToBool());
  // The inner objects exist even without data, so a path of several steps reads 0 and doesn't end
  // at a null on the way.
  for (TextView zero : {u"build.id", u"build.buildnumber", u"build.changesets.count", u"repos.count",
                        u"agentproperties.count", u"build.version.dotnet.major"})
    EXPECT_EQ(Read(zero), Variant(0)) << ToUtf8(zero);
  EXPECT_EQ(Read(u"build.project.name"), Variant(u""));
}

TEST_F(BuildContext, ScriptsReadTheWholeTree) {
  ASSERT_TRUE(LoadSample());
  // Values are compared as text, so numbers, flags and dates can share a table. The spelling of
  // the paths is what scripts depend on: `elasped` reads 90, while a later test expects `elapsed`
  // to be unknown. A list item is found by place or by name, as `agentproperties.cores` shows.
  const std::pair<TextView, TextView> cases[] = {
      {u"IsRunningUnderHalyard", u"True"},
      {u"build.id", u"4711"},
      {u"build.buildnumber", u"32"},
      {u"build.elasped", u"90"},
      {u"build.hasnewchnages", u"True"},
      {u"build.priority", u"High"},
      {u"build.startedat", u"2024-03-05 14:07:09"},
      {u"build.timeonqueue", u"12"},
      {u"build.startedby", u"Ann"},
      {u"build.worlspacepath", u"/agent/work"},
      {u"build.project.id", u"p1"},
      {u"build.project.slug", u"shop"},
      {u"build.version.dotnet.major", u"8"},
      {u"build.version.dotnet.minor", u"1"},
      {u"build.version.dotnet.revision", u"0"},
      {u"build.version.windows.release", u"0"},
      {u"build.changesets.count", u"2"},
      {u"build.changesets.0.repochangesetid", u"9f3c"},
      {u"build.changesets.0.comment", u"Fix <all> & more"},
      {u"build.changesets.0.triggeredbuild", u"True"},
      {u"build.changesets.0.created", u"2024-03-05 13:00:00"},
      {u"build.changesets.0.repository.name", u"shop.git"},
      {u"build.changesets.0.branch.branchname", u"refs/heads/main"},
      {u"build.changesets.0.branch.displayname", u"main"},
      {u"build.changesets.0.files.0.filename", u"Cart.cs"},
      {u"build.changesets.0.files.0.relativepathtofile", u"src/Cart.cs"},
      {u"build.changesets.0.files.0.actionname", u"Modified"},
      {u"build.changesets.0.files.0.date", u"2024-03-05 12:59:00"},
      {u"build.changesets.0.issues.0.url", u"https://issues/5"},
      {u"build.changesets.0.issues.0.userfullname", u"Bo Berg"},
      {u"build.changesets.1.comment", u"Second"},
      {u"build.changesets.1.files.count", u"0"},
      {u"repos.0.reponame", u"shop.git"},
      {u"repos.0.repotype", u"Git"},
      {u"agentproperties.count", u"2"},
      {u"agentproperties.cores.propertyname", u"Cores"},
      {u"agentproperties.1.isusersupplied", u"True"},
  };
  for (auto& [path, value] : cases) EXPECT_EQ(Read(path).ToText(), value) << ToUtf8(path);
}

TEST_F(BuildContext, NativeCodeReadsWhatScriptsDoNot) {
  ASSERT_TRUE(LoadSample());
  EXPECT_EQ(FContext->GetBuild()->GetConfiguration()->GetName(), u"Nightly");
  EXPECT_EQ(FContext->GetBuild()->GetChangesSet()->GetItem(0)->GetUser()->GetSurname(), u"Berg");
  EXPECT_TRUE(FContext->GetAutoLoadVariables());
  auto variables = FContext->GetVariables();
  EXPECT_EQ(variables->GetVariable(0)->GetValue(), u"a;b\"");
  EXPECT_EQ(variables->GetVariableByName(u"note")->GetValue(), u"one\r\ntwo");
  EXPECT_EQ(variables->GetVariableByName(u"List")->GetValue(), u"later");
  // An unknown name or a place past the end gives null. There are three variables, so 3 is the
  // first such place; a script that leaves a list gets an exception instead.
  EXPECT_FALSE(variables->GetVariableByName(u"Other"));
  EXPECT_FALSE(variables->GetVariable(3));
}

TEST_F(BuildContext, AVersionHasUpToFourNumbers) {
  auto numbers = [](TextView text) {
    auto version = Make<TPMHalyardContextVersion>(text)->GetWindows();
    return std::vector{version->GetMajor(), version->GetMinor(), version->GetRelease(), version->GetBuild()};
  };
  EXPECT_THAT(numbers(u"1.2.3.4"), testing::ElementsAre(1, 2, 3, 4));
  // A part that isn't a number counts as 0 and leaves the others in place, but a fifth part turns
  // the whole version to zeros.
  EXPECT_THAT(numbers(u"1.beta.3"), testing::ElementsAre(1, 0, 3, 0));
  EXPECT_THAT(numbers(u"1.2.3.4.5"), testing::ElementsAre(0, 0, 0, 0));
  EXPECT_THAT(numbers(u""), testing::ElementsAre(0, 0, 0, 0));
}

TEST_F(BuildContext, ScriptsCanNeitherWriteNorLeaveAList) {
  ASSERT_TRUE(LoadSample());
  EXPECT_EQ(ErrorOf([&] { Read(u"build.elapsed"); }), u"unknown: elapsed");
  // The sample has changesets 0 and 1, so 2 is just past the end. The list must refuse negative
  // places too: Read's own exception for an unknown name would not satisfy these checks.
  EXPECT_THROW(Read(u"build.changesets.2"), EListError);
  EXPECT_THROW(Read(u"build.changesets.-3"), EListError);
  EXPECT_THROW(Read(u"build.changesets.-500"), EListError);
  auto build = FContext->GetBuild();
  // Priority can be read, so its ID is valid and it is the writing that is refused.
  EXPECT_THROW(build->Put(build->GetIDOfName(u"priority"), u"Low"), Exception);
}

// A host that takes a bad context file for a server would wait for answers that never come.
TEST_F(BuildContext, WhatIsRefusedIsNoServer) {
  const std::pair<BytesView, TextView> cases[] = {
      {"<context/>", u"Unknown contextVersion - possibly a halyard/pellmar version mismatch"},
      {"<context context-major-version='3'/>",
       u"Expected Halyard Context version [2] but file is version [3]."},
      {"<project/>", u"Unknown contextVersion - possibly a halyard/pellmar version mismatch"},
  };
  for (auto& [xml, errors] : cases) {
    // Loaded anew in each pass, so the flag is true before the bad file comes and has to be turned
    // off by it.
    ASSERT_TRUE(LoadSample());
    // True although the content is refused, because the file could be read; the reason is left in
    // GetErrors.
    EXPECT_TRUE(FContext->LoadFromFile(FFolder.File(u"context.xml", xml)));
    EXPECT_FALSE(FContext->GetIsRunningUnderHalyard()) << xml;
    EXPECT_EQ(FContext->GetErrors(), errors);
  }
}

TEST_F(BuildContext, AnErrorWhileLoadingLeavesNoHalfContext) {
  // Wraps the content in a root of the accepted version, so a failure comes from the content.
  // Gives the exception's message, or `(no error)`.
  auto load = [&](BytesView content) {
    Bytes xml = Bytes("<context context-major-version='2'>").append(content).append("</context>");
    return ErrorOf([&] { FContext->LoadFromFile(FFolder.File(u"context.xml", xml)); });
  };
  const BytesView build = "<build><id>5</id><started-at>2024-03-05 10:00:00</started-at></build>";
  ASSERT_TRUE(LoadSample());
  EXPECT_EQ(load(Bytes(build).append("<variables><variable>x</variable></variables>")),
            u"name attribute missing from variable");
  EXPECT_FALSE(FContext->GetIsRunningUnderHalyard());
  EXPECT_EQ(FContext->GetErrors(), u"name attribute missing from variable");
  // The failed file had a sound build with the ID 5 ahead of the faulty variable. The sample's
  // number shows that nothing is taken over before the whole file has been read.
  EXPECT_EQ(FContext->GetBuild()->GetID(), 4711);
  EXPECT_THAT(ToUtf8(load("<build><id>5</id></build>")), testing::HasSubstr("is not a valid date"));

  // The same build loads without the faulty variable, so a failed load doesn't block the next one.
  EXPECT_EQ(load(build), u"(no error)");
  EXPECT_TRUE(FContext->GetIsRunningUnderHalyard());
  EXPECT_EQ(FContext->GetBuild()->GetID(), 5);
  EXPECT_EQ(FContext->GetVariables()->GetCount(), 3);  // the file says nothing of them
}

TEST_F(BuildContext, TheProcessHasOne) { EXPECT_EQ(HalyardContext(), HalyardContext()); }

}  // namespace
}  // namespace Orvane
