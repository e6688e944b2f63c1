#include "Core/Actions/Action.h"
#include "Core/Actions/Design/PropertyPages.h"
#include "Core/Actions/Packages/PackageExports.h"
#include "Core/Variables/GlobalNamespaceManager.h"

namespace Orvane::Good {
namespace {

bool IsInitialized = false;

class TGreetAction : public TPMAction {
public:
  static void Describe(ClassBuilder<TGreetAction>& c) {
    c.Base<TPMAction>().StoredAs(u"action.greet").Title(u"Greet").Keywords(u"hello");
  }
  bool Execute() override { return true; }
};

class TWaveAction : public TGreetAction {
public:
  static void Describe(ClassBuilder<TWaveAction>& c) {
    c.Base<TGreetAction>().StoredAs(u"action.wave").Title(u"Wave");
  }
};

class TGreetPage : public TObject, public IPropertyPage {
public:
  void ReadActionData(const Ref<TPMAction>&) override {}
  void WriteActionData(const Ref<TPMAction>&) override {}
  Text PageName() const override { return u"Greeting"; }
};

}  // namespace
}  // namespace Orvane::Good

void Initialize() { Orvane::Good::IsInitialized = true; }

void PMRegister(const Orvane::TPackageLoadContext& context) {
  using namespace Orvane::Good;
  context.RegisterActions({
      {u"Manners", Orvane::ActionClass<TGreetAction>, u"GREET", {[] { return Orvane::Ref<Orvane::IPropertyPage>(Orvane::Make<TGreetPage>()); }}},
      {u"Manners", Orvane::ActionClass<TWaveAction>, u"WAVE"},
  });
  context.AddSystemVariable(u"GoodPackage", IsInitialized ? u"initialized" : u"too early", u"How it is");
}

void Finalize() {
  auto variables = Orvane::GlobalNamespaceManager()->GetSystemVariableNamespace();
  variables->SetVariableValue(u"GoodPackage", u"given up");
}
