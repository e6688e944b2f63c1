#include "Core/Serialization/SerializationRegistry.h"
#include "Core/Serialization/StoredProject.h"
#include "Core/Variables/VariableValue.h"
#include "Runtime/Environment.h"
#include "Runtime/Numbers.h"
#include "Runtime/ScriptObject.h"

#include "VariablesSupport.h"

using namespace Orvane;
using enum TVariableType;

TEST_F(VariablesTest, DefaultValuesSayTheirType) {
  const std::pair<Text, Variant> cases[] = {
      {u"42", 42},        {u"-7", -7},      {u"007", 7},      {u"1.10", 1.1},       {u"3000000000", 3e9},
      {u"0x1F", u"0x1F"}, {u"X1", u"X1"},   {u"$7", u"$7"},   {u"true", true},      {u"FALSE", false},
      {u"", u""},         {u"nan", u"nan"}, {u"1,5", u"1,5"}, {u"1.2.3", u"1.2.3"}, {u"word", u"word"}};
  for (auto& [text, value] : cases) EXPECT_EQ(CreateDefaultValue(text), value) << ToUtf8(text);
}

// A version is built under the name that it has, though scripts can count with it.
TEST_F(VariablesTest, NumbersKeepTheTextThatTheyAreWrittenAs) {
  auto version = Project->AddVariable({.Name = u"Version"});
  for (TextView text : {u"1.10", u"1.0", u"007", u"+5", u"-0", u"1e3", u"3000000000", u"-12"}) {
    version->SetDefaultValue(Text(text));
    version->Reset();
    EXPECT_EQ(version->GetAsString(), text);
    const Variant value = version->GetAsVariant();
    EXPECT_TRUE((value.IsInteger() || value.IsFloat()) && !value.IsText()) << ToUtf8(text);
    EXPECT_EQ((value + Variant(1)).ToDouble(), TextToDouble(text) + 1);
  }
  EXPECT_EQ(CreateDefaultValue(u" 2.50\r\n").ToText(), u"2.50");
}

TEST_F(VariablesTest, ValuesAreKeptByTheirType) {
  struct Case {
    TVariableType Type;
    Text Format;
    Variant Written, Value;
    Text String;
  };
  const Case cases[] = {
      {btVariant, u"", 1.5, 1.5, u"1.5"},
      {btString, u"", 5, u"5", u"5"},
      {btString, u"<%s>", u"a%sb", u"a%sb", u"<a%sb>"},
      {btInteger, u"%.4d", u"12", int64_t(12), u"0012"},
      {btDouble, u"", u"1.10", 1.1, u"1.1"},
      {btBoolean, u"", u"true", true, u"True"},
      {btDateTime, u"yyyy", u"2026-03-07T09:05:01", TDateTime(46088 + 32701 / 86400.0), u"2026"},
      {btPassword, u"", u"secret", u"secret", u"default"},
  };
  for (auto& each : cases) {
    auto variable = Project->AddVariable({.Name = u"V", .VariableType = btVariant});
    variable->SetVariableType(each.Type);
    variable->SetFormatString(each.Format);
    variable->SetDefaultValue(u"default");
    variable->SetAsVariant(each.Written);
    EXPECT_EQ(variable->GetAsVariant(), each.Value) << ToUtf8(each.String);
    EXPECT_EQ(variable->GetAsString(), each.String);
  }
}

TEST_F(VariablesTest, AValueThatDoesNotFitChangesNothing) {
  auto count = Project->AddVariable({.Name = u"Count", .VariableType = btInteger, .DefaultValue = u"3"});
  EXPECT_EQ(ErrorOf<EVariableTypeException>([&] { count->SetAsVariant(u"three"); }),
            u"Variable Count Is of Type Integer\r\nFailed to set the value : "
            u"'three' is not a valid integer value");
  EXPECT_EQ(count->GetAsVariant(), int64_t(3));
  auto text = Project->AddVariable({.Name = u"T", .VariableType = btString});
  EXPECT_EQ(ErrorOf([&] { text->SetAsVariant(Variant::Items{1}); }),
            u"Variable T Is of Type String\r\nFailed to set the value : Cannot convert value to string");
}

namespace {

struct ScriptDate : TObject, IScriptObject {
  int GetIDOfName(TextView name) override {
    const TextView getters[] = {u"getFullYear", u"getMonth",   u"getDate",        u"getHours",
                                u"getMinutes",  u"getSeconds", u"getMilliseconds"};
    return int(std::ranges::find(getters, name) - getters);
  }
  Variant Invoke(int id, std::span<const Variant>) override {
    return std::array{2026, 2, 7, 12, 0, 0, 0}[size_t(id)];
  }
  void Put(int, const Variant&, std::span<const Variant>) override {}
};

}  // namespace

TEST_F(VariablesTest, TakesTheDatesOfScripts) {
  auto date = Project->AddVariable({.Name = u"D", .VariableType = btDateTime, .DefaultValue = u"2020-01-01"});
  date->SetAsVariant(Make<ScriptDate>());
  EXPECT_EQ(date->GetAsString(), u"2026-03-07 12:00:00");
}

