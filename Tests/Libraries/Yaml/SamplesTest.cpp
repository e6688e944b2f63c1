#include "Documents.h"

#include <gtest/gtest.h>

namespace Orvane {
namespace {

const Text Folder = FromUtf8(TEST_FILES_DIR);

std::vector<TFileName> SampleFiles() { return FileSystem::ListNames(Folder + u"/Samples"); }

TYAMLDocuments ReadSample(const TFileName& file) {
  return TYAML::LoadAllFromFile(Concat({Folder, u"/Samples/", file.Name}));
}

TEST(YamlSamples, SayWhatOtherReadersFindInThem) {
  auto expected = TYAML::LoadFromFile(Folder + u"/Expected.json")->AsMapping();
  EXPECT_EQ(expected->GetCount(), int(SampleFiles().size()));
  for (const TFileName& file : SampleFiles()) {
    TYAMLDocuments documents;
    for (const Ref<TYAMLValue>& root : *expected->GetArray(file.Name))
      documents.push_back(Make<TYAMLDocument>(root));
    EXPECT_EQ(CompactJson(ReadSample(file)), CompactJson(documents)) << ToUtf8(file.Name);
  }
}

// Every layout that the options can ask for.
std::vector<Ref<TYAMLEmitOptions>> Layouts() {
  std::vector<Ref<TYAMLEmitOptions>> layouts;
  for (auto format : {TYAMLOutputFormat::yofBlock, TYAMLOutputFormat::yofFlow, TYAMLOutputFormat::yofMixed})
    for (auto style :
         {TYAMLBlockScalarStyle::bssNone, TYAMLBlockScalarStyle::bssLiteral, TYAMLBlockScalarStyle::bssFolded})
      for (uint32_t indent : {1, 2, 4, 10}) {
        layouts.push_back(TYAML::CreateWriterOptions());
        layouts.back()->SetFormat(format);
        layouts.back()->SetBlockScalarStyle(style);
        layouts.back()->SetIndentSize(indent);
        layouts.back()->SetQuoteStrings(indent == 4);
      }
  return layouts;
}

TEST(YamlSamples, ComeBackFromEveryLayout) {
  const auto layouts = Layouts();
  for (const TFileName& file : SampleFiles())
    for (const Ref<TYAMLDocument>& document : ReadSample(file))
      for (const Ref<TYAMLEmitOptions>& layout : layouts) {
        const Text written = TYAML::WriteToString(document->GetRoot(), layout);
        const bool losesSets = layout->GetFormat() != TYAMLOutputFormat::yofBlock;
        if (losesSets && file.Name == u"members.yaml") continue;  // on one line, a set is a list
        auto again = TYAML::LoadAllFromString(written);
        ASSERT_EQ(again.size(), 1u);
        EXPECT_EQ(FirstDifference(*document->GetRoot(), *again[0]->GetRoot()), u"") << ToUtf8(file.Name) << "\n"
                                                                                    << ToUtf8(written);
      }
}

// Directives, markers and several documents; and as files.
TEST(YamlSamples, ComeBackFromFiles) {
  TemporaryFolder folder;
  for (const TFileName& file : SampleFiles()) {
    auto documents = ReadSample(file);
    const Text before = CompactJson(documents);
    documents[0]->GetOptions()->SetEmitTagDirectives(true);
    documents[0]->GetOptions()->SetEmitYAMLDirective(true);
    TYAML::WriteToFile(documents, folder.File(u"again.yaml"));
    EXPECT_EQ(CompactJson(TYAML::LoadAllFromFile(folder.File(u"again.yaml"))), before) << ToUtf8(file.Name);

    documents[0]->GetOptions()->SetPrettyPrint(true);
    TYAML::WriteToJSONFile(documents, folder.File(u"again.json"));
    TYAMLDocuments values;
    auto list = TYAML::LoadFromFile(folder.File(u"again.json"))->AsSequence();
    for (const Ref<TYAMLValue>& root : *list)
      values.push_back(Make<TYAMLDocument>(root));
    EXPECT_EQ(CompactJson(values), before) << ToUtf8(file.Name);
  }
}

}  // namespace
}  // namespace Orvane
