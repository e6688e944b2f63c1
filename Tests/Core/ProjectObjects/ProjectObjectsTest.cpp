/*
 * Checks the lists that hold project objects, the services that search a run's own list before
 * that of its project, the filtered lists for the designer, and the locking that lets one thread
 * at a time take an object. Objects are found by name and category without regard to case. A
 * thread that takes an object must release it itself, as often as it took it; the thread tests
 * rely on this.
 */
#include "Core/ProjectObjects/ProjectObjectDesignService.h"
#include "Core/ProjectObjects/XMLObject.h"
#include "Runtime/Threads.h"

#include "Samples.h"

#include <thread>

using namespace Orvane;
using testing::ElementsAre;

namespace {

// The test chooses the category, and the counter shows whether a reset of the list reached the
// object.
struct TSampleObject : TProjectObject {
  static void Describe(ClassBuilder<TSampleObject>& c) { c.Base<TProjectObject>(); }
  TSampleObject(const Text& name, Text category) : FCategory(std::move(category)) { SetName(name); }
  Text GetCategory() const override { return FCategory; }
  void Reset() override { ++FResets; }
  Text FCategory;
  int FResets = 0;
};

Ref<TProjectObject> Object(const Text& name, const Text& category = u"PropertySetObject") {
  return Make<TSampleObject>(name, category);
}

}  // namespace

TEST_F(ProjectObjects, ANameIsTakenOnceInItsCategory) {
  auto list = Make<TPMProjectObjectList>();
  auto set = Make<TSampleObject>(u"Version", u"PropertySetObject");
  list->AddObject(set);
  // Name and category together make the key, in any case. This one is a duplicate and is dropped,
  // the next differs in category and is kept, and null is ignored, so two of the four calls add
  // something.
  list->AddObject(Object(u"VERSION", u"propertysetobject"));
  list->AddObject(Object(u"Version", u"FileSetObject"));
  list->AddObject(nullptr);
  EXPECT_THAT(NamesOf(list->GetObjects()), ElementsAre(u"Version", u"Version"));
  // Looks at the name alone, so of the two objects called "Version" the one added first is found.
  EXPECT_EQ(list->FindObjectByName(u"version"), set);
  EXPECT_TRUE(list->IsDuplicateObject(u"version", u"FILESETOBJECT"));
  // Objects without a name don't count as duplicates of each other, even within one category.
  list->AddObject(Object(u""));
  EXPECT_FALSE(list->IsDuplicateObject(u"", u"PropertySetObject"));

  list->ResetObjects();
  EXPECT_EQ(set->FResets, 1);
  list->DeleteObject(u"version", u"PropertySetObject");
  EXPECT_FALSE(list->GetObjectByName(u"Version", u"PropertySetObject"));
  EXPECT_TRUE(list->GetObjectByName(u"Version", u"FileSetObject"));
}

TEST_F(ProjectObjects, ScriptsUseMembersByName) {
  auto list = Make<TPMProjectObjectList>();
  auto object = Object(u"Sources", u"FileSetObject");
  auto service = Make<TPMProjectObjectServiceImpl>(list);
  Call(service, u"registerobject", {object});
  EXPECT_EQ(Call(list, u"get_count").ToInt(), 1);
  EXPECT_EQ(Call(list, u"COUNT").ToInt(), 1);
  EXPECT_EQ(Call(list, u"FindObjectByName", {u"sources"}).ToObject(), object);
  EXPECT_FALSE(Call(list, u"FindObjectByName", {u"other"}).ToObject());
  EXPECT_EQ(Call(list, u"ProjectObjects", {0}).ToObject(), object);
  // The only valid position is 0, so 1 is just past the end and raises an error, unlike the search
  // for an unknown name above, which gives null.
  EXPECT_EQ(ErrorOf([&] { Call(list, u"ProjectObjects", {1}); }), u"There is no project object 1");
  EXPECT_EQ(ErrorOf([&] { Call(service, u"RegisterObject", {list}); }),
            u"The object is not a TProjectObject");
  // Scripts see only the published members: AddObject has no ID for them, and Count can be read
  // but not set.
  EXPECT_EQ(list->GetIDOfName(u"AddObject"), IScriptObject::UnknownName);
  EXPECT_THROW(list->Put(list->GetIDOfName(u"Count"), 5), EArgumentException);
}

TEST_F(ProjectObjects, ARunSeesItsOwnObjectsBeforeThoseOfItsProject) {
  auto project = Make<TSampleProject>();
  auto shared = Object(u"Version"), hidden = Object(u"Paths"), own = Object(u"Paths");
  project->FObjects->AddObject(shared);
  project->FObjects->AddObject(hidden);
  // The run starts with an empty list of its own and falls back on the project for what it doesn't
  // find there.
  auto run = Make<TPMProjectObjectServiceImpl>(Make<TPMProjectObjectList>(), project);
  run->RegisterObject(own);

  EXPECT_EQ(run->GetRegisteredObject(u"VERSION", u"PROPERTYSETOBJECT"), shared);
  EXPECT_EQ(run->GetRegisteredObject(u"Paths", u"PropertySetObject"), own);
  // Only the run's own list counts here. "Version" exists in the project alone, so a run may still
  // register one of that name.
  EXPECT_FALSE(run->IsDuplicateObject(u"Version", u"PropertySetObject"));
  // Unregistering works on the run's own list too: taking "own" out uncovers the project's
  // "Paths", while the call for "shared" changes nothing.
  run->UnRegisterObject(own);
  run->UnRegisterObject(shared);
  EXPECT_EQ(run->GetRegisteredObject(u"Paths", u"PropertySetObject"), hidden);
  EXPECT_EQ(run->GetRegisteredObject(u"Version", u"PropertySetObject"), shared);
}

