/*
 * Tests the service that keeps action types: lookup by name, class and id, grouping by category,
 * custom types that come and go, and the notices that observers get. Each test makes its own
 * service, but the names for serialization go to the static TSerializationRegistry, which all of
 * them share.
 */
#include "Core/Actions/ActionService.h"

#include "Core/Actions/Action.h"
#include "Core/Serialization/SerializationRegistry.h"
#include "Support.h"

#include <gmock/gmock.h>

namespace Orvane {
namespace {

using testing::ElementsAre;
using namespace std::string_literals;

// Each number makes a class of its own with its own stored name, such as action.sample2, while the
// title is "Sample" for all of them. The tests need this clash of titles.
template <int Number> class TSampleAction : public TPMAction {
public:
  static void Describe(ClassBuilder<TSampleAction>& c) {
    c.template Base<TPMAction>().StoredAs(Concat({u"action.sample", IntToText(Number)})).Title(u"Sample");
  }
};

std::vector<Text> CategoriesOf(const TCoreActionService& service) {
  std::vector<Text> lines;
  for (auto& category : service.GetCategories())
    lines.push_back(Concat({category.Name, u": ", IntToText(int64_t(category.Actions.size()))}));
  return lines;
}

// The s suffix keeps the zero bytes, at which a plain C string would end. The size goes into the
// last byte of the big-endian width and of the height, so 16 makes a header of 16 by 16.
Bytes PngOfSize(char size) { return "\x89PNG\r\n\x1A\n\0\0\0\rIHDR\0\0\0"s + size + "\0\0\0"s + size; }

TEST(ActionTypes, AreListedByCategoryAndFoundByNameAndClass) {
  auto service = Make<TCoreActionService>();
  service->RegisterAction(u"Variables", ClassInfo::Of<TSampleAction<1>>(), u"");
  service->RegisterAction(u"Flow Control", ClassInfo::Of<TSampleAction<2>>(), u"");
  // Categories ignore case and keep their first spelling, so this joins "Flow Control" and makes
  // it two.
  service->RegisterAction(u"flow control", ClassInfo::Of<TSampleAction<3>>(), u"");
  service->RegisterAction(u"Misc", ClassInfo::Of<TSampleAction<1>>(), u"");  // a class counts once
  EXPECT_THAT(CategoriesOf(*service), ElementsAre(u"Flow Control: 2", u"Variables: 1"));

  // All three classes bear this title, and the one that was registered last as a new class
  // answers.
  EXPECT_EQ(service->GetTypeByName(u"SAMPLE")->ActionClass, &ClassInfo::Of<TSampleAction<3>>());
  auto first = service->GetTypeByClass(ClassInfo::Of<TSampleAction<1>>());
  EXPECT_EQ(first->Category, u"Variables");
  EXPECT_EQ(first->Package, u"Core");
  EXPECT_EQ(first->ImageIndex, -1);
  // An unknown name gives a type without a class, so callers test ActionClass.
  EXPECT_EQ(service->GetTypeByName(u"Other")->ActionClass, nullptr);
}

TEST(ActionTypes, ThatUsersDefineComeAndGo) {
  auto service = Make<TCoreActionService>();
  const ClassInfo& sample = ClassInfo::Of<TSampleAction<1>>();
  auto add = [&](TextView id, TextView name, BytesView bitmap) {
    service->RegisterCustomAction(
        {.ActionClass = &sample, .Name = Text(name), .Category = u"Mine", .ActionTypeID = Text(id),
         .SerializeAs = Concat({u"custom.", id})},
        bitmap);
    return service->GetTypeByID(id)->ImageIndex;
  };
  service->RegisterAction(u"Mine", sample, u"");
  EXPECT_EQ(add(u"{A}", u"Zip", PngOfSize(16)), 15);  // behind the pictures that are always there
  // A picture of 32 by 32 is not taken and uses up no index, which is why the next one gets 16.
  EXPECT_EQ(add(u"{B}", u"Zip", PngOfSize(32)), -1);
  EXPECT_EQ(add(u"{C}", u"Pack", PngOfSize(16)), 16);
  EXPECT_EQ(TSerializationRegistry::FindClass(u"custom.{B}"), &sample);
  EXPECT_EQ(service->GetTypeByName(u"Pack")->NewAction()->GetActionTypeID(), u"{C}");
  EXPECT_EQ(ErrorOf([&] { service->GetTypeByName(u"Other")->NewAction(); }), u"There is no such type of action");

  // Ids ignore case, so this removes {A}.
  service->UnregisterCustomAction(u"{a}");
  EXPECT_EQ(TSerializationRegistry::FindClass(u"custom.{A}"), nullptr);  // another class may have it now
  EXPECT_EQ(service->GetTypeByName(u"Zip")->ActionTypeID, u"{B}");  // it had taken over the name
  service->UnregisterCustomAction(u"");                             // names nothing
  // The plain registration, {B} and {C} are left.
  EXPECT_THAT(CategoriesOf(*service), ElementsAre(u"Mine: 3"));
  // {A} had freed index 15, and it is given out again before the list grows. The list thus holds
  // the 15 fixed pictures and two more.
  EXPECT_EQ(add(u"{D}", u"New", PngOfSize(16)), 15);
  EXPECT_EQ(service->GetImages().List().size(), 17u);

  EXPECT_EQ(ErrorOf([&] { service->RegisterCustomAction({.Name = u"Bad", .ActionTypeID = u"{E}"}); }),
            u"Action [Bad] had no serialize as value");
}

// Writes every notice as a sign into one string, so that a single comparison checks both the
// nesting and the order.
class Designer : public TObject, public IActionRegistrationNotifier {
public:
  void BeginUpdate() override { Seen += u"<"; }
  void EndUpdate() override { Seen += u">"; }
  void BeginChange() override { Seen += u"("; }
  void EndChange() override { Seen += u")"; }
  void ActionTypeAdded(const TPMActionTypeData& type) override { Seen += u"+" + type.ActionClass->Name(); }
  void ActionTypeRemoved(const TPMActionTypeData& type) override { Seen += u"-" + type.ActionTypeID; }
  Text Seen;
};

TEST(ActionTypes, AreToldToDesigners) {
  auto service = Make<TCoreActionService>();
  auto& sample = ClassInfo::Of<TSampleAction<1>>();
  service->RegisterAction(u"A", sample, u"");
  service->RegisterAction(u"B", ClassInfo::Of<TSampleAction<2>>(), u"");
  auto designer = Make<Designer>();
  // With true, the types that are already registered are told at once, within one change.
  service->AddRegistrationNotifier(designer, true);
  service->BeginUpdate();
  service->RegisterCustomAction({.ActionClass = &sample, .ActionTypeID = u"{F}", .SerializeAs = u"custom.f"});
  service->UnregisterCustomAction(u"{F}");
  service->EndUpdate();
  service->RemoveRegistrationNotifier(designer);
  // Comes after the removal, so no further "<" may appear in Seen.
  service->BeginUpdate();
  EXPECT_EQ(designer->Seen, u"(+TSampleAction<1>+TSampleAction<2>)<(+TSampleAction<1>)(-{F})>");
}

}  // namespace
}  // namespace Orvane
