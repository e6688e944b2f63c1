#include "Core/Utils/SecretsInSight.h"
#include "Support.h"

#include <gtest/gtest.h>

using namespace Orvane;

// The longest secret counts, of any number that begin alike.
TEST(SecretsInSight, AreHiddenWhole) {
  const TSecretsInSight secrets;
  for (auto secret : {u"https://me", u"https://me:one@host", u"https://me:two@host", u"https://me:z", u"abc"})
    TSecretsInSight::Add(Text(secret));
  struct { TextView text, shown; } cases[] = {
      {u"<https://me:one@host>", u"<*****>"}, {u"https://me:one@hos", u"*****:one@hos"},
      {u"https://me:tzo@host", u"*****:tzo@host"}, {u"https://m", u"https://m"},
      {u"https://me:zhttps://me", u"**********"}, {u"abc", u"abc"},
  };
  for (auto& [text, shown] : cases) EXPECT_EQ(TSecretsInSight::Hide(Text(text)), shown);
}

// Whoever cuts a text in the middle of a secret would show half of it.
TEST(SecretsInSight, AreHiddenAtTheEndsOfAPart) {
  const TSecretsInSight secrets;
  TSecretsInSight::Add(u"letmein");
  constexpr TextView text = u"-p letmein -u me letmein";
  struct { size_t from, to; TextView shown; } cases[] = {
      {0, 5, u"-p *****"},   {7, 16, u"***** -u me"}, {5, 8, u"*****"},
      {5, 20, u"***** -u me *****"}, {0, text.size(), u"-p ***** -u me *****"},
  };
  for (auto& [from, to, shown] : cases) EXPECT_EQ(TSecretsInSight::HideInPart(text, from, to), shown);
  EXPECT_EQ(TSecretsInSight::HideInPart(text, 10, 17), std::nullopt);
}

TEST(SecretsInSight, AreKnownUntilTheNextRun) {
  TSecretsInSight::Add(u"before any run");
  EXPECT_FALSE(TSecretsInSight::AreIn(u"before any run"));
  {
    const TSecretsInSight run;
    TSecretsInSight::Add(u"a password");
    const TSecretsInSight script;
    EXPECT_TRUE(TSecretsInSight::AreIn(u"a password"));
  }
  EXPECT_TRUE(TSecretsInSight::AreIn(u"a password"));
  const TSecretsInSight next;
  EXPECT_FALSE(TSecretsInSight::AreIn(u"a password"));
}

// A key has lines, which programs print one by one. What was made of a secret may have those of others.
TEST(SecretsInSight, AreHiddenByLine) {
  const TSecretsInSight secrets;
  TSecretsInSight::Add(u"{\r\n  \"key\": \"1234\"\r\n}");
  TSecretsInSight::AddMade(u"{\n  \"key\": \"1234\"\n}\nBuild succeeded");
  EXPECT_EQ(TSecretsInSight::Hide(u"{ \"key\": \"1234\" }"), u"{ ***** }");
  EXPECT_EQ(TSecretsInSight::Hide(u"Build succeeded"), u"Build succeeded");
  TSecretsInSight::Add(u"from-it\n");
  EXPECT_EQ(TSecretsInSight::Hide(u"from-it"), u"*****");
}
