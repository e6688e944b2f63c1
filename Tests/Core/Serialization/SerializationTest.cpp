#include "Core/Serialization/CustomProperties.h"
#include "Core/Serialization/FileEncoding.h"
#include "Core/Serialization/SerializationRegistry.h"
#include "Core/Utils/Types.h"
#include "Core/Utils/Values/PropertyText.h"

#include "Support.h"

#include <gmock/gmock.h>

#include <set>

using namespace Orvane;
using testing::ElementsAre;

namespace {

using Registry = TSerializationRegistry;

struct TSampleVariable : TSerializableObject {
  static void Describe(ClassBuilder<TSampleVariable>& c) {
    c.Base<TSerializableObject>().StoredAs(u"Variable").OldStoredName(u"var").OldClassName(u"TOldVariable");
    c.OldPropertyName(u"BasicType", u"VariableType");
    c.Published(u"Name", &TSampleVariable::FName);
    c.Published(u"VariableType", &TSampleVariable::FVariableType).Default();
    c.Published(u"DefaultValue", &TSampleVariable::GetDefaultValue, &TSampleVariable::SetDefaultValue);
    c.Public(u"Length", &TSampleVariable::GetLength);
  }
  Text GetDefaultValue() const {
    if (FVariableType == TVariableType::btPassword) throw Exception(u"Not enciphered");
    return FDefaultValue;
  }
  void SetDefaultValue(const Text& value) { FDefaultValue = value; }
  int32_t GetLength() const { return int32_t(FDefaultValue.size()); }

  Text FName, FDefaultValue;
  TVariableType FVariableType = TVariableType::btString;
};

struct TSampleList : TSerializableObject {
  static void Describe(ClassBuilder<TSampleList>& c) { c.Base<TSerializableObject>(); }
  void GetChildren(const TSerializeChildProc& proc) const override {
    for (auto& child : FChildren) proc(child);
  }
  void AddChildObject(const Ref<TSerializableObject>& child) override { FChildren.push_back(child); }
  std::vector<Ref<TSerializableObject>> FChildren;
};

struct TSampleOptions : TSerializableObject {
  static void Describe(ClassBuilder<TSampleOptions>& c) { c.Base<TSerializableObject>(); }
};

struct TSampleToolOptions : TSampleOptions {
  static void Describe(ClassBuilder<TSampleToolOptions>& c) {
    c.Base<TSampleOptions>().StoredAs(u"tooloptions");
    c.Published(u"Quiet", &TSampleToolOptions::FQuiet).Default();
    c.Published(u"Location", &TSampleToolOptions::FLocation);
    c.Published(u"Arguments", &TSampleToolOptions::FArguments);
  }
  bool FQuiet = false;
  Text FLocation;
  TStrings FArguments;
};

struct TSampleCustom : TSerializableObject, ISerializeAs {
  static void Describe(ClassBuilder<TSampleCustom>& c) { c.Base<TSerializableObject>(); }
  Text GetSerializeAs() const override { return u"custom.zip"; }
};

struct Serialization : testing::Test {
  static void SetUpTestSuite() {
    Registry::RegisterClasses<TSerializableObject, TSampleVariable, TSampleOptions, TSampleToolOptions,
                              TSampleCustom>();
    Registry::RegisterClass<TSampleList>(u"TSampleList");
  }
};

// An object as a file would hold it, and back.
struct StoredObject {
  Text Name;
  std::vector<std::pair<Text, Text>> Values;
  std::vector<StoredObject> Children;
  bool operator==(const StoredObject&) const = default;
};

StoredObject Save(const Ref<TSerializableObject>& object) {
  StoredObject stored{GetSerializeName(*object)};
  for (const Property* property : object->GetClass().Properties())
    if (property->MustStore(*object))
      stored.Values.emplace_back(property->Name(), GetPropAsString(*object, property));
  object->GetChildren([&](auto& child) { stored.Children.push_back(Save(child)); });
  return stored;
}

Ref<TSerializableObject> Load(const StoredObject& stored) {
  auto object = Cast<TSerializableObject>(Registry::FindClass(stored.Name)->Create());
  for (auto& [name, text] : stored.Values)
    SetPropAsString(*object, &object->GetClass().PropertyNamed(name), text);
  for (auto& child : stored.Children) object->AddChildObject(Load(child));
  return object;
}

Text NameOf(const ClassInfo* type) { return type ? type->Name() : u"-"; }

std::vector<Text> NamesOf(const std::vector<const Property*>& properties) {
  std::vector<Text> names;
  for (auto* property : properties) names.push_back(property->Name());
  return names;
}

}  // namespace

