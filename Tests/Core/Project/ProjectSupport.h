/*
 * Lets tests build, read and save small projects in the text format. ProjectTest starts the core
 * and registers the sample actions, its Load and Save turn text into a project and back, and
 * AddTarget and AddAction grow a project step by step. TCallAction stands for whatever refers to a
 * target by ID, so tests can watch that reference change.
 */
#pragma once

#include "Core/Actions/SampleActions.h"
#include "Core/Actions/TargetReference.h"
#include "Core/Project/DSLProject.h"
#include "Core/Project/DSLWriter.h"
#include "Core/Project/Project.h"
#include "Core/Startup.h"
#include "Core/Targets/TargetCollection.h"
#include "Core/Targets/TargetDependencies.h"
#include "Core/Targets/TargetParameters.h"
#include "Runtime/Streams.h"

#include "Support.h"

#include <gmock/gmock.h>

namespace Orvane {

// Calls another target, as far as a project cares.
class TCallAction : public TPMAction, public ITargetReference {
public:
  static void Describe(ClassBuilder<TCallAction>& c) {
    c.Base<TPMAction>().StoredAs(u"action.call").Title(u"Call");
    c.Published(u"Called", &TCallAction::FCalled);
  }
  Text GetReferredTargetID() const override { return FCalled; }
  void SetReferredTargetID(const Text& targetID) override { FCalled = targetID; }

private:
  Text FCalled;
};

struct ProjectTest : testing::Test {
  static void SetUpTestSuite() {
    // A static local is initialised once per process, so further suites derived from ProjectTest
    // don't register the classes again.
    static const bool once = [] {
      InitCore();
      using namespace SampleActions;
      TSerializationRegistry::RegisterClasses<TNoteAction, TBlockAction, TPackAction, TCallAction>();
      AssignClassNotFoundProc([](const Text&) { return true; });
      return true;
    }();
    (void)once;
  }

  static Ref<TPMProject> Load(TextView text) {
    auto stream = Make<TStringStream>(u"\uFEFF" + Text(text));
    return Cast<TPMProject>(TDSLProjectReader(cCurrentProjectFileVersion).LoadFromStream(*stream));
  }
  static Text Save(const Ref<TPMProject>& project) {
    // The writer's CR LF becomes LF, so the result compares with sample files and raw strings.
    return ReplaceAll(TDSLWriter::Write(project), CrLf, u"\n");
  }

  static Ref<TTarget> AddTarget(const Ref<TPMProject>& project, const Text& name, const Text& id = {}) {
    auto target = project->GetActionLists()->AddNewActionList(name);
    if (!id.empty()) target->SetTargetID(id);
    project->GetActionLists()->FixUpIds();
    return target;
  }
  template <class T = SampleActions::TPackAction>
  static Ref<T> AddAction(const Ref<TPMAction>& parent, const Text& description = {}) {
    auto action = Make<T>();
    action->SetDescription(description);
    parent->AddChildAction(action);
    return action;
  }
};

// A project as it is written.
inline Text SampleFile(TextView name) {
  Text text = FromUtf8(FileSystem::ReadFile(Concat({FromUtf8(TEST_FILES_DIR "/"), name})));
  // Cuts the line breaks at the end: "a\n\n" gives "a". With nothing but line breaks, npos + 1 is
  // 0 and the text is empty.
  return text.substr(0, text.find_last_not_of(u'\n') + 1);
}

// "a b c" for the children of an action.
inline Text DescriptionsIn(const TPMAction& parent) {
  std::vector<Text> descriptions;
  for (auto& action : parent.GetChildActions()) descriptions.push_back(action->GetDescription());
  return Join(descriptions, u" ");
}

}  // namespace Orvane
