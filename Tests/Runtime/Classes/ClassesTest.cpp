#include "Samples.h"

#include "Runtime/Exceptions.h"
#include "Support.h"

#include <gmock/gmock.h>

#include <dlfcn.h>

using namespace Samples;
using testing::ElementsAre;

namespace {

// The properties of an object that a file would hold, with their values.
std::vector<std::pair<Text, Text>> StoredValues(const TObject& object) {
  std::vector<std::pair<Text, Text>> values;
  for (const Property* property : object.GetClass().Properties())
    if (property->MustStore(object)) values.emplace_back(property->Name(), property->GetText(object));
  return values;
}

std::vector<Text> Names(const std::vector<std::pair<Text, Text>>& values) {
  std::vector<Text> names;
  for (auto& value : values) names.push_back(value.first);
  return names;
}

}  // namespace

TEST(Classes, RoundTripThroughText) {
  auto info = &ClassInfo::Of<TCopyAction>();
  auto action = Make<TCopyAction>();
  // Numbers without a stated default are always there, as is whatever a fresh object has no text for.
  EXPECT_THAT(Names(StoredValues(*action)), ElementsAre(u"bytes", u"Due", u"Ratio", u"Source"));

  action->FTitle = u"t\r\n\"x\"";
  action->FEnabled = false;
  action->FSource = u"";
  action->FFiles.SetText(u"a\r\nb");
  action->FLevel = TLevel::lvHighest;
  action->FLevels = {TLevel::lvLow, TLevel::lvHighest};
  action->FVariable = u"Name";
  action->FBytes = INT64_MIN;
  action->FMark = u'é';
  action->FRatio = 0.1;
  action->FDue = 41704.5;
  action->SetRetries(2);
  action->FPassword = u"p";
  action->FLimits.FLimit = 9;
  action->FRule.IsOn = false;
  action->FRules[1].Name = u"r";
  auto values = StoredValues(*action);
  EXPECT_THAT(Names(values),
              ElementsAre(u"bytes", u"Due", u"Enabled", u"Files", u"Level", u"Levels", u"Limit", u"Mark",
                          u"Password", u"Ratio", u"Retries", u"SecondRule", u"Source", u"Strict", u"Target",
                          u"Title", u"Variable"));
  EXPECT_THAT(values, testing::Contains(std::pair<Text, Text>(u"Source", u"")));  // or it would come back as *.*
  EXPECT_THAT(values, testing::Contains(std::pair<Text, Text>(u"Levels", u"[lvLow,lvHighest]")));

  auto back = info->Create();
  for (auto& [name, text] : values) info->PropertyNamed(name).SetText(*back, text);
  EXPECT_EQ(StoredValues(*back), values);
  EXPECT_EQ(Cast<TCopyAction>(back)->FLimits.FLimit, 9);
  EXPECT_EQ(Cast<TCopyAction>(back)->FRules[1].Name, u"r");
}

TEST(Classes, TextsThatSayNothingChangeNothing) {
  auto action = Make<TCopyAction>();
  auto set = [&](TextView name, TextView text) {
    ClassInfo::Of<TCopyAction>().PropertyNamed(name).SetText(*action, text);
  };
  set(u"enabled", u"yes");
  EXPECT_TRUE(action->FEnabled);
  set(u"Enabled", u"0");
  EXPECT_FALSE(action->FEnabled);
  set(u"Level", u"nonsense");
  EXPECT_EQ(action->FLevel, TLevel::lvHigh);
  EnumInfo::Of<TLevel>().AddOldName(u"lvTop", u"lvHighest");
  set(u"Level", u"LVTOP");
  EXPECT_EQ(action->FLevel, TLevel::lvHighest);
  set(u"Bytes", u"abc");
  EXPECT_EQ(action->FBytes, 0);
  set(u"Ratio", u"NaN");
  EXPECT_EQ(action->FRatio, 0);
  EXPECT_THROW(set(u"Ratio", u"x"), EConvertError);
  EXPECT_THROW(set(u"Levels", u"[lvLow,x]"), Exception);
  set(u"Retries", u"-3");  // through the setter
  EXPECT_EQ(action->GetRetries(), 0);
}

