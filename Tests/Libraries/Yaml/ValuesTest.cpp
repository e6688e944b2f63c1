#include "Documents.h"

#include "Libraries/Yaml/DateUtils.h"
#include "Libraries/Yaml/InputReader.h"
#include "Runtime/Exceptions.h"

#include <gtest/gtest.h>

#include <cmath>

namespace Orvane {
namespace {

Ref<TYAMLValue> Scalar(TYAMLValueType type, TextView text, const TYAMLTag& tag = {}) {
  return Make<TYAMLValue>(nullptr, type, Text(text), tag);
}

TEST(YamlValues, NumbersAreReadFromTheirTexts) {
  const struct { TextView Text; int64_t Value; } integers[] = {
      {u"0x1F", 31},
      {u"0xFFFFFFFF", -1},
      {u"0o17", 15},
      {u"0b101", 5},
      {u"+42", 42},
      {u" -42 ", -42},
      {u"", 0},
      {u"1_000", 1000},
      {u"9223372036854775808", INT64_MIN},
      {u"18446744073709551615", -1},
  };
  for (const auto& [text, value] : integers)
    EXPECT_EQ(Scalar(TYAMLValueType::vtInteger, text)->AsInteger(), value) << ToUtf8(text);
  EXPECT_EQ(ErrorOf([] { Scalar(TYAMLValueType::vtInteger, u"0o18")->AsInteger(); }),
            u"Invalid octal digit \"8\" in value \"0o18\"");
  for (TextView text : {u"0x100000000", u"12x", u"99999999999999999999"})
    EXPECT_NE(ErrorOf<EConvertError>([&] { Scalar(TYAMLValueType::vtInteger, text)->AsInteger(); }),
              u"(no error)");

  EXPECT_TRUE(std::isnan(Scalar(TYAMLValueType::vtFloat, u".NaN")->AsFloat()));
  EXPECT_EQ(Scalar(TYAMLValueType::vtFloat, u"-.INF")->AsFloat(), -INFINITY);
  EXPECT_NE(ErrorOf([] { Scalar(TYAMLValueType::vtFloat, u"1,5")->AsFloat(); }), u"(no error)");
  EXPECT_EQ(Scalar(TYAMLValueType::vtFloat, u"922337203685477.5807")->AsCurrency(), INT64_MAX);
  EXPECT_EQ(Scalar(TYAMLValueType::vtFloat, u"-1.23456")->AsCurrency(), -12346);
  EXPECT_EQ(Scalar(TYAMLValueType::vtFloat, u"1e3")->AsCurrency(), 10'000'000);
  EXPECT_EQ(Scalar(TYAMLValueType::vtFloat, u".inf")->AsCurrency(), 0);
}

TEST(YamlValues, CollectionsStoreWhatTheyAreGiven) {
  auto list = TYAML::CreateSequence()->AsSequence();
  list->AddValue(true);
  list->AddValue(-5);
  list->AddValue(UINT64_MAX);
  list->AddValue(0.1);
  list->AddValue(1e20);
  list->AddCurrencyValue(125000);
  list->AddValue(u"text");
  list->AddValue(45296.5, true);
  list->AddValue(5, u"!!str");
  std::vector<Text> texts;
  for (const Ref<TYAMLValue>& value : *list) texts.push_back(value->ToString());
  EXPECT_EQ(Join(texts, u" "), u"true -5 18446744073709551615 0.1 1E20 12.5 text 2024-01-05T12:00:00Z !!str 5");
  EXPECT_EQ(list->GetULong(2), UINT64_MAX);
  EXPECT_EQ(list->GetUtcDateTime(7), 45296.5);

  EXPECT_TRUE(list->GetItem(99)->IsNull());
  EXPECT_EQ(ErrorOf<EArgumentOutOfRangeException>([&] { list->GetString(99); }), u"Index > 9");
  EXPECT_EQ(ErrorOf([&] { list->AddValue(u"maybe", u"!!bool"); }),
            u"Invalid boolean value \"maybe\" for !!bool tag");
  EXPECT_EQ(list->GetCount(), 9);
}

TEST(YamlValues, MappingsKeepTheOrderOfTheirKeys) {
  auto mapping = Make<TYAMLMapping>();
  for (int i = 0; i < 1000; i++) mapping->SetObjectInt(u"key" + IntToText(i * 7 % 1000), i);
  mapping->SetObjectString(u"key0", u"again");
  EXPECT_EQ(mapping->GetCount(), 1000);
  EXPECT_EQ(mapping->GetKey(0), u"key0");
  EXPECT_EQ(mapping->GetObjectString(u"key0"), u"again");
  EXPECT_EQ(mapping->GetObjectInt(u"key7"), 1);
  EXPECT_FALSE(mapping->ContainsKey(u"KEY7"));

  EXPECT_EQ(mapping->GetObjectInt(u"new"), 0);
  EXPECT_TRUE(mapping->ContainsKey(u"new"));
  EXPECT_EQ(ErrorOf([&] { mapping->GetObjectInt(u"key0"); }), u"Value is not an integer");
  Ref<TYAMLValue> value;
  EXPECT_FALSE(mapping->TryGetValue(u"nowhere", value));
  EXPECT_TRUE(value->IsNull());
}

TEST(YamlValues, SetsTakeNoTextTwice) {
  auto set = TYAML::CreateSet()->AsSet();
  for (const char16_t* text : {u"Red", u"red", u"RED"}) EXPECT_TRUE(set->AddValue(text));
  EXPECT_EQ(set->GetCount(), 1);
  EXPECT_EQ(ErrorOf([&] { set->AsSequence(); }), u"Value is not a sequence");
}

TEST(YamlValues, ParentsAreKnownWhileTheyLive) {
  auto outer = Make<TYAMLMapping>();
  auto inner = outer->AddOrSetSequence(u"list");
  auto value = inner->AddValue(1);
  EXPECT_EQ(value->FindRoot(), outer);
  outer->Query(u"$..*");
  outer->Query(u"$.list[0]");  // its result is gone, and the parents stay
  EXPECT_EQ(value->GetParent(), inner);
  inner = nullptr;
  outer = nullptr;
  EXPECT_FALSE(value->GetParent());
}

// A tree so deep would overflow the stack if each node freed its children itself.
TEST(YamlValues, TreesOfAnyDepthEnd) {
  auto root = Make<TYAMLSequence>();
  Ref<TYAMLSequence> list = root;
  for (int i = 0; i < 60'000; i++)
    list = i % 2 ? list->AddSequence() : list->AddMapping()->AddOrSetSequence(u"a");
  list = nullptr;
  EXPECT_EQ(ErrorOf([&] { TYAML::WriteToString(root); }), u"Maximum nesting depth exceeded");
  EXPECT_EQ(ErrorOf([&] { TYAML::WriteToJSONString(root); }), u"Maximum nesting depth exceeded");
  EXPECT_EQ(ErrorOf([&] { root->Query(u"$..b"); }), u"Maximum nesting depth exceeded");
}

TEST(YamlValues, DatesAreReadInAllTheirForms) {
  const double day = 45296;  // 2024-01-05
  const struct { TextView Text; double Value; } moments[] = {
      {u"2024-01-05T10:20:30.5+01:00", day + (9 * 3600 + 20 * 60 + 30.5) / 86400},
      {u"2024-01-05T12:00:00Z", day + 0.5},
      {u"20240105T1200Z", day + 0.5},
      {u"2024-01-05 12-0600", day + 0.75},
      {u"1850-06-01T00:00:00+06:00", -18110.75},
      {u"", 0},
  };
  for (const auto& [text, value] : moments)
    EXPECT_NEAR(TYAMLDateUtils::ISO8601StrToUTCDateTime(text), value, 1e-9) << ToUtf8(text);
  EXPECT_EQ(TYAMLDateUtils::UTCDateToISO8601Str(day + 0.5), u"2024-01-05T12:00:00Z");
  EXPECT_EQ(TYAMLDateUtils::UTCDateToISO8601Str(0), u"");

  auto error = [](TextView text) { return ErrorOf([&] { TYAMLDateUtils::ISO8601StrToUTCDateTime(text); }); };
  EXPECT_EQ(error(u"2024015"), u"Invalid ISO 8601 date format: 2024015");
  EXPECT_EQ(error(u"2024-13-01"), u"Invalid date/time values in ISO 8601 string: 2024-13-01");
  EXPECT_EQ(error(u"2024-02-30").substr(0, 64),
            u"Error creating datetime from ISO 8601 string \"2024-02-30\": Inval");
}

TEST(YamlValues, LocalDatesComeBack) {
  for (double value : {45296.25, 45480.75}) {  // in winter and in summer
    const Text text = TYAMLDateUtils::LocalDateToISO8601Str(value);
    EXPECT_NEAR(TYAMLDateUtils::ISO8601StrToLocalDateTime(text), value, 1e-9);
    EXPECT_NEAR(TYAMLDateUtils::ISO8601StrToLocalDateTime(text.substr(0, 19)), value, 1e-9);
  }
}

TEST(YamlValues, TagsAreToldApart) {
  const struct { TextView Text; TYAMLTagType Type; TextView Resolved; } tags[] = {
      {u"!!int", TYAMLTagType::ytStandard, u"tag:yaml.org,2002:int"},
      {u"!point", TYAMLTagType::ytLocal, u"!point"},
      {u"!e!x", TYAMLTagType::ytCustom, u"!e!x"},
      {u"!<a>", TYAMLTagType::ytVerbatim, u"a"},
      {u"!<>", TYAMLTagType::ytLocal, u"!<>"},
      {u"tag:x", TYAMLTagType::ytGlobal, u"tag:x"},
      {u"word", TYAMLTagType::ytUnresolved, u""},
      {u"!", TYAMLTagType::ytUnresolved, u""},
  };
  for (const auto& [text, type, resolved] : tags) {
    auto tag = TYAMLTagInfoFactory::ParseTag(text);
    EXPECT_EQ(tag->GetTagType(), type) << ToUtf8(text);
    EXPECT_EQ(tag->GetResolvedTag(), resolved);
    EXPECT_EQ(tag->ToString(), text);
  }
}

TEST(YamlValues, ReadersCountLinesAndColumns) {
  auto reader = TInputReaderFactory::CreateFromString(u"a\r\nb\rc");
  reader->Read(3);
  EXPECT_EQ(reader->Line(), 2);
  EXPECT_EQ(reader->Column(), 1);
  reader->SavePosition();
  reader->Read(2);
  EXPECT_EQ(reader->Line(), 3);
  reader->RestorePosition();
  EXPECT_EQ(reader->Current(), u'b');
  EXPECT_EQ(reader->Peek(2), u'c');
  EXPECT_EQ(reader->Peek(3), u'\0');
  EXPECT_EQ(TInputReaderFactory::CreateFromString(u"")->Position(), -1);
}

}  // namespace
}  // namespace Orvane
