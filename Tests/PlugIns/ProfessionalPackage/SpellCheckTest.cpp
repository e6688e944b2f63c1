#include "PlugIns/PackageOutlineTest.h"
#include "PlugIns/PackageTest.h"

using namespace Orvane;
using testing::Contains;
using testing::ElementsAre;

namespace {

class SpellCheck : public TPackageTest {
protected:
  std::vector<Text> Check(TextView text, Settings settings, bool expected) {
    settings.merge(Settings{{u"Source", u"scText"},
                            {u"SourceText", Text(text)},
                            {u"LogUnknownWords", u"True"},
                            {u"Dictionaries", FFolder.File(u"words.adu", "the\nis\nright\nword\n")}});
    return Run(u"Spelling Check", settings, expected);
  }
};

using SpellCheckOfFileSetThreads = TPackageOutlineTest;

}  // namespace

TEST_F(SpellCheck, EachUnknownWordIsToldOnce) {
  EXPECT_THAT(Check(u"Teh word is right, teh word.", {}, false),
              ElementsAre(u"E Unknown word found: \"Teh\"", u"E Failing action because 1 unknown words found"));
  EXPECT_THAT(Check(u"The word is right.", {}, true), ElementsAre(u"S Spell check complete - no unknown words found"));
  EXPECT_THAT(Check(u"teh wrod", {{u"IgnoreWordsInText", u"True"}, {u"IgnoreWordsText", u"TEH\r\nwrod"}}, true),
              Contains(u"S Spell check complete - no unknown words found"));
}

TEST_F(SpellCheck, RulesSayWhatIsNoWord) {
  const std::pair<TextView, TextView> cases[] = {
      {u"<b class=\"xyz\">the</b>&nbsp;word", u"IgnoreHTML"},
      {u"the https://xyz.example/qq or me@xyz.example", u"IgnoreURL"},
      {u"<a href=\"https://xyz.example/qq\">the</a> word", u"IgnoreHTML"},
      {u"the word v2x", u"IgnoreNumbers"},
      {u"the XYZ", u"IgnoreUppercase"},
  };
  for (auto& [text, rule] : cases) {
    const Settings ignoredWords{{u"IgnoreWordsInText", u"True"}, {u"IgnoreWordsText", u"or"}};
    for (bool isOn : {true, false}) {
      Settings settings = ignoredWords;
      settings[Text(rule)] = BoolToText(isOn);
      Check(text, settings, isOn);
    }
  }
}

TEST_F(SpellCheck, WordsOfAnyScriptBeginSentences) {
  const Text words = FFolder.File(u"all.adu", ToUtf8(u"\u00FCber\n\u044D\u0442\u043E\n"));
  const Settings settings{{u"Dictionaries", words}};
  EXPECT_THAT(Check(u"\u00DCber \u042D\u0442\u043E", settings, true), Contains(Starts(u"S ")));
}

TEST_F(SpellCheck, LettersWithoutCaseAreNoCapitals) {
  Check(u"the \u05E9\u05DC\u05D5\u05DD", {{u"IgnoreUppercase", u"True"}}, false);
}

TEST_F(SpellCheck, ALanguageKnowsTheFormsOfItsWords) {
  FFolder.File(u"en.aff", "SET UTF-8\nSFX S Y 1\nSFX S 0 s .\n");
  const Settings settings{{u"Dictionaries", FFolder.File(u"en.adm", "2\nbuild/S\ncaf\xC3\xA9\n")}};
  EXPECT_THAT(Check(u"builds caf\u00E9", settings, true), Contains(Starts(u"S ")));
  EXPECT_THAT(Check(u"buildz", settings, false), Contains(u"E Unknown word found: \"buildz\""));
}

TEST_F(SpellCheck, OlderDictionariesAreInTheCodePageOfTheirLanguage) {
  FFolder.File(u"pl.aff", "SET ISO8859-2\n");
  const Settings settings{{u"Dictionaries", FFolder.File(u"pl.dic", "1\n\xBF\xF3\xB3w\n")}};
  EXPECT_THAT(Check(u"\u017C\u00F3\u0142w", settings, true), Contains(Starts(u"S ")));
}

TEST_F(SpellCheck, UnknownWordsAreCollected) {
  const std::pair<Bytes, Bytes> cases[] = {  // an old list keeps its form; a new one is for grep and comm
      {"", "beta\ngamma\n"},
      {"alpha\nGamma\n", "alpha\nbeta\ngamma\n"},
      {"\xEF\xBB\xBF" "alpha\r\n", "\xEF\xBB\xBF" "alpha\r\nbeta\r\ngamma\r\n"},
  };
  for (auto& [present, expected] : cases) {
    const Text file = FFolder.File(u"unknown.txt", present);
    if (present.empty()) FileSystem::DeleteFile(file);
    Check(u"beta gamma", {{u"WriteUnknownWordsToFile", u"True"}, {u"UnknownWordFile", file}}, false);
    EXPECT_EQ(FileSystem::ReadFile(file), expected);
  }
}

TEST_F(SpellCheck, SecretsAreNoWords) {
  FProject->Define(u"Secret", u"hunter", TVariableType::btPassword);
  EXPECT_THAT(Check(u"the %Secret%", {}, true), ElementsAre(Starts(u"S ")));
}

TEST_F(SpellCheckOfFileSetThreads, AFileThatCannotBeReadFailsTheActionAfterTheOthers) {
  FFolder.File(u"b.txt", "wrod");
  ASSERT_EQ(symlink("nowhere", ToUtf8(FFolder.File(u"a.txt")).c_str()), 0);
  Define(u"Here", FFolder.Path());
  EXPECT_THAT(Messages(u"action.fileset.define FileSetName=F\n  fileset BaseDirectory=%Here%\n"
                       u"    tpmfilesetpatternlist Name=PATTERNLIST\n      tpmfilesetpattern Item=*.txt\n"
                       u"action.spellcheck Source=scFileSet SourceFileSet=F LogUnknownWords=True "
                       u"FailIfUnknownWordsFound=False\n"),
              testing::IsSupersetOf({u"E Unknown word found: \"wrod\"", u"E 1 files could not be checked"}));
}

TEST_F(SpellCheck, PackagesAreExportedEnciphered) {
  const Text package = FFolder.File(u"a.pmap", "<pmactionpackage name=\"Mine\" pmversion=\"80\"/>");
  Settings settings{{u"ActionPackageFile", package},
                    {u"OutputEncryptedFile", FFolder.File(u"a.pmapx")},
                    {u"PWDCookie", u"secret"}};
  Run(u"Encrypt ActionPackage", settings, true);
  const Bytes written = FileSystem::ReadFile(FFolder.File(u"a.pmapx"));
  EXPECT_TRUE(!written.empty() && written.find("Mine") == Bytes::npos);
  settings[u"OutputEncryptedFile"] = FFolder.File(u"a.bin");
  EXPECT_THAT(Run(u"Encrypt ActionPackage", settings, true), Contains(Starts(u"W It can't be loaded under this name")));
  settings[u"OutputEncryptedFile"] = package;  // nobody could read the sources again
  Run(u"Encrypt ActionPackage", settings, false);
  EXPECT_NE(FileSystem::ReadFile(package).find("Mine"), Bytes::npos);
  settings[u"OutputEncryptedFile"] = FFolder.File(u"a.pmapx");
  FileSystem::DeleteFile(package);
  Run(u"Encrypt ActionPackage", settings, false);
}