TEST_F(Serialization, ObjectsComeBackUnderTheirNames) {
  auto variable = Make<TSampleVariable>();
  variable->FName = u"Version";
  variable->FVariableType = TVariableType::btDouble;
  variable->FDefaultValue = u"1.5";
  auto inner = Make<TSampleList>(), outer = Make<TSampleList>();
  inner->AddChildObject(variable);
  outer->AddChildObject(inner);

  StoredObject stored = Save(outer);
  EXPECT_EQ(stored.Name, u"tsamplelist");
  const StoredObject& leaf = stored.Children.at(0).Children.at(0);
  EXPECT_EQ(leaf.Name, u"variable");
  EXPECT_THAT(leaf.Values, ElementsAre(std::pair(Text(u"DefaultValue"), Text(u"1.5")),
                                       std::pair(Text(u"Name"), Text(u"Version")),
                                       std::pair(Text(u"VariableType"), Text(u"btDouble"))));
  EXPECT_EQ(Save(Load(stored)), stored);
}

TEST_F(Serialization, ClassesAreFoundByPresentAndFormerNames) {
  EXPECT_EQ(NameOf(Registry::FindClass(u"VARIABLE")), u"TSampleVariable");
  EXPECT_EQ(NameOf(Registry::FindClass(u"var")), u"TSampleVariable");
  EXPECT_EQ(NameOf(Registry::FindClass(u"tserializableobject")), u"TSerializableObject");
  EXPECT_EQ(NameOf(Registry::FindClass(u"tsampleoptions")), u"-");  // no name was stated for it
  EXPECT_EQ(NameOf(Registry::FindClassByClassName(u"tsamplevariable")), u"TSampleVariable");
  EXPECT_EQ(NameOf(Registry::FindClassByClassName(u"toldvariable")), u"TSampleVariable");
  EXPECT_EQ(NameOf(Registry::FindClassByClassName(u"TSampleOptions")), u"-");
  EXPECT_EQ(Registry::GetClassAlias(u"TOldVariable"), u"TSampleVariable");
  EXPECT_EQ(Registry::GetClassAlias(u"TOther"), u"TOther");
  EXPECT_EQ(Make<TSampleVariable>()->GetRenamedProperty(u"basictype"), u"VariableType");

  // These objects name their type themselves.
  EXPECT_EQ(GetSerializeName(*Make<TSampleCustom>()), u"custom.zip");
  Registry::RegisterProxy<TSampleCustom>(u"Custom.Zip", u"{1}");
  Text id;
  EXPECT_EQ(NameOf(Registry::FindClass(u"custom.zip", id)), u"TSampleCustom");
  EXPECT_EQ(id, u"{1}");
  EXPECT_EQ(ErrorOf([] { Registry::RegisterProxy<TSampleCustom>(u"Variable", u"{2}"); }),
            u"Serialization type name : Variable is already registered!");
  EXPECT_EQ(NameOf(Registry::FindClass(u"variable", id)), u"TSampleVariable");
  EXPECT_EQ(id, u"");
}

TEST_F(Serialization, ASecondClassOfOneNameLeavesTheFirstToReaders) {
  struct TNewerVariable : TSampleVariable {
    static void Describe(ClassBuilder<TNewerVariable>& c) { c.Base<TSampleVariable>().OldStoredName(u"var"); }
  };
  Registry::RegisterClass<TNewerVariable>(u"variable");
  EXPECT_EQ(GetSerializeName(*Make<TNewerVariable>()), u"variable");
  EXPECT_EQ(NameOf(Registry::FindClass(u"variable")), u"TSampleVariable");
  EXPECT_EQ(NameOf(Registry::FindClass(u"var")), u"TSampleVariable");
}

TEST_F(Serialization, ConvertsTypesThatHaveChanged) {
  Registry::RegisterTypeConversion(u"TYesNo", u"Boolean",
                                   [](const Text& value) { return BoolToText(value == u"yes"); });
  EXPECT_EQ(Registry::GetTypeConvertor(u"tyesno", u"boolean")(u"yes"), u"True");
  EXPECT_FALSE(Registry::GetTypeConvertor(u"Boolean", u"TYesNo"));
}

TEST_F(Serialization, TheHostDecidesAboutUnknownClasses) {
  auto report = [] { ReportClassNotFound(u"action.gone", u"class : action.gone not registered"); };
  report();
  Text asked;
  AssignClassNotFoundProc([&](const Text& name) { return asked = name, true; });
  EXPECT_EQ(ErrorOf<ESerializableClassNotFound>(report), u"class : action.gone not registered");
  EXPECT_EQ(asked, u"action.gone");
  AssignClassNotFoundProc(nullptr);
}

