#include "PlugIns/PackageTest.h"

#include "Runtime/Numbers.h"

#include <thread>

using namespace Orvane;

namespace {

constexpr int Branches = 6;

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
      for (TextView name : {u"FileName", u"SourcePath"})
        if (settings.contains(Text(name))) settings[Text(name)] = file;
      actions.push_back(New(action, settings));
    }
    std::vector<std::thread> branches;
    for (auto& one : actions) branches.emplace_back([&] { Run(one, true); });
    for (auto& branch : branches) branch.join();
    return FileSystem::ReadFile(file);
  }
};

}  // namespace

TEST_F(SharedFileThreads, KeepWhatEachBranchWrites) {
  const Bytes template_ = "@0@ @1@ @2@ @3@ @4@ @5@";
  const std::tuple<Text, Bytes, SettingsOf> cases[] = {
      {u"Write to Text File", "",
       [](const Text& number) {
         return Settings{{u"FileName", u""}, {u"CreateIfNotExists", u"True"}, {u"NewContent", u"#" + number},
                         {u"WriteToPosition", number < u"3" ? u"toStart" : u"toEnd"}};
       }},
      {u"Text Find / Replace", template_,
       [](const Text& number) {
         return Settings{{u"SourcePath", u""}, {u"SearchString", Concat({u"@", number, u"@"})},
                         {u"ReplacementText", u"#" + number}, {u"ReplacementMode", u"trOriginalFile"}};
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
