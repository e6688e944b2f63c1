#include "Documents.h"

#include <gtest/gtest.h>

namespace Orvane {
namespace {

Text Written(const Ref<TYAMLDocument>& document) {
  return ReplaceAll(TYAML::WriteToString(document), u"\r\n", u"\n");
}

TEST(YamlWriting, QuotesOnlyWhatNeedsIt) {
  const struct { TextView Text, Written; } texts[] = {
      {u"plain text", u"plain text"},
      {u"", u"''"},
      {u"true", u"'true'"},
      {u"Yes", u"'Yes'"},
      {u"12", u"'12'"},
      {u"0x1F", u"'0x1F'"},
      {u".5", u"'.5'"},
      {u"2024-01-05", u"'2024-01-05'"},
      {u"it's", u"'it''s'"},
      {u" a", u"' a'"},
      {u"- x", u"'- x'"},
      {u"-x", u"-x"},
      {u"---", u"'---'"},
      {u"$(NAME)", u"'$(NAME)'"},
      {u"a\tb", u"\"a\\tb\""},
      {u"a\nb", u"\"a\\nb\""},
      {u"C:\\x", u"\"C:\\\\x\""},
      {u"\x01\u2028", u"\"\\x01\\L\""},
      {u"größer", u"größer"},
      {u"<<", u"'<<'"},
      {u"=", u"'='"},
      {u"0_0", u"'0_0'"},
      {u"0x_1F", u"'0x_1F'"},
      {u"__init__", u"__init__"},
  };
  for (const auto& [text, written] : texts)
    EXPECT_EQ(TYAML::WriteToString(Make<TYAMLValue>(nullptr, TYAMLValueType::vtString, Text(text))),
              Concat({written, u"\r\n"}));
}

TEST(YamlWriting, LaysBlocksOut) {
  auto document = TYAML::LoadFromString(
      uR"(
{name: x, none: , list: [1, [2], {a: 1, b: [3], c: {d: 4}}], empty: [], object: {}, set: !!set {k}, items: [{}, []], tag: !t v}
)");
  EXPECT_EQ(Written(document), uR"(name: x
none: 
list:
  - 1
  -
    - 2
  - a: 1
    b:
      - 3
    c:
      d: 4
empty:
  []
object:
  {}
set: !!set
  ? k
items:
  - {}
  -
    []
tag: !t v
)");
  document->GetOptions()->SetFormat(TYAMLOutputFormat::yofMixed);
  document->GetOptions()->SetEmitYAMLDirective(true);
  EXPECT_EQ(Written(document), uR"(%YAML 1.2
---
name: x
none: 
list:
  - 1
  - [2]
  - a: 1
    b: [3]
    c: {d: 4}
empty: []
object: {}
set: !!set [k]
items:
  - {}
  - []
tag: !t v
)");
}

TEST(YamlWriting, ChoosesBlockHeadersByTheText) {
  auto document = TYAML::CreateMapping();
  const TextView texts[] = {u"a\nb\n", u"a\nb", u"a\n\n", u"  a\nb\n", u"a\r\nb", u"\ta\nb"};
  for (TextView text : texts)
    document->AsMapping()->SetObjectString(IntToText(document->AsMapping()->GetCount() + 1), Text(text));
  document->GetOptions()->SetBlockScalarStyle(TYAMLBlockScalarStyle::bssLiteral);
  EXPECT_EQ(Written(document),
            u"'1': |\n  a\n  b\n'2': |-\n  a\n  b\n'3': |+\n  a\n\n'4': |2\n    a\n  b\n'5': \"a\\r\\nb\"\n"
            u"'6': |2-\n  \ta\n  b\n");
}

// Text from outside can add neither keys nor lines.
TEST(YamlWriting, KeepsValuesCommentsAndTagsInTheirPlaces) {
  auto document = TYAML::CreateMapping();
  auto value = document->AsMapping()->AddOrSetValue(u"a: 1\nb", u"x\ny: 1");
  value->SetComment(u"one\ntwo: 2");
  value->SetTag(u"!t\nc: 3 ");
  document->AsMapping()->AddOrSetValue(
      u"when", Make<TYAMLValue>(nullptr, TYAMLValueType::vtTimestamp, u"2024-01-05\", \"d\": 4\ne: 5"));
  EXPECT_EQ(
      Written(document),
      u"\"a: 1\\nb\": !t%0Ac:%203 \"x\\ny: 1\" # one two: 2\nwhen: \"2024-01-05\\\", \\\"d\\\": 4\\ne: 5\"\n");
  EXPECT_EQ(TYAML::LoadFromString(TYAML::WriteToJSONString(document))->AsMapping()->GetCount(), 2);
}

TEST(YamlWriting, NumbersStayWhatTheyWere) {
  auto list = TYAML::LoadFromString(
      u"[3.10, 0x1F, 007, 18446744073709551615, 3.141592653589793, .inf, 1_000, 123456789012345678901]");
  list->AsSequence()->AddValue(2.0);
  list->GetOptions()->SetFormat(TYAMLOutputFormat::yofFlow);
  list->GetOptions()->SetPrettyPrint(false);
  EXPECT_EQ(
      Written(list),
      u"[3.10, 0x1F, 007, 18446744073709551615, 3.141592653589793, .inf, 1_000, 123456789012345678901, 2.0]\n");
  EXPECT_EQ(TYAML::WriteToJSONString(list),
            u"[3.10,31,7,18446744073709551615,3.141592653589793,null,1000,123456789012345678901,2.0]");
}

// Readers take only so many levels of indentation.
TEST(YamlWriting, DeepTreesCanBeReadAgain) {
  for (TextView opening : {u"[", u"{a: ", u"[{a: "}) {
    Text text;
    const size_t depth = opening.size() == 5 ? 250 : 500;
    for (size_t i = 0; i < depth; i++) text += opening;
    for (size_t i = 0; i < depth; i++) text += opening == u"[" ? u"]" : opening == u"{a: " ? u"}" : u"}]";
    auto document = TYAML::LoadFromString(text);
    auto again = TYAML::LoadFromString(TYAML::WriteToString(document));
    EXPECT_EQ(FirstDifference(*document->GetRoot(), *again->GetRoot()), u"") << ToUtf8(opening);
  }
}

TEST(YamlWriting, WritesSeveralDocuments) {
  TemporaryFolder folder;
  auto documents = TYAML::LoadAllFromString(u"a\n---\n[1]");
  EXPECT_EQ(TYAML::WriteToString(documents), u"---\r\na\r\n...\r\n\r\n---\r\n- 1\r\n...\r\n");
  documents[0]->GetOptions()->SetWriteBOM(true);
  TYAML::WriteToFile(documents, folder.File(u"all.yaml"));
  EXPECT_EQ(FileSystem::ReadFile(folder.File(u"all.yaml")),
            "\xEF\xBB\xBF---\r\na\r\n...\r\n---\r\n- 1\r\n...\r\n");
  EXPECT_EQ(TYAML::WriteToJSONString(TYAMLDocuments{documents[0]}), u"[\"a\"]");

  EXPECT_EQ(TYAML::WriteToString(TYAMLDocuments()), u"");
  TYAML::WriteToFile(TYAMLDocuments(), folder.File(u"none.yaml"));
  EXPECT_FALSE(FileSystem::FileExists(folder.File(u"none.yaml")));
}

TEST(YamlWriting, IndentsJson) {
  auto document = TYAML::LoadFromString(u"{a: [1, {}], b: \"\\\"\\t\\x01\\uD83D\"}");
  EXPECT_EQ(TYAML::WriteToJSONString(document),
            u"{\r\n  \"a\": [\r\n    1,\r\n    {}\r\n  ],\r\n  \"b\": \"\\\"\\t\\u0001\\uD83D\"\r\n}");
}

}  // namespace
}  // namespace Orvane
