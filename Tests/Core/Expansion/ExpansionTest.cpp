#include "Core/VarLens/ExpressionExpander.h"
#include "Core/Variables/VariableNamespace.h"

#include "ReferableFakes.h"
#include "Support.h"

#include <gmock/gmock.h>

using namespace Orvane;
using enum TVariableType;

namespace {

// Environment, Application, Project and Local, each inside the one before.
struct Expansion : testing::Test {
  static void SetUpTestSuite() { InstallExpressionExpander(); }

  static Ref<IVariableNameSpace> MakeNamespace(TextView name, TVariableScope scope,
                                               const Ref<IVariableNameSpace>& parent = nullptr) {
    auto made = Make<TVariableNamespace>();
    made->SetName(Text(name));
    made->SetNameSpaceScope(scope);
    made->SetParentNamespace(parent);
    return made;
  }

  Text Expand(const Text& text, bool raise = true) const {
    return TExpressionExpander::ExpandExpression(References, Local, text, raise);
  }

  Ref<FakeProject> References = Make<FakeProject>();
  Ref<IVariableNameSpace> Application = MakeNamespace(u"Application", TVariableScope::vtSystem);
  Ref<IVariableNameSpace> Project = MakeNamespace(u"Project", TVariableScope::vtProject, Application);
  Ref<IVariableNameSpace> Local = MakeNamespace(u"Local", TVariableScope::vtLocal, Project);
};

}  // namespace

TEST_F(Expansion, Tries) {
  Project->AddVariable({.Name = u"Name", .VariableType = btString, .DefaultValue = u"World"});
  EXPECT_EQ(ToUtf8(Expand(u"Hello %Name%! $(Name) %Name.ToUpper%")), "Hello World! World WORLD");
}
