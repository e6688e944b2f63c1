#include "Core/VarLens/RootDescriptor.h"
#include "Core/VarLens/ValueTypes.h"
#include "Core/VarLens/VariableDescriptors.h"

#include "ReferableFakes.h"
#include "Support.h"

#include <gmock/gmock.h>

using namespace Orvane;
using testing::ElementsAre;
using testing::UnorderedElementsAre;

TEST(Descriptors, TellEditorsWhatMayFollow) {
  auto root = Make<TRootDescriptor>(Make<FakeProject>());
  EXPECT_THAT(root->GetMemberNames(), ElementsAre(u"PM", u"Build", u"Src", u"PMTriggerFiles"));
  Ref<TBaseDescriptor> files = root->TryGetMember(u"SRC");
  EXPECT_EQ(files->GetObjectTypeName(), u"fileset");
  EXPECT_THAT(files->GetMemberNames(), ElementsAre(u"Count", u"IsEmpty", u"AllFiles", u"File"));
  EXPECT_EQ(files->GetValue(), u"qtNone spCRLF\r\n");

  Ref<TBaseDescriptor> text = files->TryGetMember(u"File")->TryGetMember(u"Trim");
  EXPECT_EQ(text->GetObjectTypeName(), u"string");
  EXPECT_TRUE(text->HasMember(u"TOUPPER"));
  EXPECT_FALSE(text->HasMember(u"Dummy"));  // though it works
  EXPECT_EQ(text->TryGetMember(u"Contains"), nullptr);

  auto variables = Make<TVariableNamespace>();
  variables->AddVariable({.Name = u"Count",
                          .VariableType = TVariableType::btInteger,
                          .DefaultValue = u"1",
                          .Comment = u"how many"});
  TVariableAntiRecursion antiRecursion;
  TVariableExpansion expansion{antiRecursion};
  auto known = Make<TVariableNamespaceDescriptor>(variables, expansion);
  EXPECT_THAT(known->GetMemberNames(), ElementsAre(u"Count"));
  Ref<TBaseDescriptor> count = known->TryGetMember(u"count");
  EXPECT_EQ(count->GetReturnTypeName(), u"integer");
  EXPECT_EQ(count->GetDescription(), u"how many");
  EXPECT_THAT(count->GetMemberNames(), ElementsAre(u"Round", u"Floor", u"Ceil"));
  EXPECT_EQ(ErrorOf([&] { known->GetValue(); }), u"Namespace does not have a value.");
}

TEST(Descriptors, HostsAddTheirOwn) {
  auto text = [](TextView value) { return Make<TValueDescriptor>(TextType, value); };
  auto tools = Make<TDynamicDescriptor>(u"first"), more = Make<TDynamicDescriptor>();
  EXPECT_EQ(tools->ToString(), u"Empty TDynamicDescriptor descriptor");
  tools->RegisterMember(u"First", text(u"1"));
  tools->RegisterMember(u"FIRST", text(u"one"));
  EXPECT_EQ(tools->ToString(), u"one");
  more->RegisterMember(u"Second", text(u"two"));

  auto root = Make<TRootDescriptor>(Make<FakeProject>());
  root->AddInHierarchy(u"Tools", tools);
  root->AddInHierarchy(u"tools", more);
  root->AddInHierarchy(u"PM", more);  // takes nothing
  EXPECT_EQ(root->TryGetMember(u"Tools"), tools);
  EXPECT_THAT(tools->GetMemberNames(), UnorderedElementsAre(u"First", u"Second"));
  EXPECT_EQ(root->TryGetMember(u"PM")->ToString(), u"/work/app/Main.opj");
}
