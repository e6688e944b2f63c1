/*
 * Checks how an action expands texts, reads and sets variables, encrypts strings and keeps dynamic
 * properties between runs. The project of the fixture defines a string, a password, a date and a
 * macro that refers to the string, and the action resolves names through that project. Some tests
 * use an action without a project, to pin down what it answers when there is nothing to ask.
 */
#include "TestProject.h"

using namespace Orvane;
using testing::ElementsAre;

namespace {

class ActionVariables : public testing::Test {
protected:
  ActionVariables() {
    Project->Define(u"Name", u"World");
    Project->Define(u"Key", u"hush", TVariableType::btPassword);
    Project->Define(u"Start", u"2026-01-01", TVariableType::btDateTime);
    Project->Variables->AddVariable({.Name = u"Greeting", .DefaultValue = u"Hello %Name%", .IsMacro = true});
    Project->Add(Action);
  }
  static std::vector<Text> Items(const TStrings& list) {
    std::vector<Text> items;
    for (auto& item : list) items.push_back(item.String);
    return items;
  }

  Ref<TTestProject> Project = Make<TTestProject>();
  Ref<TWorkAction> Action = Make<TWorkAction>();
};

TEST_F(ActionVariables, TextsAreExpandedAsTheActionSeesThem) {
  EXPECT_EQ(Action->ExpandExpression(u"%Greeting% %Key%"), u"Hello World hush");
  // ExpandExpression gives the real password, while the shown form of ExpandText masks it and
  // leaves the rest readable.
  EXPECT_EQ(Action->ExpandText(u"%Greeting% %Key%").Shown(), u"Hello World *****");
  // Changes the current value but not the default. The macro is expanded when it is read, so
  // Greeting follows to Hello you, while the expansion with defaults still gives World.
  Action->SetVariable(u"Name", u"you");
  EXPECT_EQ(Action->GetVariableAsString(u"Greeting"), u"Hello you");
  EXPECT_EQ(Action->ExpandExpressionDefaults(u"%Name%"), u"World");
  // The percent sign is never closed. With false as the second argument the text comes back
  // unchanged instead of raising an error.
  EXPECT_EQ(Action->ExpandExpressionFromScript(std::vector<Variant>{u"%Name", false}), u"%Name");
}

TEST_F(ActionVariables, WhatCantBeExpandedIsAnErrorOfTheAction) {
  auto context = Make<TRecordingContext>();
  Action->Work = [](TWorkAction& self) {
    Text text;
    EXPECT_TRUE(self.TryExpandExpression(u"Source", u"%Name%", text, true));
    EXPECT_EQ(text, u"World");
    // The last argument decides whether an empty result is an error: true logs that Source is
    // empty and fails, false accepts it.
    EXPECT_FALSE(self.TryExpandExpression(u"Source", u"", text, true));
    EXPECT_TRUE(self.TryExpandExpression(u"Source", u"", text, false));
    return self.TryExpandExpression(u"Source", u"%Name", text, false);
  };
  EXPECT_FALSE(context->Run(*Action));
  EXPECT_THAT(context->TakeLines(),
              ElementsAre(u"E Source is empty", Starts(u"E Error expanding Source : ")));
}

TEST_F(ActionVariables, WithoutAProjectThereAreNone) {
  auto alone = Make<TWorkAction>();
  // Without a project there is nowhere to keep the value, so the call has no effect and raises no
  // error: the name is still undefined afterwards.
  alone->SetVariable(u"Name", 3);
  EXPECT_FALSE(alone->IsVariableDefined(u"Name"));
  EXPECT_EQ(alone->GetVariableValue(u"Name"), Variant(u""));
  EXPECT_EQ(alone->GetVariableType(u"Name"), TVariableType::btVariant);
  EXPECT_EQ(alone->ExpandExpression(u"100% sure", false), u"100% sure");
  EXPECT_THROW(alone->EncryptString(u"x"), Exception);
}

TEST_F(ActionVariables, EditorsAreShownThem) {
  TStrings list;
  Action->GetVariablesList(list, true);
  EXPECT_THAT(Items(list), ElementsAre(u"Key", u"Name", u"Start"));  // no macro
  // This call admits macros and limits the list to two types. Name and Key drop out, and Greeting,
  // which was defined without a type, counts as btVariant.
  Action->GetVariablesList(list, false, {}, true, {TVariableType::btVariant, TVariableType::btDateTime});
  EXPECT_THAT(Items(list), ElementsAre(u"Greeting=btVariant", u"Start=btDateTime"));
  Action->GetDateTimeVariables(list, false);
  EXPECT_EQ(list[2], u"Start");

  // The pairs show default values, so emptying the current value must not change the line of Name.
  Action->SetVariable(u"Name", u"");
  const auto variables = Action->GetVariableNameSpace();
  // A macro that contains a password is masked as a whole, so even the harmless me: is not shown.
  variables->AddVariable({.Name = u"Login", .DefaultValue = u"me:%Key%", .IsMacro = true});
  // No variable Gone exists, so this macro can't be expanded and is listed with its raw text.
  variables->AddVariable({.Name = u"Broken", .DefaultValue = u"%Gone%", .IsMacro = true});
  Action->GetVariablesNameDefaultValuePairs(list);
  EXPECT_EQ(list.GetValue(u"Name"), u"World");
  EXPECT_EQ(list.GetValue(u"Key"), u"*****");
  EXPECT_EQ(list.GetValue(u"Login"), u"*****");
  EXPECT_EQ(list.GetValue(u"Broken"), u"%Gone%");
}

TEST_F(ActionVariables, SecretsFollowTheProject) {
  Text secret = Action->EncryptString(u"hush");
  EXPECT_EQ(secret, TCryptoUtils::EncryptString(TCryptoAlgorithm::AES256, u"hush"));
  EXPECT_EQ(Action->DecryptString(secret), u"hush");
  Text own = Action->EncryptString(u"hush", u"key");
  EXPECT_NE(own, secret);
  EXPECT_EQ(Action->DecryptString(own, u"key"), u"hush");
}

TEST_F(ActionVariables, DynamicPropertiesOutliveARun) {
  EXPECT_EQ(ErrorOf([&] { Action->RegisterDynamicProperty(u"Nothing"); }),
            u"Cannot register dynamic property Nothing. Property does not exist.");
  // Registering twice must count once, or the number of persisted entries below would be higher.
  for (int i = 0; i < 2; i++) Action->RegisterDynamicProperty(u"Source");
  Action->Source = u"build 17";
  EXPECT_TRUE(Action->SaveDynamicProperties());
  EXPECT_EQ(Project->Persisted.size(), 2u);  // with the description

  // Stands for a project that was loaded again: the persisted value has to win over the one from
  // the file.
  Action->Source = u"as in the project file";
  Action->LoadDynamicProperties();
  EXPECT_EQ(Action->Source, u"build 17");

  Action->Clear();
  EXPECT_TRUE(Project->Persisted.empty());
  Action->Source = u"stays";
  // Nothing is persisted after Clear, so loading has to leave Source alone instead of emptying it.
  Action->LoadDynamicProperties();
  EXPECT_EQ(Action->Source, u"stays");

  auto alone = Make<TWorkAction>();
  alone->RegisterDynamicProperty(u"Source");
  EXPECT_FALSE(alone->SaveDynamicProperties());
}

}  // namespace