TEST_F(VariablesTest, OnlyVariantsAreCanonicalized) {
  auto path = Project->AddVariable({.Name = u"P", .VariableType = btString, .CanonicalizePath = true});
  path->SetAsVariant(u"/a/../b");
  EXPECT_EQ(path->GetAsString(), u"/b");
  path->SetAsString(u"/a/../b");
  EXPECT_EQ(path->GetAsString(), u"/a/../b");
  path->SetAsVariant(u"");
  EXPECT_EQ(path->GetAsString(), u"");
}

TEST_F(VariablesTest, WithoutADefaultTheyBeginWithTheInitialValueOfTheirType) {
  const std::pair<TVariableType, Variant> cases[] = {
      {btInteger, int64_t(0)}, {btDouble, 0.0}, {btBoolean, false}, {btString, u""}, {btVariant, u""}};
  for (auto& [type, value] : cases) {
    auto variable = Project->AddVariable({.Name = u"V", .VariableType = type});
    EXPECT_EQ(variable->GetAsVariant(), value);
    variable->Reset();
    EXPECT_EQ(variable->GetAsVariant(), value);
  }
  auto number = Project->AddVariable({.Name = u"N", .VariableType = btInteger});
  number->SetDefaultValue(u"many");
  EXPECT_EQ(ErrorOf([&] { number->Reset(); }).find(u"Variable N Is of Type Integer"), 0u);
}

TEST_F(VariablesTest, AMacroFollowsWhatItRefersTo) {
  Project->AddVariable({.Name = u"Name", .DefaultValue = u"1"});
  auto macro = Project->AddVariable({.Name = u"M", .DefaultValue = u"%Name%0", .IsMacro = true});
  auto plain = Project->AddVariable({.Name = u"P", .DefaultValue = u"%Name%0"});
  plain->Reset();
  Project->SetVariableValue(u"NAME", 2);
  macro->SetAsVariant(u"ignored");
  EXPECT_EQ(macro->GetAsVariant(), 20);
  EXPECT_EQ(plain->GetAsVariant(), 10);
  macro->SetDefaultValue(u"%Gone%");
  EXPECT_EQ(ErrorOf<EVariableResetException>([&] { macro->GetAsString(); }), u"Unknown variable Gone");
}

TEST_F(VariablesTest, ARecursiveReferenceEndsTheExpansion) {
  Project->AddVariable({.Name = u"A", .DefaultValue = u"%B%", .IsMacro = true});
  Project->AddVariable({.Name = u"B", .DefaultValue = u"%A%", .IsMacro = true});
  TVariableAntiRecursion antiRecursion;
  EXPECT_EQ(ErrorOf([&] { Project->GetVariable(u"A")->GetAsString({antiRecursion}); }),
            u"Reset variable caught recursive variable reference A");
  EXPECT_TRUE(antiRecursion.TryPushVariable(u"project.a"));  // all are off again
  EXPECT_FALSE(antiRecursion.TryPushVariable(u"project.a"));
  EXPECT_FALSE(antiRecursion.TryPopVariable(u"project.b"));
}

TEST_F(VariablesTest, AVariableWithoutNamespaceCannotExpand) {
  auto macro = Project->AddVariable({.Name = u"M", .DefaultValue = u"1", .IsMacro = true})->Clone();
  EXPECT_EQ(macro->GetFullName(), u".M");
  EXPECT_EQ(ErrorOf([&] { macro->GetAsVariant(); }), u"ExpanderFunc not assigned");
}

TEST_F(VariablesTest, PasswordsAreTakenAsTheyAreWritten) {
  auto password =
      Project->AddVariable({.Name = u"Pwd", .VariableType = btPassword, .DefaultValue = u"0%Gone%1"});
  password->SetAsString(u"other");
  EXPECT_EQ(password->GetAsVariant(), u"other");
  password->Reset();
  EXPECT_EQ(password->GetAsVariant(), u"0%Gone%1");
  Project->AppendToVariable(u"Pwd", u"-", u"x");
  EXPECT_EQ(password->GetAsVariant(), u"0%Gone%1-x");
  // Programs get the password expanded. An error in that must not show the password.
  password->SetMakeEnv(true);
  EXPECT_EQ(ErrorOf([&] { password->Reset(); }), u"The password cannot be expanded");
}

// What a password refers to is taken as it is, whatever signs are in it.
TEST_F(VariablesTest, APasswordMayBeThatOfAnotherVariable) {
  auto key = Project->AddVariable({.Name = u"Key", .VariableType = btPassword, .DefaultValue = u"%Z_KEY%"});
  EXPECT_EQ(ErrorOf([&] { Reset(Project), key->GetAsVariant(); }), u"Z_KEY isn't set");
  auto source = Project->AddVariable({.Name = u"Z_KEY", .VariableType = btString, .DefaultValue = u"late"});
  EXPECT_EQ(key->GetAsVariant(), u"late");  // since the reset
  for (TextView text : {u"one", u"a$b", u"$(x", u"100%", u"%a"}) {
    source->SetAsVariant(text);
    key->Reset();
    EXPECT_EQ(key->GetAsVariant(), text);
    EXPECT_TRUE(key->GetTraits().IsLiteral || !MayHoldReferences(text));
  }
  for (TextView text : {u"x%Z_KEY%", u"%Z_KEY%%Z_KEY%", u"%7=Z%", u"%%", u"$()"}) {  // these are passwords
    key->SetDefaultValue(Text(text));
    key->Reset();
    EXPECT_EQ(key->GetAsVariant(), text);
  }
}

