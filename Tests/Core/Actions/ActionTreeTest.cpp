#include "SampleActions.h"

#include "Core/Targets/RootAction.h"

#include "Support.h"

#include <gmock/gmock.h>

using namespace SampleActions;

namespace {

// A tree drawn as text: "a(b c) d" is a root with the children a, which has two itself, and d. The signs in
// front:
//   -  disabled           !  has failed                  .  nothing comes after it
//   ~  filtered out       >  sends the walk to its parent
//   #  a comment          ^  leaves the block it is in   2  runs twice, with its children
class DrawnTree {
public:
  explicit DrawnTree(TextView drawing) : FRest(drawing) { AddChildren(*Root); }

  Ref<TPMAction> operator[](TextView name) const { return Find(*Root, name); }
  Text Draw() const { return Draw(*Root); }

  const Ref<TRootAction> Root = Make<TRootAction>();

private:
  void AddChildren(TPMAction& parent) {
    while (!FRest.empty() && FRest[0] != u')')
      if (FRest[0] == u' ') FRest.remove_prefix(1);
      else AddChild(parent);
  }

  void AddChild(TPMAction& parent) {
    char16_t sign = FRest[0];
    if (sign < u'a' || sign > u'z') FRest.remove_prefix(1);
    auto block = Make<TBlockAction>();
    Ref<TPMAction> action = block;
    if (sign == u'#') action = Make<TNoteAction>();
    if (sign == u'-') action->SetEnabled(false);
    if (sign == u'~') action->SetFiltered(true);
    if (sign == u'!') action->SetActionStatus(TPMActionStatus::bsError);
    if (sign == u'.') block->Before = TPMNextAction::naNone;
    if (sign == u'>') block->Before = TPMNextAction::naDelegateToParent;
    if (sign == u'^') block->Before = TPMNextAction::naParentNextSibling;
    if (sign == u'2') block->Passes = 2;
    action->SetObjectID(Text(1, FRest[0]));
    FRest.remove_prefix(1);
    if (FRest.starts_with(u'(')) {
      FRest.remove_prefix(1);
      AddChildren(*action);
      FRest.remove_prefix(1);
    }
    parent.AddChildAction(action);
  }

  static Ref<TPMAction> Find(const TPMAction& parent, TextView name) {
    for (auto& child : parent.GetChildActions()) {
      if (child->GetObjectID() == name) return child;
      if (auto found = Find(*child, name)) return found;
    }
    return nullptr;
  }

  static Text Draw(const TPMAction& parent) {
    Text drawing;
    for (auto& child : parent.GetChildActions()) {
      drawing += (drawing.empty() ? u"" : u" ") + child->GetObjectID();
      if (child->GetHasChildActions()) drawing += u"(" + Draw(*child) + u")";
    }
    return drawing;
  }

  TextView FRest;
};

Text Walk(TRootAction& root) {
  Text order;
  for (auto action = root.GetFirstExcutableChildAction(); action; action = action->GetNextAction(*action)) {
    order += action->GetObjectID();
    if (order.size() > 20) return order + u"…";
  }
  return order;
}

}  // namespace

TEST(ActionTree, IsWalkedStepByStep) {
  const struct {
    TextView Tree, Order;
  } cases[] = {
      {u"", u""},
      {u"a b c", u"abc"},
      {u"a(b(c) d) e", u"abcde"},
      {u"a -b(c) ~d #e f", u"af"},
      {u"a(-b #c) d", u"ad"},  // nothing to run below it
      {u"a(b(-c)) d", u"abd"},
      {u"!a(b) c", u"ac"},
      {u"a(b !c(d)) e", u"abce"},
      {u">a(b) c", u"ac"},
      {u"a .b c", u"ab"},
      {u"2a(b) c", u"ababc"},
      {u"a(2b(c)) d", u"abcbcd"},
      {u"a(b ^c d) e", u"abce"},
      {u"a(^b c) #d -e ~f g", u"abg"},
      {u"a(b(^c d)) e", u"abce"},
      {u"2a(b(^c)) d", u"abcabcd"},  // the outer block still has its say
      {u"^a b", u"a"},
  };
  for (auto& [tree, order] : cases) EXPECT_EQ(Walk(*DrawnTree(tree).Root), order) << ToUtf8(tree);
}

