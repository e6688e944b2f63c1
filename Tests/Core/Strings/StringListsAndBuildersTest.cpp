#include "Core/Utils/Strings/OrvaneStringBuilder.h"
#include "Core/Utils/Strings/OrvaneStringList.h"
#include "Core/Utils/Strings/StringBuilder.h"
#include "Core/Utils/Strings/StringTokeniser.h"
#include "Support.h"

#include <gtest/gtest.h>

using namespace Orvane;

TEST(OrvaneStringList, ReadsAndWritesFilesAsTheyAre) {
  TemporaryFolder folder;
  BytesView contents[] = {"\xEF\xBB\xBF" "caf\xC3\xA9\r\nb", "caf\xC3\xA9\r\n", "caf\xE9\r\n\r\n",
                          BytesView("\xFF\xFE" "a\0", 4), "plain", "", "#!/bin/sh\nls\n"};
  for (BytesView content : contents) {
    Text file = folder.File(u"lines.txt", content);
    auto list = Make<TOrvaneStringList>();
    list->LoadFromFile(file);
    list->SaveToFile(file);
    EXPECT_EQ(FileSystem::ReadFile(file), content);
  }
}

TEST(OrvaneStringList, LosesNoCharacterThatItsEncodingLacks) {
  TemporaryFolder folder;
  Text file = folder.File(u"plain.txt", "a");
  auto list = Make<TOrvaneStringList>();
  list->LoadFromFile(file);
  list->Add(u"漢");
  list->SaveToFile(file);
  EXPECT_EQ(FileSystem::ReadFile(file), "a\r\n\xE6\xBC\xA2");
  list->SaveToFile(file, TEncoding::Unicode());
  EXPECT_EQ(FileSystem::ReadFile(file).substr(0, 4), BytesView("\xFF\xFE" "a\0", 4));
}

TEST(OrvaneStringList, KeepsTheLastLineBreak) {
  struct { TextView lineBreak, text; int count; TextView joined; } cases[] = {
      {CrLf, u"a\r\n", 2, u"a\r\n"}, {CrLf, u"a\r", 2, u"a\r\n"},      {CrLf, u"a\nb\n", 3, u"a\r\nb\r\n"},
      {CrLf, u"", 0, u""},           {u"\n", u"a\rb\n", 2, u"a\rb\n"}, {u"; ", u"a; b;c", 2, u"a; b;c"},
  };
  for (auto& [lineBreak, text, count, joined] : cases) {
    auto list = Make<TOrvaneStringList>();
    list->SetLineBreak(Text(lineBreak));
    list->SetText(text);
    EXPECT_EQ(list->GetCount(), count) << ToUtf8(text);
    EXPECT_EQ(list->GetText(), joined);
  }
}

TEST(OrvaneStringList, AGivenEncodingKnowsOnlyItsOwnMark) {
  TMemoryStream stream("..\xEF\xBB\xBF" "a");
  stream.SetPosition(2);
  auto list = Make<TOrvaneStringList>();
  list->LoadFromStream(stream, &TEncoding::Ansi());
  EXPECT_EQ(list->GetText(), u"ï»¿a");
  stream.SetPosition(2);
  list->LoadFromStream(stream, &TEncoding::Utf8());
  EXPECT_EQ(list->GetText(), u"a");
  TMemoryStream saved;
  list->SaveToStream(saved);
  EXPECT_EQ(saved.Content(), "\xEF\xBB\xBF" "a");
}

TEST(StringBuilder, GrowsByDoublingAndSavesItself) {
  Ref<TPMStringBuilder> builder = CreateStringBuilder();
  EXPECT_TRUE(builder->IsEmptyString());
  EXPECT_EQ(builder->GetBufferLength(), 1024u);
  builder->AddString(Text(1500, u'a'));
  EXPECT_EQ(builder->GetBufferLength(), 2048u);
  EXPECT_EQ(builder->AsString().size(), 1500u);
  EXPECT_EQ(builder->GetBufferLength(), 1500u);
  builder->Reset();
  EXPECT_EQ(builder->GetBufferLength(), 1024u);
  builder->AddChar(u'é');
  builder->AddLine(u"");
  TemporaryFolder folder;
  builder->SaveToFile(folder.File(u"text"), false, &TEncoding::Utf8());
  EXPECT_EQ(FileSystem::ReadFile(folder.File(u"text")), "\xC3\xA9\r\n");
  builder->SaveToFile(folder.File(u"text"));
  EXPECT_EQ(FileSystem::ReadFile(folder.File(u"text")), BytesView("\xFF\xFE\xE9\0\r\0\n\0", 8));
}