TEST_F(Serialization, IdentitiesAreNewForTheWholeTree) {
  auto outer = Make<TSampleList>(), inner = Make<TSampleList>();
  outer->AddChildObject(inner);
  inner->AddChildObject(Make<TSampleVariable>());
  std::set<Text> ids;
  auto collect = [&] {
    for (auto& object : {Ref<TSerializableObject>(outer), Ref<TSerializableObject>(inner), inner->FChildren[0]})
      ids.insert(object->GetObjectID());
  };
  collect();
  outer->RestoreID();
  collect();
  EXPECT_EQ(ids.size(), 3u);
  outer->ResetID();
  collect();
  outer->ResetAllIDs();
  collect();
  EXPECT_EQ(ids.size(), 9u);
  EXPECT_THAT(
      ToUtf8(*ids.begin()),
      testing::MatchesRegex("\\{[0-9A-F]{8}-[0-9A-F]{4}-4[0-9A-F]{3}-[89AB][0-9A-F]{3}-[0-9A-F]{12}\\}"));

  inner->SetRootObject(outer);
  EXPECT_EQ(inner->GetRootObject(), outer);
  outer = nullptr;  // the root isn't kept alive
  EXPECT_FALSE(inner->GetRootObject());
}

TEST_F(Serialization, PropertiesAsText) {
  auto variable = Make<TSampleVariable>();
  EXPECT_THAT(NamesOf(GetPropertyList(*variable, false)),
              ElementsAre(u"Name", u"VariableType", u"DefaultValue"));
  EXPECT_THAT(NamesOf(GetPropertyList(*variable, true)),
              ElementsAre(u"DefaultValue", u"Name", u"VariableType"));

  // A value that can't be read must not pass for an empty one, or a file would lose it.
  variable->FVariableType = TVariableType::btPassword;
  const Property* value = &variable->GetClass().PropertyNamed(u"DefaultValue");
  EXPECT_EQ(ErrorOf([&] { GetPropAsString(*variable, value); }), u"Not enciphered");

  auto options = Make<TSampleToolOptions>();
  const Property* arguments = &options->GetClass().PropertyNamed(u"Arguments");
  SetPropAsString(*options, arguments, u"a\nb");
  EXPECT_EQ(GetPropAsString(*options, arguments), u"");  // lists are written in forms of their own
  EXPECT_EQ(TValueUtils::ValueToString(arguments->GetValue(*options)), u"a\r\nb\r\n");
  EXPECT_TRUE(IsBoolType(options->GetClass().PropertyNamed(u"Quiet").Type()));
  EXPECT_FALSE(IsBoolType(variable->GetClass().PropertyNamed(u"VariableType").Type()));
}

TEST(CoreTypes, MembersHaveTheirNamesInFiles) {
  // If a name is missing or one too many, the last member has a wrong name.
  auto last = [](auto member) {
    return std::pair(EnumInfo::Of<decltype(member)>().NameOf(int64_t(member)),
                     EnumInfo::Of<decltype(member)>().Count() - int(member));
  };
  using Last = std::pair<Text, int>;
  EXPECT_EQ(last(TVariableType::btPassword), Last(u"btPassword", 1));
  EXPECT_EQ(last(TTargetState::asRunning), Last(u"asRunning", 1));
  EXPECT_EQ(last(TSteppingCommand::SkipPauseInterval), Last(u"SkipPauseInterval", 1));
  EXPECT_EQ(last(TPMLogExportOption::eoIncludeSearch), Last(u"eoIncludeSearch", 1));
  EXPECT_EQ(last(cCurrentProjectFileVersion), Last(u"pm8", 1));
  EXPECT_EQ(last(TCustomPropType::ptStrings), Last(u"ptStrings", 1));
  EXPECT_EQ(TVariableTypeHelper::Name(TVariableType::btDateTime), u"DateTime");
  EXPECT_EQ(ErrorOf([] { TVariableTypeHelper::Name(TVariableType(7)); }), u"Invalid Variable Type");
}

TEST(FileEncodings, OnlyTheExactNameIsUtf8) {
  EXPECT_EQ(&GetDefaultFileEncoding(), &TEncoding::Unicode());
  AssignFileEncoding(u"UTF-8");
  EXPECT_EQ(&GetDefaultFileEncoding(), &TEncoding::Utf8());
  AssignFileEncoding(u"utf-8");
  EXPECT_EQ(&GetDefaultFileEncoding(), &TEncoding::Unicode());
  AssignFileEncoding(u"UTF-16");
}