TEST(ActionTree, MovesByTheOldPlaces) {
  const struct {
    TextView Tree, Child, Action, Before, After;
  } cases[] = {
      {u"c a", u"c", u"a", u"a c", u"a c"},
      {u"a c", u"c", u"a", u"c a", u"a c"},
      {u"a b c d", u"a", u"c", u"b c a d", u"b c d a"},
      {u"a b c d", u"d", u"b", u"a d b c", u"a b d c"},
      {u"a b(c)", u"a", u"c", u"a b(c)", u"a b(c)"},  // c is no sibling
  };
  for (auto& [tree, child, action, before, after] : cases) {
    DrawnTree first(tree), second(tree);
    first.Root->MoveChildBefore(first[child], *first[action]);
    second.Root->MoveChildAfter(second[child], *second[action]);
    EXPECT_EQ(first.Draw(), before) << ToUtf8(tree);
    EXPECT_EQ(second.Draw(), after) << ToUtf8(tree);
  }
}

TEST(ActionTree, ListsAndParentsChangeTogether) {
  DrawnTree tree(u"a(b c d) e");
  auto a = tree[u"a"], b = tree[u"b"], c = tree[u"c"], e = tree[u"e"];
  auto changes = [&] { return Cast<TBlockAction>(b)->ParentChanges; };

  a->AddChildAction(b);  // it is there already
  EXPECT_EQ(tree.Draw(), u"a(b c d) e");
  EXPECT_EQ(c->GetPrevSibling(), b);
  EXPECT_EQ(b->GetPrevSibling(), nullptr);
  int before = changes();
  e->AddChildAction(a);
  EXPECT_EQ(tree.Draw(), u"e(a(b c d))");
  EXPECT_GT(changes(), before);  // all descendants are told
  EXPECT_THROW(a->SetParent(b), EAssertionFailed);

  before = changes();
  b->SetParent(nullptr);
  EXPECT_EQ(changes(), before);
  EXPECT_TRUE(b->GetIsRootAction());
  EXPECT_EQ(b->GetNextSibling(), nullptr);
  EXPECT_EQ(c->GetPrevSibling(), nullptr);
  EXPECT_EQ(c->GetNextSibling(), tree[u"d"]);

  // An action that isn't in the list of its parent has no siblings, but still has the parent.
  b->InternalSetParent(*a);
  EXPECT_EQ(tree.Draw(), u"e(a(c d))");
  EXPECT_TRUE(b->IsUnder(*e));
  EXPECT_EQ(b->GetNextAction(*b), nullptr);

  a->RemoveChildren();
  EXPECT_EQ(c->GetParent(), nullptr);
}

TEST(ActionTree, IdentityIsRemembered) {
  DrawnTree tree(u"a(b) c(d(e))");
  EXPECT_EQ(tree[u"a"]->GetParentActionID(), u"");
  EXPECT_EQ(tree[u"e"]->GetParentActionID(), u"d");
  tree[u"d"]->SetRunCount(3);
  EXPECT_EQ(tree[u"e"]->GetParentInstanceID(), u"d3");

  auto e = tree[u"e"], c = tree[u"c"];
  tree.Root->ResetID();
  EXPECT_NE(e->GetObjectID(), u"e");
  EXPECT_EQ(tree.Root->GetActionByOriginalID(u"E"), e);
  EXPECT_EQ(c->GetActionByOriginalID(u"c"), nullptr);
  tree.Root->RestoreID();
  EXPECT_EQ(tree.Draw(), u"a(b) c(d(e))");
}

TEST(ActionTree, TellsAWholeSubtreeOfItsVariables) {
  DrawnTree tree(u"a(b(c))");
  auto variables = Make<TVariableNamespace>();
  tree.Root->SetVariableNameSpace(variables);
  for (TextView name : {u"a", u"b", u"c"}) {
    EXPECT_EQ(Cast<TBlockAction>(tree[name])->NamespaceUpdates, 1);
    EXPECT_EQ(tree[name]->GetVariableNameSpace(), variables);
  }
  variables = nullptr;
  EXPECT_EQ(tree[u"c"]->GetVariableNameSpace(), nullptr);
}

TEST(ActionTree, ResetsTheStatusOfARun) {
  DrawnTree tree(u"a(!b) !c");
  auto a = tree[u"a"], c = tree[u"c"], shown = Ref<TPMAction>(Make<TBlockAction>());
  EXPECT_TRUE(a->GetHasChildErrors());
  c->Inject(shown);
  c->SetRunCount(2);
  c->SetActionStatus(TPMActionStatus::bsCompleted);
  c->SetFiltered(true);
  EXPECT_EQ(shown->GetStatusText(), u"Completed x 2");
  tree.Root->ResetBuildStatus();
  EXPECT_FALSE(a->GetHasChildErrors());
  EXPECT_TRUE(c->GetIsRunable());
  EXPECT_EQ(shown->GetStatusText(), u"");
}