TEST(Classes, KnowTheirNamesPropertiesAndMethods) {
  const ClassInfo& info = ClassInfo::Of<TCopyAction>();
  EXPECT_EQ(info.Name(), u"TCopyAction");
  EXPECT_EQ(ClassInfo::FindByName(u"tcopyaction"), &info);
  EXPECT_TRUE(info.IsA(ClassInfo::Of<TAction>()));
  EXPECT_EQ(info.CurrentPropertyName(u"from"), u"Source");
  EXPECT_FALSE(info.PropertyNamed(u"logtovariable").IsStored(*Make<TCopyAction>()));
  EXPECT_TRUE(ClassInfo::Of<TAction>().PropertyNamed(u"LogToVariable").IsStored(*Make<TAction>()));
  EXPECT_EQ(ErrorOf([&] { info.PropertyNamed(u"Sorce"); }), u"TCopyAction has no property Sorce");
  EXPECT_EQ(info.Title(), u"Copy");
  EXPECT_EQ(info.HelpTopic(), 12);  // of its base
  EXPECT_THAT(info.Lines(ClassLines::Captions), ElementsAre(u"Title", u"[Copy]", u"Source=From"));
  EXPECT_EQ(info.PropertyNamed(u"Variable").Type().Name, u"TVariableName");
  EXPECT_EQ(info.PropertyNamed(u"Files").Type().Name, u"TStrings");

  auto action = Make<TCopyAction>();
  EXPECT_EQ(info.FindMethod(u"sum")->Call(*action, std::vector<Variant>{2, u"abc"}), Variant(int64_t(5)));
  EXPECT_THROW(info.FindMethod(u"sum")->Call(*action, {}), EArgumentException);
  EXPECT_EQ(ErrorOf([&] { info.FindMethod(u"sum")->Call(*action, std::vector<Variant>{5'000'000'000, u""}); }),
            u"5000000000 is too large for a number of type Integer");
  // A part keeps its whole alive.
  auto files = Supports<TStrings>(info.PropertyNamed(u"Files").GetValue(*action).ToObject());
  WeakRef<TCopyAction> whole = action;
  action = nullptr;
  files->Add(u"still here");
  EXPECT_TRUE(whole.IsAlive());
  files = nullptr;
  EXPECT_FALSE(whole.IsAlive());
}

TEST(Classes, ComeFromOtherSharedObjects) {
  void* library = dlopen(TEST_PLUGIN_PATH, RTLD_NOW);
  ASSERT_TRUE(library) << dlerror();
  auto* made = reinterpret_cast<const ClassInfo* (*)()>(dlsym(library, "RegisterPlugin"))();
  const ClassInfo* found = ClassInfo::FindByName(u"TPluginAction");
  ASSERT_EQ(found, made);
  auto action = Cast<TAction>(found->Create());
  ASSERT_TRUE(action);
  EXPECT_EQ(found->Base(), &ClassInfo::Of<TAction>());
  found->PropertyNamed(u"Extra").SetValue(*action, 7);
  EXPECT_EQ(action->GetClass().PropertyNamed(u"Extra").GetText(*action), u"7");
}

TEST(Objects, EndOnceAndTellTheirWeakReferences) {
  struct Clinging : TObject {
    explicit Clinging(int& ends) : Ends(ends) { Ref<Clinging> self(this); }
    void BeforeDestruction() override {
      Ref<Clinging> self(this);  // a dying object may still be handed around
      EXPECT_EQ(GetRefCount(), 1);
      Ends++;
    }
    int& Ends;
  };
  int ends = 0;
  auto object = Make<Clinging>(ends);
  EXPECT_EQ(object->GetRefCount(), 1);
  WeakRef<Clinging> first = object, second = first;
  auto other = object;
  EXPECT_THROW(Destroy(std::move(other)), EInvalidPointer);
  EXPECT_TRUE(first.IsAlive());
  object = nullptr;
  other = nullptr;
  EXPECT_EQ(ends, 1);
  EXPECT_FALSE(first.Data() || second.Data());
  EXPECT_THROW(object->GetRefCount(), EInvalidPointer);
}
