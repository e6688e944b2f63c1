/*
 * Holds tables of YAML and JSON texts, each with the JSON it must turn into or the exact error.
 * Check and CheckJson send each row through ReadAsJson, which makes one text of values and
 * failures alike. Where that text can't show enough, as with shared nodes, tags, comments and
 * parser options, the tests call TYAML directly. The last ones deal with limits on depth and
 * aliases, and with loading from files.
 */
#include "Documents.h"

#include <gtest/gtest.h>

namespace Orvane {
namespace {

struct ReadingCase {
  TextView Source, Expected;  // the values as JSON, or the error
};

void Check(std::initializer_list<ReadingCase> cases) {
  // EXPECT lets the remaining rows run after a mismatch, and the source is printed because rows
  // have no names.
  for (const auto& [source, expected] : cases) EXPECT_EQ(ReadAsJson(source), expected) << ToUtf8(source);
}

void CheckJson(std::initializer_list<ReadingCase> cases) {
  for (const auto& [source, expected] : cases) EXPECT_EQ(ReadAsJson(source, true), expected) << ToUtf8(source);
}

// An empty text is still one document, holding null. After the end mark ... a comment and a second
// mark add no document, but --- starts one even if nothing follows, so the row with a and b gives
// three. A list may stand at the same indent as the key it belongs to.
TEST(YamlReading, FindsTheStructure) {
  // A repeated key keeps its last value. A missing key becomes an empty string and a missing value
  // null. In a flow mapping a colon needs white space after it unless the key is quoted: "a":b is
  // a pair, while e:f is one key without a value. A pair inside a flow list becomes a mapping with
  // a single entry.
  Check({
      {u"", u"null"},
      {u"list:\n- a: 1\nother: 2", u"{\"list\":[{\"a\":1}],\"other\":2}"},
      {u"-\n - one # Compact\n - two\n- one: two", u"[[\"one\",\"two\"],{\"one\":\"two\"}]"},
      {u"- - - a\n    - b\n  - c\n- d", u"[[[\"a\",\"b\"],\"c\"],\"d\"]"},
      {u"a:   # c\n\n  - b\n  #x\n    \n  - c", u"{\"a\":[\"b\",\"c\"]}"},
      {u"? a\n: b\n? c\n: - d\ne: f", u"{\"a\":\"b\",\"c\":[\"d\"],\"e\":\"f\"}"},
      {u"plain: value\n: # Both empty\n\"quoted\":\n- entry",
       u"{\"plain\":\"value\",\"\":null,\"quoted\":[\"entry\"]}"},
      {u"a: 1\na: 2", u"{\"a\":2}"},
      {u"a:\n\n\n  b: c", u"{\"a\":{\"b\":\"c\"}}"},
      {u"!!map\na: b", u"{\"a\":\"b\"}"},
      {u"- !!str a: b\n- &y c: &z d\n- !!seq\n  - x", u"[{\"a\":\"b\"},{\"c\":\"d\"},[\"x\"]]"},
      {u"a: [1,\n2\n]\nb: {\n  c: 3\n}", u"{\"a\":[1,2],\"b\":{\"c\":3}}"},
      {u"{unquoted : \"separate\",\nhttp://foo.com,\nomitted value:,\n: omitted key,}",
       u"{\"unquoted\":\"separate\",\"http://foo.com\":null,\"omitted value\":null,\"\":\"omitted key\"}"},
      {u"{\"a\":b, 'c':d, e:f}", u"{\"a\":\"b\",\"c\":\"d\",\"e:f\":null}"},
      {u"[? foo\n bar : baz, single: pair, {x: y}, ]",
       u"[{\"foo bar\":\"baz\"},{\"single\":\"pair\"},{\"x\":\"y\"}]"},
      {u"--- a\n--- b\n...\n# c\n...\n%YAML 1.2\n---\n", u"\"a\"\n\"b\"\nnull"},
      {u"---\n---\n", u"null\nnull"},
      {u"\uFEFFa: 1", u"{\"a\":1}"},
  });
}

// A # starts a comment only after white space, and a colon separates only before it, so a#b and
// 10:30 are plain text. One line break folds into a space, and of several the first is dropped:
// the three breaks in the single-quoted row give two line feeds.
TEST(YamlReading, FindsTheTextOfScalars) {
  // After | or >, a minus drops the final line feeds, a plus keeps them all, and neither keeps
  // one. A digit fixes the indent, so |1 above a line with two spaces leaves one space in the
  // value. Lines indented further than the rest aren't folded. CR LF is read as one line feed, and
  // \U00110000, which is past the last code point 10FFFF, becomes a question mark.
  Check({
      {u"a: C#\nb: a#b #c\nc: http://h/x\nd: 10:30\ne: 12abc\nf: a:b:c",
       u"{\"a\":\"C#\",\"b\":\"a#b\",\"c\":\"http://h/x\",\"d\":\"10:30\",\"e\":\"12abc\",\"f\":\"a:b:c\"}"},
      {u"- http://h/x\n- -a\n- --- b", u"[\"http://h/x\",\"-a\",\"--- b\"]"},
      {u"1st non-empty\n\n 2nd non-empty \n\t3rd non-empty", u"\"1st non-empty\\n2nd non-empty 3rd non-empty\""},
      {u"\"folded \nto a space,\t\n \nto a line feed, or \t\\\n \\ \tnon-content\"",
       u"\"folded to a space,\\nto a line feed, or \\t \\tnon-content\""},
      {u"'it''s\n\n\n  folded'", u"\"it's\\n\\nfolded\""},
      {u"\"\\x41\\u0042\\U0001F600\\U00110000\\N\"", u"\"AB\\uD83D\\uDE00?\x85\""},
      {u"a: |\n  x\n   y\n\n  z\n\nb: 1", u"{\"a\":\"x\\n y\\n\\nz\\n\",\"b\":1}"},
      {u"a: |- # comment\n  x\n\nb: |+\n  y\n\nc: |", u"{\"a\":\"x\",\"b\":\"y\\n\\n\",\"c\":\"\"}"},
      {u"- |1\n  explicit\n- >1-\n  strip\n- |\r\n a\r\n b\r\n", u"[\" explicit\\n\",\" strip\",\"a\\nb\\n\"]"},
      {u">\n\n folded\n line\n\n next\n line\n   * bullet\n\n   * list\n\n last\n line\n\n# Comment",
       u"\"\\nfolded line\\nnext line\\n  * bullet\\n\\n  * list\\n\\nlast line\\n\""},
      {u"strip: >-\n\nclip: >\n\nkeep: |+\n\n", u"{\"strip\":\"\",\"clip\":\"\",\"keep\":\"\\n\"}"},
      {u"a|b|c", u"\"a|b|c\""},
  });
}

// A merge by << only fills gaps, wherever it stands: b keeps its own x of 0 from before and y of 3
// from after it. In a list of merges the earlier mapping wins, so x is 1 from *a and only y comes
// from *b. With a plain text as its value, << is an ordinary key.
TEST(YamlReading, ResolvesAnchorsMergesAndTags) {
  // The lone tag ! makes a string of 12. A set treats B and b as the same and keeps the first.
  // Once %TAG gives !! another meaning, !!int no longer asks for an integer, so 1 - 3 stays text.
  Check({
      {u"&a a: &b b\n*a : *b", u"{\"a\":\"b\"}"},
      {u"a: &a {x: 1, y: 2}\nb:\n  x: 0\n  <<: *a\n  y: 3", u"{\"a\":{\"x\":1,\"y\":2},\"b\":{\"x\":0,\"y\":3}}"},
      {u"- &a {x: 1}\n- &b {x: 2, y: 3}\n- <<: [*a, *b]", u"[{\"x\":1},{\"x\":2,\"y\":3},{\"x\":1,\"y\":3}]"},
      {u"<<: text", u"{\"<<\":\"text\"}"},
      {u"a: !!null x\nb: !!str\nc: !!int \"3\"\nd: !!str 012\ne: !!float 2",
       u"{\"a\":null,\"b\":\"\",\"c\":3,\"d\":\"012\",\"e\":2.0}"},
      {u"- ! 12\n- !\n- ! [a]", u"[\"12\",\"\",[\"a\"]]"},
      {u"!!set {a, B, b}", u"[\"a\",\"B\"]"},
      {u"? a\n? [1]\n? [2]", u"[\"a\",[1],[2]]"},
      {u"%TAG !! tag:example.com,2000:app/\n---\n!!int 1 - 3", u"\"1 - 3\""},
  });
  auto document = TYAML::LoadFromString(u"a: &x {k: 1}\nb: *x\nc: !point [1, 2]")->AsMapping();
  // An alias must lead to the anchored node itself, which equal JSON wouldn't prove.
  EXPECT_EQ(document->GetValue(u"a"), document->GetValue(u"b"));
  EXPECT_EQ(document->GetValue(u"c")->GetTag(), u"!point");
}

// A key has to line up with others at its level: c at indent 2 fits neither a at 0 nor b at 4. A
// tab is refused as indentation, though it may separate words elsewhere.
TEST(YamlReading, TellsWhatIsWrongAndWhere) {
  // Lines and columns count from 1 and tell where the trouble was noticed, which can be after its
  // cause: the five characters of [a, b are reported at column 6, where the closing bracket is
  // missed.
  Check({
      {u"a: b: c", u"Unexpected token in value context : Colon at line 1, column 4"},
      {u"a: 1\nb\nc: 2", u"Missing colon after key \"b\" at line 2, column 1"},
      {u"a:\n    b: 1\n  c: 2", u"Unexpected indentation of key \"c\" at line 3, column 3"},
      {u"key: &x\n!!map\n  a: b", u"Unexpected indentation of key \"a\" at line 3, column 3"},
      {u"a:\n\tb: c", u"Tabs are not allowed for indentation in YAML at line 2, column 2"},
      {u"a: 'x\n", u"Unterminated quoted string at line 2, column 1"},
      {u"\"\\q\"", u"Invalid escape sequence: \\q at line 1, column 3"},
      {u"\"\\x4\"", u"Invalid hex escape sequence: \\x requires 2 hex digits at line 1, column 4"},
      {u"a: >=5", u"Invalid block scalar header at line 1, column 5"},
      {u"[a, b", u"Unexpected end of file in flow sequence (missing \"]\") at line 1, column 6"},
      {u"{a: 1", u"Expected \",\" or \"}\" in flow mapping at line 1, column 6"},
      {u"[1] x", u"Unexpected text after closing bracket at line 1, column 5"},
      {u"{a: 1}}", u"Unexpected closing brace \"}\" - no matching opening brace at line 1, column 7"},
      {u"? [a]\n: b", u"complex keys in non flow format are not currently supported at line 2, column 3"},
      {u"a: *x", u"Undefined alias \"x\" at line 1, column 4"},
      {u"- &x 1\n- &x 2", u"Anchor \"x\" already defined at line 2, column 7"},
      {u"a: (c)", u"Invalid characters in unquoted string: \"(c)\" at line 1, column 4"},
      {u"!!set x", u"Cannot apply !!set tag to scalar value at line 1, column 8"},
      {u"!! a", u"Invalid tag name at line 1, column 3"},
      {u"!!int abc", u"Invalid integer value \"abc\" for !!int tag"},
      {u"%YAML 2.0\n---", u"Unsupported YAML version 2.0 - major version 2 not supported at line 1, column 1"},
      {u"%YAML 1.2\n%YAML 1.2\n---",
       u"Multiple YAML directives are not allowed in the same document at line 2, column 1"},
      {u"%TAG !x tag:\n---", u"Named TAG handle must end with \"!\" at line 1, column 1"},
  });
  EXPECT_EQ(ErrorOf([] { TYAML::LoadFromString(u"a: 1\n\nb: !!int x"); }),
            u"Unexpected parsing error at line 3, column 10");

  auto strict = TYAML::CreateParserOptions();
  strict->SetDuplicateKeyBehavior(TYAMLDuplicateKeyBehavior::dkError);
  // Without this setting the second value would win silently. The place given is that of the
  // second value, not of its key.
  EXPECT_EQ(ErrorOf([&] { TYAML::LoadFromString(u"a: 1\na: 2", strict); }),
            u"duplicated mapping key : \"a\" at line 2, column 4");
}

TEST(YamlReading, KeepsCommentsWithWhatTheyStandBeside) {
  auto server = TYAML::LoadFromString(u"# top\nserver:\n  # above\n  port: 80 # behind\n  list: [1] # last")
                    ->AsMapping()
                    ->GetObj(u"server");
  // Comments on lines of their own are collected by the mapping they lead into, whether they stand
  // before its key or before its first entry.
  EXPECT_EQ(server->GetComments(), (std::vector<Text>{u"top", u"above"}));
  EXPECT_EQ(server->GetValue(u"port")->GetComment(), u"behind");
  EXPECT_EQ(server->GetValue(u"list")->GetComment(), u"last");
  // The list was read in brackets but is written in block form, so its comment moves up behind the
  // key. Lines end with CR LF although the source had bare line feeds.
  EXPECT_EQ(TYAML::WriteToString(server), u"# top\r\n# above\r\nport: 80 # behind\r\nlist: # last\r\n  - 1\r\n");
}

TEST(YamlReading, TakesOnlyJsonInJsonMode) {
  // Numbers keep their spelling, so 2E+2 isn't written as 200, while \/ comes back as a bare
  // slash. An unquoted hello is still taken as a string, but yes is refused, as are number forms
  // that JSON doesn't know.
  CheckJson({
      {u" {\"a\"\n:\n[1, -0.5, 2E+2, true, null, \"\\uD834\\uDD1E\\/\"]} ",
       u"{\"a\":[1,-0.5,2E+2,true,null,\"\\uD834\\uDD1E/\"]}"},
      {u"[hello]", u"[\"hello\"]"},
      {u"[1,]", u"Missing array element: trailing comma is not allowed in JSON at line 1, column 4"},
      {u"[1,,2]", u"Missing array element: consecutive commas are not allowed in JSON at line 1, column 4"},
      {u"[,1]", u"Missing array element: array cannot start with comma in JSON at line 1, column 2"},
      {u"[\"a\": 1]",
       u"Invalid syntax: object key-value pairs are not allowed in JSON arrays at line 1, column 2"},
      {u"{a: 1}", u"Object keys must be quoted strings in JSON at line 1, column 2"},
      {u"{\"a\" 1}", u"Expected Colon but got Value at line 1, column 6"},
      {u"['a']", u"Single-quoted strings are not valid in JSON at line 1, column 2"},
      {u"[\"a\nb\"]",
       u"Literal line breaks are not allowed in JSON strings. Use \\n for newlines. at line 1, column 4"},
      {u"[\"\\x41\"]", u"Invalid escape sequence in JSON: \\x is not supported at line 1, column 4"},
      {u"[01]", u"Numbers with leading zeros are not valid in JSON at line 1, column 2"},
      {u"[.5]", u"Decimal numbers must have a leading digit before the dot in JSON at line 1, column 2"},
      {u"[1e]",
       u"Invalid number format in JSON: exponent must have at least one digit after e/E at line 1, column 2"},
      {u"[0x1F]",
       u"Invalid number format in JSON: \"0x1F\". JSON does not support hex, octal, or binary number "
       u"literals. "
       u"at line 1, column 2"},
      {u"[yes]",
       u"Invalid literal value in JSON: \"yes\". JSON only supports true, false, null, numbers, and quoted "
       u"strings. "
       u"at line 1, column 2"},
  });
  // All of these are wrong in one way or another.
  for (TextView text : {u"- 1",    u"---\n1", u"a: 1", u"\"a\": 1", u"&a 1",       u"!!str 1",  u"1 2",
                        u"[1][2]", u"[1",     u"]",    u"{\"a\":}", u"{\"a\":1,}", u"{1:1}",    u"[1 000]",
                        u"[1.]",   u"[-]",    u"[+1]", u"[1:2]",    u"{\"a\":1}#", u"[\"\t\"]", u"[\u00A0]"})
    EXPECT_NE(ErrorOf<EYAMLParseException>([&] {
      // Several of these texts, such as - 1 and a: 1, are good YAML and fail only because of this
      // mode. Just the type of the exception matters here, not its message.
      auto options = TYAML::CreateParserOptions();
      options->SetJSONMode(true);
      TYAML::LoadFromString(text, options);
    }), u"(no error)") << ToUtf8(text);
}

TEST(YamlReading, DeepOrEndlessDocumentsCostLittle) {
  // Each opening nests in its own way, through flow or block lists and mappings or explicit keys,
  // and each must reach the depth limit before the stack runs out.
  for (TextView opening : {u"[", u"{a: ", u"- ", u"? ", u"[a: "}) {
    Text text;
    for (int i = 0; i < 100'000; i++) text += opening;
    // Only the first 29 characters are compared, which leaves out any position after them.
    EXPECT_EQ(ErrorOf([&] { TYAML::LoadFromString(text); }).substr(0, 29), u"Maximum nesting depth exceede")
        << ToUtf8(opening);
  }

  // Each line refers to the one before ten times.
  Text laughs = u"a0: &a0 [lol, lol, lol, lol, lol, lol, lol, lol, lol, lol]\n";
  // Each line multiplies by ten: a0 holds 10 values, a1 stands for 100 and a11 for 10 to the power
  // of 12, in a text of about 700 characters.
  for (int i = 1; i < 12; i++) {
    Text alias = u"*a" + IntToText(i - 1);
    laughs += Concat(
        {u"a", IntToText(i), u": &a", IntToText(i), u" [", Join(std::vector<Text>(10, alias), u", "), u"]\n"});
  }
  // Neither the length nor the depth of this text is large, so the parser has to count what the
  // aliases stand for.
  EXPECT_EQ(ErrorOf([&] { TYAML::LoadFromString(laughs); }).substr(0, 39),
            u"The aliases stand for too many values a");
}

TEST(YamlReading, FilesSayTheirLanguageAndEncoding) {
  TemporaryFolder folder;
  // The extension selects JSON mode in any case. The same text is good YAML, as the next line
  // shows.
  EXPECT_NE(ErrorOf([&] { TYAML::LoadFromFile(folder.File(u"a.JSON", "a: 1")); }), u"(no error)");
  EXPECT_EQ(TYAML::LoadFromString(u"a: 1")->AsMapping()->GetObjectInt(u"a"), 1);
  // FF FE is the byte order mark for UTF-16 with the low byte first; the ö would come out wrong if
  // the bytes were read as UTF-8.
  const Bytes utf16 = "\xFF\xFE" + TEncoding::Unicode().GetBytes(u"a: ö");
  EXPECT_EQ(TYAML::LoadFromFile(folder.File(u"b.yaml", utf16))->AsMapping()->GetObjectString(u"a"), u"ö");
}

}  // namespace
}  // namespace Orvane