// A program would take the name of the missing variable for the password.
TEST_F(VariablesTest, ProgramsGetNoPasswordThatCannotBeExpanded) {
  const Text name = u"ToolPassword";
  auto password = Project->AddVariable(
      {.Name = name, .VariableType = btPassword, .DefaultValue = u"%Key%", .MakeEnv = true});
  TVariableAntiRecursion antiRecursion;
  const auto reset = [&] {
    Project->ResetVariables({.AntiRecursion = antiRecursion, .RaiseExceptions = false});
  };
  const auto read = [&] { return password->GetAsString({antiRecursion}); };
  reset();
  EXPECT_FALSE(Environment::Has(name));
  EXPECT_EQ(ErrorOf(read), u"Key isn't set");
  password->SetAsVariant(u"");
  EXPECT_EQ(read(), u"");
  password->SetIsMacro(true);
  EXPECT_EQ(ErrorOf(read), u"Key isn't set");

  Project->AddVariable({.Name = u"Key", .VariableType = btString, .DefaultValue = u"open"});
  password->GetAsVariant();
  EXPECT_EQ(Environment::Get(name), u"open");
  password->SetIsMacro(false);
  Environment::Remove(name);
  reset();
  EXPECT_EQ(read(), u"open");
}

TEST_F(VariablesTest, TheEnvironmentHasTheValue) {
  auto variable = Project->AddVariable({.Name = u"Made", .DefaultValue = u"1.10", .MakeEnv = true});
  EXPECT_EQ(Environment::Get(u"Made"), u"1.10");
  variable->SetVariableType(btDouble);
  variable->Reset();
  EXPECT_EQ(Environment::Get(u"Made"), u"1.10");
  Environment::Set(u"Made", u"TRUE");
  variable->SetVariableType(btVariant);
  EXPECT_EQ(variable->GetAsVariant(), true);
  EXPECT_EQ(variable->GetAsString(), u"TRUE");
  variable->SetAsVariant(u"");
  EXPECT_FALSE(Environment::Has(u"Made"));

  variable->SetName(u"No=Name");
  variable->Reset();
  EXPECT_THAT(ToUtf8(ErrorOf([&] { variable->SetAsVariant(1); })),
              testing::StartsWith("Unable to set environment variable No=Name\r\n"));
}

TEST_F(VariablesTest, FilesHoldVariablesUnderTheirNames) {
  using Registry = TSerializationRegistry;
  auto variable = Project->AddVariable({.Name = u"V", .VariableType = btString, .DefaultValue = u"1"});
  std::vector<Text> stored;
  for (const Property* property : variable->GetClass().Properties())
    if (property->MustStore(*variable))
      stored.push_back(property->Name() + u"=" + property->GetText(*variable));
  EXPECT_THAT(stored, testing::ElementsAre(u"DefaultValue=1", u"Name=V", u"VariableScope=vtProject",
                                           u"VariableType=btString"));
  EXPECT_EQ(GetSerializeName(*variable), u"variable");
  EXPECT_EQ(GetSerializeName(*Project), u"tvariablenamespace");
  EXPECT_EQ(Registry::GetClassAlias(u"TPMVariable"), u"TVariable");
  EXPECT_EQ(Registry::GetClassAlias(u"TPMVariablesCollection"), u"TVariableNamespace");
  EXPECT_EQ(variable->GetRenamedProperty(u"basictype"), u"VariableType");
  EXPECT_TRUE(Registry::GetTypeConvertor(u"TBasicType", u"TVariableType"));
}

namespace {

struct ProjectWithCipher : TStoredProject {
  TCryptoAlgorithm GetCryptoAlgorithm() const override { return TCryptoAlgorithm::AES256; }
  bool HasEditPassword() const override { return false; }
};

}  // namespace

// A reader fills a variable before it has a namespace.
TEST_F(VariablesTest, FilesHoldPasswordsByTheAlgorithmOfTheProject) {
  auto project = Make<ProjectWithCipher>();
  Project->SetProject(project);
  auto password =
      Local->AddVariable({.Name = u"Pwd", .VariableType = btPassword, .DefaultValue = u"0123"});
  const ClassInfo& type = password->GetClass();
  EXPECT_FALSE(type.PropertyNamed(u"DefaultValue").MustStore(*password));
  Text stored = type.PropertyNamed(u"EncryptedValue").GetText(*password);
  EXPECT_EQ(stored, TCryptoUtils::EncryptString(TCryptoAlgorithm::AES256, u"0123"));

  auto read = Make<TVariable>();
  read->SetRootObject(project);
  type.PropertyNamed(u"EncryptedValue").SetText(*read, stored);
  EXPECT_EQ(read->GetDefaultValue(), u"0123");
}