TEST_F(ProjectObjects, TheDesignerGetsAListOfItsOwn) {
  auto design = Make<TPMProjectObjectDesignServiceImpl>();
  // SetProject has to come first, as the list is built from the objects of the project.
  EXPECT_EQ(ErrorOf([&] { design->GetObjectList(u"FileSetObject"); }),
            u"FProject is nil in TPMProjectObjectDesignServiceImpl.GetObjectList");
  auto project = Make<TSampleProject>();
  project->FObjects->AddObject(Object(u"Version"));
  project->FObjects->AddObject(Object(u"Sources", u"FileSetObject"));
  design->SetProject(project);
  auto list = design->GetObjectList(u"filesetobject");
  EXPECT_THAT(NamesOf(list->GetObjects()), ElementsAre(u"Sources"));
  // The list is a new one that merely refers to the same objects, so emptying it leaves both in
  // the project.
  list->Clear();
  EXPECT_EQ(project->FObjects->GetCount(), 2);
}

TEST_F(ProjectObjects, XMLObjectsAreFoundByType) {
  struct TReport : TPMXMLObject {
    static void Describe(ClassBuilder<TReport>& c) { c.Base<TPMXMLObject>().Title(u"Report"); }
  };
  // Its title differs from that of TReport only in case. The class registered first keeps the
  // title, as the lookup below shows.
  struct TOtherReport : TPMXMLObject {
    static void Describe(ClassBuilder<TOtherReport>& c) { c.Base<TPMXMLObject>().Title(u"REPORT"); }
  };
  TXMLObjectTypeRegistry::RegisterXMLObjectClass(ClassInfo::Of<TReport>());
  TXMLObjectTypeRegistry::RegisterXMLObjectClass(ClassInfo::Of<TOtherReport>());
  EXPECT_EQ(TXMLObjectTypeRegistry::GetClassList().size(), 2u);
  EXPECT_EQ(TXMLObjectTypeRegistry::GetClass(u"report"), &ClassInfo::Of<TReport>());

  auto project = Make<TSampleProject>();
  auto designer = Make<TPMProjectObjectDesignServiceImpl>();
  designer->SetProject(project);
  for (Ref<TPMXMLObject> object : {Make<TPMXMLObject>(), Ref<TPMXMLObject>(Make<TReport>())}) {
    object->SetName(u"My " + object->TypeName());
    project->FObjects->AddObject(object);
  }
  // The lists come from the designer service that is set globally. Until there is one, the result
  // is an empty list, not null.
  EXPECT_EQ(TXMLObjectDesignService::GetXMLObjectList({})->GetCount(), 0);
  SetPMProjectObjectDesignServices(designer);
  EXPECT_THAT(NamesOf(*TXMLObjectDesignService::GetXMLObjectList({})),
              ElementsAre(u"My BaseXMLObject", u"My Report"));
  EXPECT_THAT(NamesOf(*TXMLObjectDesignService::GetXMLObjectList(u"basexmlobject")),
              ElementsAre(u"My BaseXMLObject"));
  // The service is global, so it is taken back here; otherwise later tests would see this project.
  SetPMProjectObjectDesignServices(nullptr);
}

TEST(ProjectObjectThreads, AnObjectIsTakenByOneThreadAtATime) {
  auto project = Make<TSampleProject>();
  project->FObjects->AddObject(Object(u"Counter"));
  int64_t counter = 0;  // unguarded on purpose: the taken object is its guard
  auto count = [&] {
    auto run = Make<TPMProjectObjectServiceImpl>(Make<TPMProjectObjectList>(), project);
    for (int i = 0; i < 500; ++i) {
      auto object = run->AquireProjectObject(u"Counter", u"PropertySetObject");
      run->AquireProjectObject(u"Counter", u"PropertySetObject");  // once more passes at once
      // The object was taken twice, so this release still leaves it with the thread. The counter
      // is therefore guarded until the second release below.
      run->ReleaseObject(object);
      ++counter;
      run->ReleaseObject(object);
    }
  };
  std::vector<std::thread> threads;
  for (int i = 0; i < 4; ++i) threads.emplace_back(count);
  for (auto& thread : threads) thread.join();
  // Four threads add 500 each. If two held the object at once, additions could get lost and the
  // sum could fall short.
  EXPECT_EQ(counter, 2000);
}

TEST(ProjectObjectThreads, ATakenObjectMayLeaveTheList) {
  auto list = Make<TPMProjectObjectList>();
  list->AddObject(Object(u"Version"));
  auto object = list->AquireObject(u"Version", u"PropertySetObject");
  Event begins(Event::Reset::Manual);
  std::thread other([&] {
    list->ReleaseObject(object);  // not this thread's to release
    begins.Set();
    if (auto taken = list->AquireObject(u"Version", u"PropertySetObject")) list->ReleaseObject(taken);
  });
  // Ensures that the other thread's useless release has happened before the object leaves the
  // list.
  begins.Wait();
  list->DeleteObject(u"Version", u"PropertySetObject");
  // Releasing must work on an object that is no longer in the list. Otherwise a thread already
  // waiting for it would never wake, and the join below would hang.
  list->ReleaseObject(object);
  other.join();  // whether it was waiting already or came too late

  // Back in the list, the object can be taken by a new thread, so no hold was left over. A name
  // that isn't there gives null at once instead of waiting.
  list->AddObject(object);
  std::thread([&] {
    EXPECT_EQ(list->AquireObject(u"Version", u"PropertySetObject"), object);
    EXPECT_FALSE(list->AquireObject(u"Missing", u"PropertySetObject"));
    list->ReleaseObject(object);
  }).join();
}
