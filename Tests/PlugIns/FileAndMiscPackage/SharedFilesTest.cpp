#include "PlugIns/PackageTest.h"

#include "Runtime/Numbers.h"

#include <atomic>
#include <thread>

using namespace Orvane;

namespace {

constexpr int Branches = 6;
constexpr TextView SharedFile = u"(the shared file)";

// Runs the actions beside each other, as branches of a project do.
class SharedFileThreads : public TPackageTest {
protected:
  using SettingsOf = std::function<Settings(const Text& number)>;

  Bytes Change(TextView action, const Bytes& before, const SettingsOf& settingsOf) {
    const Text file = FFolder.File(u"shared.txt", before);
    if (before.empty()) FileSystem::DeleteFile(file);
    std::vector<Ref<TPMAction>> actions;
    for (int i = 0; i < Branches; i++) {
      Settings settings = settingsOf(IntToText(i));
      for (auto& [name, value] : settings)
        if (value == SharedFile) value = file;
      actions.push_back(New(action, settings));
    }
    EXPECT_EQ(RunBesideEachOther(actions), Branches);
    return FileSystem::ReadFile(file);
  }
  // Answers how many have succeeded.
  static int RunBesideEachOther(const std::vector<Ref<TPMAction>>& actions) {
    std::atomic<int> succeeded = 0;
    std::vector<std::thread> branches;
    for (auto& one : actions) branches.emplace_back([&] { succeeded += Make<TRecordingContext>()->Run(*one); });
    for (auto& branch : branches) branch.join();
    return succeeded;
  }
};

}  // namespace

TEST_F(SharedFileThreads, KeepWhatEachBranchWrites) {
  const Bytes template_ = "@0@ @1@ @2@ @3@ @4@ @5@";
  const std::tuple<Text, Bytes, SettingsOf> cases[] = {
      {u"Write to Text File", "",
       [](const Text& number) {
         return Settings{{u"FileName", Text(SharedFile)}, {u"CreateIfNotExists", u"True"},
                         {u"NewContent", u"#" + number},
                         {u"WriteToPosition", number < u"3" ? u"toStart" : u"toEnd"}};
       }},
      {u"Text Find / Replace", template_,
       [](const Text& number) {
         return Settings{{u"SourcePath", Text(SharedFile)}, {u"SearchString", Concat({u"@", number, u"@"})},
                         {u"ReplacementText", u"#" + number}, {u"ReplacementMode", u"trOriginalFile"}};
       }},
      {u"Text Find / Replace", template_,
       [](const Text& number) {
         return Settings{{u"SourcePath", Text(SharedFile)}, {u"SearchString", Concat({u"@", number, u"@"})},
                         {u"ReplacementText", u"#" + number}, {u"ReplacementMode", u"trDestinationFile"},
                         {u"DestinationFile", Text(SharedFile)}};
       }},
      {u"Text Replace (Deprecated)", template_,
       [](const Text& number) {
         return Settings{{u"Filename", Text(SharedFile)}, {u"SearchText", Concat({u"@", number, u"@"})},
                         {u"ReplaceText", u"#" + number}, {u"DoReplaceText", u"True"},
                         {u"NewFileName", Text(SharedFile)}};
       }},
      {u"Concatenate Files", "",
       [this](const Text& number) {
         return Settings{{u"SourceFile1", FFolder.File(number, "#" + ToUtf8(number))},
                         {u"DestinationFile", Text(SharedFile)}, {u"DestExistsAction", u"AppendIfExists"}};
       }},
  };
  constexpr int rounds = 10;
  for (auto& [action, before, settingsOf] : cases) {
    for (int round = 0; round < rounds; round++) {
      const Bytes after = Change(action, before, settingsOf);
      for (int i = 0; i < Branches; i++)
        ASSERT_NE(after.find("#" + std::to_string(i)), Bytes::npos) << ToUtf8(action) << ": " << after;
    }
  }
}

TEST_F(SharedFileThreads, OnlyOneMakesAFileThatMustNotBeThere) {
  const Text source = FFolder.File(u"source", Bytes(100'000, 'x')), target = FFolder.File(u"target");
  const std::pair<TextView, Settings> cases[] = {
      {u"Create Text File", {{u"NewFileName", target}, {u"FileContents", u"x"}}},
      {u"Copy File(s)", {{u"FileSpec", source}, {u"Target", target}, {u"FailIfExists", u"True"}}},
  };
  for (auto& [action, settings] : cases)
    for (int round = 0; round < 10; round++) {
      std::vector<Ref<TPMAction>> actions;
      for (int i = 0; i < Branches; i++) actions.push_back(New(action, settings));
      ASSERT_EQ(RunBesideEachOther(actions), 1) << ToUtf8(action);
      FileSystem::DeleteFile(target);
    }
}
