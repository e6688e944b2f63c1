/*
 * Feeds randomly spoilt samples to the YAML parser and checks whatever it accepts. Each document
 * that can be read is written in a random layout, read again and compared value by value; the same
 * text also goes through JSON mode. Refusing a text with an exception is a good result, while a
 * changed value fails the test. All choices come from one seeded generator, so adding or
 * reordering calls to Below changes what a seed stands for.
 */
#include "Documents.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <random>

namespace Orvane {
namespace {

// Cuts, doubles and mixes the samples, and throws in signs that mean something in YAML or JSON.
class Mutator {
public:
  // The folder must hold at least one sample, since Next and Change pick from FSamples without
  // asking whether it is empty.
  explicit Mutator(unsigned seed) : FRandom(seed) {
    const Text folder = FromUtf8(TEST_FILES_DIR) + u"/Samples/";
    for (const TFileName& file : FileSystem::ListNames(folder))
      FSamples.push_back(FromUtf8(FileSystem::ReadFile(folder + file.Name)));
  }

  // A number from 0 to limit - 1. A limit of 0 gives 0 instead of a division by zero, so the size
  // of an empty text may be passed.
  size_t Below(size_t limit) { return limit == 0 ? 0 : FRandom() % limit; }

  Text Next() {
    const Text& sample = FSamples[Below(FSamples.size())];
    // Half of the texts start as a whole sample, the others as a piece of at most 199 characters.
    Text text = Below(2) ? sample : sample.substr(Below(sample.size()), Below(200));
    for (size_t changes = 1 + Below(6); changes > 0; changes--) Change(text);
    return text;
  }

  Ref<TYAMLEmitOptions> Layout() {
    auto layout = TYAML::CreateWriterOptions();
    layout->SetFormat(TYAMLOutputFormat(Below(3)));
    layout->SetBlockScalarStyle(TYAMLBlockScalarStyle(Below(3)));
    layout->SetBlockChompingIndicator(TYAMLBlockChompingIndicator(Below(3)));
    // Indents run from 1 to 11, past the 9 that a block scalar header can state with its single
    // digit.
    layout->SetIndentSize(uint32_t(1 + Below(11)));
    layout->SetQuoteStrings(Below(4) == 0);
    layout->SetEmitExplicitNull(Below(2));
    return layout;
  }

private:
  void Change(Text& text) {
    static constexpr TextView tokens[] = {
        u"- ", u"? ",   u": ",    u":",     u"\n",         u"\r\n",   u" ",      u"\t",     u"[",
        u"]",  u"{",    u"}",     u",",     u"#",          u" #",     u"'",      u"\"",     u"\\",
        u"|",  u">",    u"|+\n",  u">2-\n", u"&a ",        u"*a",     u"!!set ", u"!!int ", u"!x ",
        u"!<", u"<<: ", u"---\n", u"...\n", u"%",          u"\\u",    u"\\x0",   u"~",      u"0x",
        u"-",  u".inf", u"\n  ",  u"\n\n",  u"@",          u"\u2028", u"\uFEFF", u"\x85",   u"null",
        u"0",  u"_",    u"e",     u".",     u"2024-01-01", u"\x01"};
    // The place may be the very end of the text, which both erase and insert accept; a length that
    // reaches too far is cut there.
    const size_t at = Below(text.size() + 1), length = Below(Below(2) ? 3 : 40);
    const Text& other = FSamples[Below(FSamples.size())];
    switch (Below(6)) {
      case 0: text.erase(at, length); break;
      case 1: text.insert(at, Text(text, at, length)); break;
      case 2: text.insert(at, Text(other, Below(other.size()), length)); break;
      // Half of these are ASCII, the others any UTF-16 unit, even half of a surrogate pair.
      case 3: text.insert(at, 1, char16_t(Below(2) ? Below(128) : Below(65536))); break;
      // Two of the six numbers lead here, so a token is twice as likely as each other change.
      default: text.insert(at, tokens[Below(std::size(tokens))]);
    }
  }

  std::mt19937 FRandom;
  std::vector<Text> FSamples;
};

bool HasSet(TYAMLValue& value) {
  if (value.IsSet()) return true;
  for (int i = 0; i < value.GetCount(); i++)
    if (HasSet(value.IsMapping() ? *value.AsMapping()->GetValue(value.AsMapping()->GetKey(i))
                                 : *value.GetNodes(i)))
      return true;
  return false;
}

// What could be read must be the same after writing and reading it again, in any layout.
void ExpectToComeBack(const Ref<TYAMLDocument>& document, const Ref<TYAMLEmitOptions>& layout,
                      const Text& source) {
  // A set anywhere in the tree overrides the format that was drawn.
  if (HasSet(*document->GetRoot())) layout->SetFormat(TYAMLOutputFormat::yofBlock);
  Text written, difference;
  const Text error = ErrorOf([&] {
    written = TYAML::WriteToString(document->GetRoot(), layout);
    auto again = TYAML::LoadAllFromString(written);
    difference =
        again.size() == 1 ? FirstDifference(*document->GetRoot(), *again[0]->GetRoot()) : u"several documents";
  });
  // ErrorOf returns this text when nothing was thrown.
  if (error != u"(no error)") difference = error;
  // A failed ASSERT leaves only this function, which is why the loop in the test asks HasFailure
  // before each round.
  ASSERT_EQ(difference, u"") << "from:\n" << ToUtf8(source) << "\nwritten:\n" << ToUtf8(written);
}

// More rounds, or others, by YAML_FUZZ_ROUNDS and YAML_FUZZ_SEED.
unsigned Setting(const char* name, unsigned otherwise) {
  const char* value = std::getenv(name);
  return value ? unsigned(std::strtoul(value, nullptr, 10)) : otherwise;
}

TEST(YamlFuzz, SpoiltDocumentsAreReadOrRefused) {
  Mutator mutator(Setting("YAML_FUZZ_SEED", 1));
  auto json = TYAML::CreateParserOptions();
  json->SetJSONMode(true);
  unsigned read = 0, rounds = Setting("YAML_FUZZ_ROUNDS", 2000);
  for (unsigned i = 0; i < rounds && !testing::Test::HasFailure(); i++) {
    const Text text = mutator.Next();
    try {
      for (const Ref<TYAMLDocument>& document : TYAML::LoadAllFromString(text)) {
        ExpectToComeBack(document, mutator.Layout(), text);
        // Counts documents, so one text may add several.
        read++;
      }
    } catch (const Exception&) {
    }
    try {
      auto document = TYAML::LoadFromString(text, json);
      const Text written = TYAML::WriteToJSONString(document);
      // Writing may change the layout of the source, so the second writing is compared with the
      // first.
      EXPECT_EQ(TYAML::WriteToJSONString(TYAML::LoadFromString(written, json)), written);
    } catch (const Exception&) {
    }
  }
  EXPECT_TRUE(HasFailure() || read > rounds / 10);  // else nearly all texts are refused, and little is tested
}

}  // namespace
}  // namespace Orvane