TEST(OrvaneStringBuilder, ReplacesInARange) {
  struct { TextView text, by; int start, count; TextView expected; } cases[] = {
      {u"xAbyaB", u"X", 0, 6, u"xXyX"},  {u"abab", u"abab", 0, 4, u"abababab"},
      {u"ababab", u"-", 1, 4, u"ab-ab"}, {u"ababab", u"longer", 0, 3, u"longerabab"},
      {u"abab", u"-", 9, 0, u"abab"},
  };
  for (auto& [text, by, start, count, expected] : cases)
    EXPECT_EQ(TOrvaneStringBuilder(text).ReplaceNoCase(u"ab", by, start, count).ToString(), expected)
        << ToUtf8(text);
  EXPECT_THROW(TOrvaneStringBuilder(u"ab").ReplaceNoCase(u"a", u"b", -1, 1), EArgumentOutOfRangeException);
  EXPECT_THROW(TOrvaneStringBuilder(u"ab").ReplaceNoCase(u"a", u"b", 1, 2), EArgumentOutOfRangeException);
}

TEST(StringTokeniser, WalksOverCharacters) {
  auto tokens = CreateStringTokeniser(u"ab c");
  EXPECT_EQ(tokens.Token(), u'a');
  EXPECT_EQ(tokens.PeekNextToken(), u'b');
  EXPECT_EQ(tokens.SkipBlanks(), u'\0');  // it didn't move
  tokens.CheckToken(u'b');
  EXPECT_EQ(tokens.NextToken(), u' ');
  EXPECT_EQ(tokens.SkipBlanks(), u'c');
  EXPECT_EQ(tokens.NextToken(), u'\0');
  EXPECT_TRUE(tokens.EOL());
  EXPECT_EQ(tokens.NextToken(), u'\0');
  EXPECT_EQ(tokens.SkipToEOL(), u"");
  EXPECT_EQ(ErrorOf([] { TStringTokeniser(u"(;").CheckToken(u')'); }), u"Expected: ) but found : ;");
  EXPECT_EQ(ErrorOf([] { TStringTokeniser(u"(").CheckToken(u')'); }), u"Expected: ) but found : ");
}

TEST(StringTokeniser, SkipsToWhatItIsAskedFor) {
  using Skip = Text (*)(TStringTokeniser&);
  struct { TextView text; Skip skip; TextView passed, rest; } cases[] = {
      {u"x, y", [](auto& t) { return t.SkipToToken(u','); }, u"x", u", y"},
      {u", y", [](auto& t) { return t.SkipToToken(u','); }, u"", u", y"},
      {u"  ,y", [](auto& t) { return t.SkipToToken(u','); }, u"", u",y"},
      {u"  xy", [](auto& t) { return t.SkipToToken(u','); }, u"xy", u""},
      {u"  x,", [](auto& t) { return t.SkipToTokenEx(u',', true); }, u"  x", u","},
      {u"x;y,", [](auto& t) { return t.SkipToToken(u",;"); }, u"x", u";y,"},
      {u" ;y,", [](auto& t) { return t.SkipToToken(u",;"); }, u";y", u","},
      {u"key=value", [](auto& t) { return t.SkipToString(u"=", true); }, u"key=", u"value"},
      {u"key=value", [](auto& t) { return t.SkipToString(u"=", false); }, u"key", u"value"},
      {u"key=value", [](auto& t) { return t.SkipToString(u":", true); }, u"", u""},
      {u"  to the end", [](auto& t) { return t.SkipToEOL(); }, u"to the end", u""},
  };
  for (auto& [text, skip, passed, rest] : cases) {
    TStringTokeniser tokens(text);
    EXPECT_EQ(skip(tokens), passed) << ToUtf8(text);
    EXPECT_EQ(tokens.RemainingString(), rest) << ToUtf8(text);
  }
}
