#include "Core/Project/ProjectSupport.h"
#include "Core/Targets/TargetDependencyResolver.h"

using namespace Orvane;

namespace {

struct Dependencies : ProjectTest {
  // "A:B C, B:C, C" has the target A, which depends on B and C, and so on. "!" is a disabled dependency.
  void AddTargets(TextView targets) {
    std::vector<std::pair<Ref<TTarget>, Text>> added;
    for (const Text& each : Split(targets, u',')) {
      auto parts = Split(Trim(each), u':');
      added.emplace_back(AddTarget(Project, parts[0], parts[0]), parts.size() > 1 ? parts[1] : Text());
    }
    for (auto& [target, dependencies] : added)
      for (const Text& id : Split(dependencies, u' ')) {
        bool isEnabled = !id.starts_with(u'!');
        if (!id.empty())
          target->GetDependencies()->Add(LowerAscii(id.substr(!isEnabled)), nullptr, false, isEnabled);
      }
  }
  const TTarget& Find(TextView name) { return *Project->GetActionLists()->GetListByName(name); }
  auto Resolve(TextView name) {
    return TTargetDependencyResolver::ResolveDependenciesFor(Find(name), *Project->GetActionLists());
  }
  // What runs before the target.
  Text OrderFor(TextView name) {
    std::vector<Text> ids;
    for (auto& dependency : Resolve(name)->Flattern({TFlatternOption::Unique, TFlatternOption::ExcludeRoot}))
      ids.push_back(dependency->GetTargetID());
    return Join(ids, u" ");
  }

  Ref<TPMProject> Project = Make<TPMProject>();
};

}  // namespace

TEST_F(Dependencies, RunBeforeWhatNeedsThem) {
  struct { TextView targets, order; } cases[] = {
      {u"A", u""},
      {u"A:B C, B:D, C:D, D", u"d b d c"},  // two dependencies on D, of which a run skips the second
      {u"A:B C, B:C, C:D E, D, E:!D", u"d d e c b c"},
      {u"A:B B, B", u"b b"},
  };
  for (auto& [targets, order] : cases) {
    Project = Make<TPMProject>();
    AddTargets(targets);
    EXPECT_EQ(OrderFor(u"A"), order) << ToUtf8(targets);
  }
}

TEST_F(Dependencies, CirclesAndMissingTargetsAreErrors) {
  struct { TextView targets, error; bool isCircular; } cases[] = {
      {u"A:B, B:A", u"Item [A] and [B] reference each other.", true},
      {u"A:A", u"Item [A] and [A] reference each other.", true},
      {u"A:B, B:C, C:D, D:B", u"Item [B] and [C] reference each other.", true},
      {u"A:B, B:Gone", u"Target [gone] not found in Target Collection provided", false},
  };
  for (auto& [targets, error, isCircular] : cases) {
    Project = Make<TPMProject>();
    AddTargets(targets);
    EXPECT_EQ(ErrorOf([&] { Resolve(u"A"); }), error);
    auto ask = [&] {
      return TTargetDependencyResolver::TargetHasCircularDependencies(Find(u"A"), *Project->GetActionLists());
    };
    if (isCircular) EXPECT_TRUE(ask());
    else EXPECT_THROW(ask(), EDependencyNotFound);
  }
}

TEST_F(Dependencies, AreFollowedAtAnyDepth) {
  AddTargets(u"A:C, B, C:B, D");
  auto isDependent = [&](TextView target, TextView of) {
    return TTargetDependencyResolver::TargetIsDependentOf(Find(target), Find(of), *Project->GetActionLists());
  };
  EXPECT_TRUE(isDependent(u"A", u"A"));
  EXPECT_TRUE(isDependent(u"B", u"A"));
  EXPECT_FALSE(isDependent(u"A", u"B"));
  EXPECT_FALSE(isDependent(u"D", u"A"));
}

// Each layer needs both targets of the next one: there are 2^40 ways through them.
TEST_F(Dependencies, ManyWaysToTheSameTargetCostNothing) {
  Text targets = u"A0, B0";
  for (int i = 1; i <= 40; i++) {
    const Text number = IntToText(i), below = IntToText(i - 1);
    for (TextView letter : {u"A", u"B"})
      targets += Concat({u", ", letter, number, u":A", below, u" B", below});
  }
  AddTargets(targets);
  EXPECT_EQ(Resolve(u"A40")->Flattern({TFlatternOption::Unique}).size(), 2 * 2 * 39 + 2 + 1u);
}

TEST_F(Dependencies, TreesAreWalkedBothWays) {
  using enum TRecursionMethod;
  using enum TVisitorDirection;
  auto root = Make<TTreeNode<TTargetDependency>>(Make<TTargetDependency>(u"R"));
  auto a = root->AddChild(Make<TTargetDependency>(u"A")), c = a->AddChild(Make<TTargetDependency>(u"C"));
  root->AddChild(a->GetData());
  auto walk = [](auto& from, TRecursionMethod method, TVisitorDirection direction, TextView last = u"-") {
    Text way;
    from->Accept(
        [&](auto& node) {
          way += node.GetData()->GetTargetID();
          return !way.ends_with(last);
        },
        method, direction);
    return way;
  };
  EXPECT_EQ(walk(root, HeadRecursion, VisitChildren), u"RACA");
  EXPECT_EQ(walk(root, TailRecursion, VisitChildren), u"CAAR");
  EXPECT_EQ(walk(c, HeadRecursion, VisitParents), u"CAR");
  EXPECT_EQ(walk(c, TailRecursion, VisitParents), u"RAC");
  EXPECT_EQ(walk(root, HeadRecursion, VisitChildren, u"A"), u"RA");
  EXPECT_EQ(root->Flattern().size(), 4u);
  EXPECT_EQ(root->Flattern({TFlatternOption::Unique}).size(), 3u);
}
