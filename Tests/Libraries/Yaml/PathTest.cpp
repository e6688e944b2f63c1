/*
 * Runs YAML paths against one small document and compares the matches as compact JSON. Find turns
 * both outcomes, the list of matches and the message of a path error, into plain text, so that
 * tables can hold either. The fixture loads the document anew for each test. Where JSON isn't
 * enough, the tests call QuerySingle or loop over the result of Query themselves.
 */
#include "Documents.h"

#include <gtest/gtest.h>

namespace Orvane {
namespace {

class YamlPath : public testing::Test {
protected:
  Text Find(TextView path) {
    auto options = TYAML::CreateWriterOptions();
    options->SetPrettyPrint(false);
    try {
      // The matches are written as an array even if there is one or none, as [1] or [].
      return TYAML::WriteToJSONString(FDocument->Query(path), options);
    } catch (const EYAMLPathError& error) {
      return error.Message();
    }
  }

  // The filters rely on how the books differ: tags is filled, empty or absent, the prices are 8,
  // 12.5 and -5, and only the first has sold.
  Ref<TYAMLDocument> FDocument = TYAML::LoadFromString(uR"(
letters: [a, b, c, d, e]
books:
  - {title: One, price: 8, tags: [new, old], sold: true}
  - {title: Two, price: 12.5, tags: [], name: {name: inner}}
  - {title: bob, price: -5, count: 3.0}
store: {a.b: 1, max: 10, names: [One, bob]}
)");
};

TEST_F(YamlPath, LeadsToValues) {
  // Indexes keep their order and repetitions. A negative start counts from the end, but an end
  // that is negative or before the start counts as the end of the list: [0:-1] gives all five
  // letters, [3:1] gives d and e. The search by .. doesn't go on below a match, so $..name finds
  // the outer name only.
  const struct { TextView Path, Found; } paths[] = {
      {u"$.store", u"[{\"a.b\":1,\"max\":10,\"names\":[\"One\",\"bob\"]}]"},
      {u"$.store['a.b']", u"[1]"},
      {u"$.books[*].title", u"[\"One\",\"Two\",\"bob\"]"},
      {u"$.letters[1,0,1]", u"[\"b\",\"a\",\"b\"]"},
      {u"$.letters[9]", u"[]"},
      {u"$.letters[1:3]", u"[\"b\",\"c\"]"},
      {u"$.letters[:2]", u"[\"a\",\"b\"]"},
      {u"$.letters[-2:]", u"[\"d\",\"e\"]"},
      {u"$.letters[0:-1]", u"[\"a\",\"b\",\"c\",\"d\",\"e\"]"},
      {u"$.letters[::2]", u"[\"a\",\"c\",\"e\"]"},
      {u"$.letters[3:1]", u"[\"d\",\"e\"]"},
      {u"$..name", u"[{\"name\":\"inner\"}]"},
      {u"$..title", u"[\"One\",\"Two\",\"bob\"]"},
      {u"$..*", u"[]"},
  };
  for (const auto& [path, found] : paths) EXPECT_EQ(Find(path), found) << ToUtf8(path);

  Ref<TYAMLValue> value;
  EXPECT_TRUE(FDocument->QuerySingle(u"$.letters[*]", value));
  EXPECT_EQ(value->AsString(), u"a");
  // The value still refers to the letter a, and a failed query must replace it with a YAML null.
  EXPECT_FALSE(FDocument->QuerySingle(u"$.nothing", value));
  EXPECT_TRUE(value->IsNull());
}

TEST_F(YamlPath, FiltersByConditions) {
  // A bare path asks whether there is something: an empty list counts as false, as an absent one
  // does. So !@.tags holds for Two and bob, and the price leaves Two. Numbers compare by value,
  // 3.0 being equal to 3, and $ on the right side starts from the root, not from the book.
  const struct { TextView Condition, Titles; } filters[] = {
      {u"@.price < 10", u"[\"One\",\"bob\"]"},
      {u"@.price == -5", u"[\"bob\"]"},
      {u"@.count == 3", u"[\"bob\"]"},
      {u"@.tags", u"[\"One\"]"},
      {u"!@.tags && @.price > 1", u"[\"Two\"]"},
      {u"@.sold || (@.price >= 12.5)", u"[\"One\",\"Two\"]"},
      {u"@.title == bob", u"[\"bob\"]"},
      {u"@.title contains 'w'", u"[\"Two\"]"},
      {u"@.tags size 2", u"[\"One\"]"},
      {u"@.tags empty", u"[\"Two\",\"bob\"]"},
      {u"@.tags empty false", u"[\"One\"]"},
      {u"@.price > $.store.max", u"[\"Two\"]"},
      {u"@.title =~ '^[A-Z]'", u"[\"One\",\"Two\"]"},
      {u"@.title in $.store.names", u"[\"One\",\"bob\"]"},
      {u"@.title nin $.store.names", u"[\"Two\"]"},
  };
  for (const auto& [condition, titles] : filters)
    EXPECT_EQ(Find(Concat({u"$.books[?(", condition, u")].title"})), titles) << ToUtf8(condition);
}

TEST_F(YamlPath, WhatIsFoundLastsForALoop) {
  Text letters;
  // No variable holds the result of Query, so it has to last until the loop ends.
  for (auto& letter : FDocument->Query(u"$.letters[*]")) letters += letter->AsString();
  EXPECT_EQ(letters, u"abcde");
}

TEST_F(YamlPath, MustBeOne) {
  // A negative number is refused as an index, though a slice may start with one.
  const struct { TextView Path, Error; } paths[] = {
      {u"a", u"A YAML path must start with a root ($) operator."},
      {u"$a", u"Operator in YAML path must start with dot (.) or bracket ([)."},
      {u"$.a$", u"Multiple root operators ($) in YAML path."},
      {u"$..", u"Child operator in YAML path is missing a member name."},
      {u"$['']", u"Child operator in YAML path is missing a member name."},
      {u"$['a", u"Missing end quote in YAML path."},
      {u"$['a\"]", u"Quote mismatch in YAML path."},
      {u"$['a'", u"Missing close bracket (]) in YAML path."},
      {u"$[-1]", u"Negative array index in YAML path not allowed."},
      {u"$[1,x]", u"Invalid index in YAML path."},
      {u"$[x]", u"Invalid text between brackets in YAML path."},
      {u"$[1:2:3:4]", u"Too many slice arguments in YAML path."},
      {u"$[1:x]", u"Invalid slice end value in YAML path."},
      {u"$[?@.a]", u"Invalid filter expression in YAML path."},
      {u"$[?(@.a]", u"Missing closing parenthesis in filter expression."},
      {u"$[?(@.a like b)]", u"Invalid filter operator in YAML path."},
      {u"$[?(@.a == fred)]", u"Invalid operand in filter expression."},
  };
  for (const auto& [path, error] : paths) EXPECT_EQ(Find(path), error) << ToUtf8(path);
  // The depth limit must stop this before the nesting uses up the stack, and with an
  // EYAMLPathError, as Find catches nothing else.
  EXPECT_EQ(Find(u"$[?(" + Text(100'000, u'(')), u"Maximum nesting depth exceeded");
}

}  // namespace
}  // namespace Orvane
