#include "../OutlinedProject.h"

#include "Core/BuiltInActions/Host/SetMetricsAction.h"
#include "Core/Metrics/MetricsRegistry.h"
#include "Core/Scripting/HostFunctions.h"
#include "Core/Scripting/ScriptingService.h"
#include "Core/Scripting/TriggerFiles.h"
#include "Core/Utils/Crypto/CredentialManager.h"
#include "Core/Utils/Files/FileReader.h"

using namespace Orvane;

using MiscActionThreads = TOutlineTest;

TEST_F(MiscActionThreads, ADelayWaitsAndSaysForHowLong) {
  EXPECT_EQ(Join(Messages(u"action.delay Delay=20", u"IS"), u" "), u"Delay 20ms Delay expired, continuing run");
  const std::pair<TextView, TextView> cases[] = {
      {u"0", u"Delay 0ms"}, {u"2500", u"Delay 2500ms"}, {u"60000", u"Delay 1 minute"}, {u"7200000", u"Delay 2 hours"}};
  for (auto& [delay, description] : cases) {
    auto action = Cast<TPMAction>(TSerializationRegistry::FindClass(u"action.delay")->Create());
    action->GetClass().PropertyNamed(u"Delay").SetText(*action, delay);
    EXPECT_EQ(action->GetDescription(), description);
  }
}

TEST_F(MiscActionThreads, CredentialsComeBackAsSecrets) {
  Define(u"User", u"");
  Define(u"Secret", u"");
  TCredentialManager::WriteCredential(u"shop", u"ann", u"hush", TCredentialPersistence::Session);
  EXPECT_EQ(Join(Messages(u"action.windows.cred.read Application=shop UserNameVariable=User SecretVariable=Secret\n"
                          u"action.switch SwitchValue=%User%:%Secret%",
                          u"IS"),
                 u" "),
            u"Credential retrevied : shop Switch value: ann:*****");
  EXPECT_EQ(ValueOf(u"Secret"), Variant(u"hush"));
  EXPECT_EQ(Said(u"action.windows.cred.read Application=shop UserNameVariable=User SecretVariable=Gone"),
            u"Variable not defined : Gone !");
  Said(u"action.windows.cred.delete Application=shop");
  EXPECT_EQ(Said(u"action.windows.cred.read Application=shop UserNameVariable=User SecretVariable=Secret"),
            u"There are no credentials for [shop] !");
}

TEST_F(MiscActionThreads, WhatHasStartedTheBuildIsGoneThrough) {
  for (TextView name : {u"Name", u"Who"}) Define(Text(name), u"");
  TriggerFiles()->Clear();
  TriggerFiles()->Add(u"main.c", u"3", u"ann", u"edit", u"Mended");
  TriggerFiles()->Add(u"a.h", u"1", u"bob", u"add", u"");
  const Text said = Said(u"action.pmserver.triggerfiles.iterate FileNameVariable=Name UserNameVariable=Who\n"
                         u"  say %Name% %Who%");
  EXPECT_NE(said.find(u"main.c ann"), Text::npos) << ToUtf8(said);
  EXPECT_NE(said.find(u"a.h bob"), Text::npos) << ToUtf8(said);
  TriggerFiles()->Clear();
}

TEST_F(MiscActionThreads, ARunningProjectIsCopiedIntoAFile) {
  TemporaryFolder folder;
  const Text copy = folder.Path() + u"/copy.pmp8";
  EXPECT_EQ(Join(Messages(Concat({u"action.saveproject SaveAs=True TargetPath=", copy}), u"S"), u" "),
            u"Saved project file to " + copy);
  EXPECT_NE(TFileReader::LoadFromFile(copy).find(u"action.saveproject"), Text::npos);
  EXPECT_EQ(Said(Concat({u"action.saveproject SaveAs=True TargetPath=", folder.Path(), u"/copy.PMP8"})),
            u"Error : The project file extension must be either .pmp8 or .pmz8 !");
}

class TNamelessAction : public TPMAction, public ISerializeAs {
public:
  Text GetSerializeAs() const override { return {}; }
};

TEST_F(MiscActionThreads, AProjectThatCannotBeStoredIsNotSaidToBeSaved) {
  TemporaryFolder folder;
  Load(u"action.saveproject");
  Project->SetFileName(folder.Path() + u"/Project.pmx8");
  auto nameless = Make<TNamelessAction>();
  nameless->SetEnabled(false);
  Project->GetActionLists()->GetStartActionList()->GetRootAction()->AddChildAction(nameless);
  EXPECT_THAT(Run(), testing::Contains(u"E Something in the project can't be stored"));
  EXPECT_FALSE(Succeeded);
}

TEST_F(MiscActionThreads, MeasurementsReachTheLog) {
  RegisterMetricsActions();
  Define(u"Found", u"3");
  EXPECT_EQ(Join(Messages(u"action.metrics.record MetricsList=Compiler|Warnings|%Found%|0"), u" "), u"");
  EXPECT_TRUE(Succeeded);
  EXPECT_EQ(Said(u"action.metrics.record MetricsList=UnitTests|TestsFailed|12a|0"),
            u"Error Sending Metric : Unit_Tests,Tests_Failed,12a '12a' is not a valid integer value !");

  RegisterMetrics();
  auto& registry = PMMetricsRegistry();
  registry.RegisterMetric(u"Compiler", u"Lines", true);
  EXPECT_EQ(registry.GetMetrics(u"Compiler", false).size(), 4u);
  EXPECT_FALSE(registry.GetMetrics(u"Compiler", false)[3].Flag);
  EXPECT_TRUE(registry.IsRegisteredMetric(u"Unit_Tests", registry.MetricStoredName(u"TestsNotRun")));
  EXPECT_EQ(registry.GetMetrics(u"Unit_Tests", true)[3].Name, u"TestsRunTime");
}

TEST_F(MiscActionThreads, TheHostIsToldOfStatusAndProgress) {
  std::vector<Text> told;
  AssignHostFunctions(
      {.SetEstimatedProgressTotalMethod = [&](int32_t total) { told.push_back(IntToText(total)); },
       .SetBuildStatusMethodEx = [&](const Text& status, bool, uint32_t, bool, bool) { told.push_back(status); }});
  Said(u"action.setstatus StatusMessage=Half\naction.setprogress EstimatedProgressTotal=0");
  EXPECT_EQ(Join(told, u" "), u"Half 0");
  EXPECT_EQ(Said(u"action.setprogress EstimatedProgressTotal=-1"),
            u"The new progress total must be greater than zero !");
  AssignHostFunctions({});
}
