#include "Core/Application.h"
#include "Core/Project/ProjectFormats.h"
#include "Core/Scripting/HostFunctions.h"
#include "Core/Scripting/ScriptingService.h"
#include "Core/Serialization/FileEncoding.h"
#include "Core/Serialization/SerializationRegistry.h"
#include "Core/Startup.h"
#include "Forms/Dialog.h"
#include "Support.h"

#include <gmock/gmock.h>

using namespace Orvane;

namespace {

// This program is compiled without -fPIC, as many hosts are: it would have copies of exported variables, and
// the libraries wouldn't see what it writes into them.
struct PlainHost : testing::Test {
  static void SetUpTestSuite() { InitCore(); }

  Text Project(TextView text) { return FFolder.File(u"a.pmp8", ToUtf8(text)); }

  TemporaryFolder FFolder;
};

constexpr TextView WithUnknownAction =
    u"project\r\nbegin\r\n  target\r\n  begin\r\n    name = Default\r\n    trootaction\r\n    begin\r\n"
    u"      action.gone\r\n      begin\r\n        colour = red\r\n        action.goto\r\n        begin\r\n"
    u"        end\r\n      end\r\n    end\r\n  end\r\n  gadget\r\n  begin\r\n    size = 3\r\n  end\r\nend";

}  // namespace

TEST_F(PlainHost, IsAskedAndTold) {
  std::vector<Text> calls;
  auto note = [&](TextView call) { calls.emplace_back(call); };
  AssignShowDialogMethod([&](TDialog&) { return note(u"dialog"), true; });
  AssignShowMessageMethod([&](TextView, TextView, bool) { return note(u"message"), TAnswer::Yes; });
  AssignSelectPathMethod([&](const TPathDialog&) { return note(u"path"), Text(u"/a"); });
  AssignSelectFilesMethod([&](const TPathDialog&) { return note(u"files"), std::vector<Text>{u"/b"}; });
  AssignShowVariableEditorMethod([&] { note(u"variables"); });
  AssignShowActionPropertiesMethod([&](const Text&) { note(u"properties"); });
  AssignClassNotFoundProc([&](const Text& name) { return note(name), true; });
  AssignProjectWarningProc([&](const Text& warning) { note(warning); });
  AssignFileEncoding(u"UTF-8");

  EXPECT_TRUE(AskForText(u"", u"", u""));
  EXPECT_EQ(Ask(u"", u""), TAnswer::Yes);
  EXPECT_EQ(SelectPath({}), u"/a");
  EXPECT_EQ(SelectFiles(u"", u"").size(), 1u);
  ShowVariableEditor();
  ShowActionProperties({});
  EXPECT_EQ(&GetDefaultFileEncoding(), &TEncoding::Utf8());
  auto application = Make<TPMApplication>();
  const Text file = Project(ReplaceAll(WithUnknownAction, u"name = Default", u"nmae = Default"));
  EXPECT_EQ(ErrorOf([&] { application->LoadProject(file, TProjectLogMode::DontLoad); }),
            u"line 8: class : action.gone not registered");
  EXPECT_THAT(calls, testing::ElementsAre(u"dialog", u"message", u"path", u"files", u"variables", u"properties",
                                          u"a.pmp8, line 5: target has no property nmae", u"action.gone"));

  AssignClassNotFoundProc(nullptr);
  AssignProjectWarningProc(nullptr);
}

// Whatever a host forgets, a save loses nothing.
TEST_F(PlainHost, KeepsWhatItDoesNotKnow) {
  testing::internal::CaptureStdout();
  AssignFileEncoding(u"UTF-8");
  auto application = Make<TPMApplication>();
  application->LoadProject(Project(WithUnknownAction), TProjectLogMode::DontLoad);
  for (TextView name : {u"b.pmp8", u"c.pmx8"}) {
    ASSERT_TRUE(application->SaveProject(FFolder.File(name), true));
    application->LoadProject(FFolder.File(name), TProjectLogMode::DontLoad);
  }
  ASSERT_TRUE(application->SaveProject(FFolder.File(u"d.pmp8"), true));
  testing::internal::GetCapturedStdout();
  const Text saved = FromUtf8(FileSystem::ReadFile(FFolder.File(u"d.pmp8")));
  for (TextView part : {u"action.gone\r\n", u"colour = red\r\n", u"action.goto\r\n", u"gadget\r\n", u"size = 3\r\n"})
    EXPECT_NE(saved.find(part), Text::npos) << ToUtf8(part) << ToUtf8(saved);
}
