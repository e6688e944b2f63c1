#pragma once

#include "Core/ActionRuns/TestProject.h"
#include "Core/Actions/ActionService.h"
#include "Core/Actions/Packages/PackageLoadContext.h"
#include "Core/Actions/Packages/PackageLoader.h"
#include "Core/Startup.h"

#include <map>

namespace Orvane {

// Runs the actions of the package, which are known only by their names, as in a project of a user's.
class TPackageTest : public testing::Test {
protected:
  using Settings = std::map<Text, Text>;

  static void SetUpTestSuite() {
    InitCore();
    CorePackageLoaderService()->LoadPackage(FromUtf8(TEST_PLUGIN_PATH), TPackageLoadContext(true));
  }

  Ref<TPMAction> New(TextView actionName, const Settings& settings) {
    auto action = ActionService()->GetTypeByName(actionName)->NewAction();
    FProject->Add(action);
    for (auto& [name, value] : settings) action->GetClass().PropertyNamed(name).SetText(*action, value);
    return action;
  }
  // Runs the action, and returns its messages without groups and parameters.
  std::vector<Text> Run(const Ref<TPMAction>& action, bool expected) {
    auto context = Make<TRecordingContext>();
    EXPECT_EQ(context->Run(*action), expected);
    std::vector<Text> messages;
    for (auto& line : context->TakeLines())
      if (!line.starts_with(u"{") && !line.starts_with(u"}") && !line.starts_with(u"I Parameters: "))
        messages.push_back(line);
    return messages;
  }
  std::vector<Text> Run(TextView actionName, const Settings& settings, bool expected) {
    return Run(New(actionName, settings), expected);
  }
  static Text ValueOf(const Ref<TPMAction>& action, TextView property) {
    return action->GetClass().PropertyNamed(property).GetText(*action);
  }
  static Ref<IPropertyPage> PageOf(const Ref<TPMAction>& action, size_t index = 0) {
    auto page = ActionService()->GetPropertyPages(action->GetClass()).at(index)();
    page->ReadActionData(action);
    return page;
  }

  Ref<TTestProject> FProject = Make<TTestProject>();
  TemporaryFolder FFolder;
};

}  // namespace Orvane
