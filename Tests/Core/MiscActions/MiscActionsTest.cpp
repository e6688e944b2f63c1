#include "../OutlinedProject.h"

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
    action->GetClass().FindProperty(u"Delay")->SetText(*action, delay);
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
