#include "Core/Actions/CommandLineBuilder.h"
#include "Core/CustomActions/Running/ActionContexts.h"
#include "Core/CustomActions/Running/ActionMailbox.h"
#include "Core/CustomActions/Running/EnvironmentBlock.h"
#include "Runtime/Threads.h"

// The code of a few actions, as users compile it.
namespace Orvane {
namespace {

Text Setting(const TCustomActionContext& context, TextView name) {
  return context.GetProperties()->Find(name)->GetText();
}

// Fails, works or waits as its property says, and tells of all else that happens to it.
class TWork : public TPMInterfacedDispatchWrapper,
              public ICustomAction,
              public ICustomActionDesignTime,
              public ICustomActionDesignTimeCleanup,
              public ICustomActionRenameVariables,
              public ICustomActionMailbox {
public:
  static void Describe(ClassBuilder<TWork>& c) {
    c.Method(
        u"Twice", +[](TWork&, const Text& text) { return text + text; });
  }

  bool Validate(TCustomActionValidateContext& context) override {
    return context.CheckExpression(u"Task", Setting(context, u"Task"), true);
  }
  bool Execute(TCustomActionExecuteContext& context) override {
    const Text task = context.GetAction()->ExpandExpression(Setting(context, u"Task"));
    context.GetAction()->LogDebug(task);
    if (task == u"raise") throw Exception(u"no more");
    if (task == u"wait") FEnd.WaitFor(Forever);
    return task == u"work";
  }
  bool GetCanTerminate() override { return true; }
  void Terminate(TCustomActionExecuteContext&) override { FEnd.Stop(); }

  void OnLoaded(TCustomActionContext& context) override {
    if (Setting(context, u"Task") == u"load") throw Exception(u"not this one");
  }
  void OnPropertiesChanged(TCustomActionContext& context) override {
    context.GetProperties()->Find(u"Note")->SetText(u"changed to " + Setting(context, u"Task"));
  }
  void RenameVariables(TCustomActionContext& context, const Ref<TStrings>& names) override {
    context.GetProperties()->Find(u"Note")->SetText(names->GetText());
  }
  void Cleanup(TCustomActionContext& context) override {
    throw Exception(u"bye " + Setting(context, u"Task"));
  }

  void Open(const Ref<TPMActionMailbox>& mailbox) override { FMailbox = mailbox; }
  void Close(const Ref<TPMActionMailbox>&) override { FMailbox = nullptr; }
  void Receive(const Ref<TPMCustomActionMessageImpl>& message, TCustomActionContext& context) override {
    message->SetParams(Setting(context, u"Task"));
    FMailbox->OnMailReceived(message);
  }

private:
  StopSignal FEnd;
  Ref<TPMActionMailbox> FMailbox;
};

class TShell : public TObject, public ICustomExecuteAction {
public:
  bool Validate(TCustomActionValidateContext&) override { return true; }
  Text GetExecutable(TCustomActionExecuteContext&) override { return u"/bin/sh"; }
  bool GetEnvironmentBlock(TCustomActionExecuteContext&, TCustomEnvironmentBlock& block) override {
    block.AddOrSet(u"OWN", u"mine");
    return true;
  }
  bool GetCommandLine(TCustomActionExecuteContext& context, TCommandLine& commandLine) override {
    commandLine.AddArgument(u"-c", Setting(context, u"Task"), TQuoted::qtDouble);
    return true;
  }
  bool BeforeExecute(TCustomActionExecuteContext& context, TCommandLine&,
                     TCustomProgramSettings& settings) override {
    settings.LiveCapture = settings.RedirectStdErr = !Setting(context, u"Note").empty();
    return true;
  }
  void OnStdOut(TCustomActionExecuteContext& context, const Text& text) override {
    context.GetAction()->LogDebug(u"out ", text);
  }
  void OnStdErr(TCustomActionExecuteContext& context, const Text& text) override {
    context.GetAction()->LogDebug(u"err ", text);
  }
};

class TEach : public TObject, public ICustomIteratorAction {
public:
  bool Validate(TCustomActionValidateContext&) override { return true; }
  bool InitialiseIterator(TCustomActionExecuteContext& context, const Ref<TStrings>& items) override {
    items->SetCommaText(Setting(context, u"Task"));
    return true;
  }
  Variant GetCurrentValue(TCustomActionExecuteContext&, const Ref<TStrings>& items,
                          int32_t iteration) override {
    if ((*items)[iteration - 1] == u"bad") throw Exception(u"spoilt");
    return (*items)[iteration - 1];
  }
  bool IsVariableCompulsory(TCustomActionExecuteContext&) override { return true; }
};

}  // namespace
}  // namespace Orvane

extern "C" [[gnu::visibility("default")]] void CreateManagedInstance(Orvane::TextView typeName,
                                                                     Orvane::Ref<Orvane::TObject>& instance) {
  using namespace Orvane;
  ClassInfo::Of<TWork>();
  if (SameText(typeName, u"Acme.Work")) instance = Make<TWork>();
  if (SameText(typeName, u"Acme.Shell")) instance = Make<TShell>();
  if (SameText(typeName, u"Acme.Each")) instance = Make<TEach>();
}
