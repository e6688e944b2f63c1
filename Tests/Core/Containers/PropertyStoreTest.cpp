#include "Core/Utils/Values/PropertyStore.h"
#include "Support.h"

#include <gtest/gtest.h>

using namespace Orvane;
using enum TPMUserActionPropertyType;

TEST(PropertyStore, KeepsEveryValueInTheTypeOfItsProperty) {
  auto store = Make<TPropertyStore>();
  store->Add({u"Count", ptInteger, u"3"});
  store->Add({u"Due", ptDateTime, u"45000.5"});
  store->Add({u"Strict", ptBoolean, u"yes, please"});
  EXPECT_EQ((*store)[0].GetValue(), Variant(int64_t(3)));
  EXPECT_EQ((*store)[1].GetText(), u"2023-03-15 12:00:00");
  EXPECT_EQ((*store)[2].GetText(), u"False");

  store->Find(u"count")->SetValue(u"12");
  EXPECT_EQ(store->Invoke(store->GetIDOfName(u"COUNT"), {}), Variant(int64_t(12)));
  EXPECT_THROW(store->Put(0, u"many"), EConvertError);  // a script's mistake must not become a 0
  EXPECT_EQ((*store)[0].GetText(), u"12");
  EXPECT_EQ(store->GetIDOfName(u"Other"), IScriptObject::UnknownName);
  EXPECT_THROW(store->Add({u"DUE"}), EListError);
}

// A level that a project has misspelt must not become 0, nor False what is on by default.
TEST(PropertyStore, ATextThatCannotBeReadLeavesTheDefault) {
  TStoreProperty level({u"Level", ptInteger, u"6"}), strict({u"Strict", ptBoolean, u"True"});
  level.SetValue(9);
  EXPECT_FALSE(level.SetText(u"$(Level)"));
  EXPECT_EQ(level.GetText(), u"6");
  EXPECT_FALSE(strict.SetText(u"on, please"));
  EXPECT_EQ(strict.GetText(), u"True");
  EXPECT_TRUE(level.SetText(u""));
  EXPECT_EQ(level.GetText(), u"0");
}
