/*
 * Checks how URI texts are split into parts, put together again, changed and refused. Tables of
 * texts go through TUriFactory and each row is compared with the getters or with an exact message;
 * Windows, UNC and Unix paths count as URIs too. The last test changes a single URI step by step,
 * so its expectations depend on the order of the setters.
 */
#include "Libraries/HttpClient/Uri.h"

#include "Support.h"

#include <gmock/gmock.h>

using namespace Orvane;

TEST(Uri, IsReadInItsParts) {
  const struct {
    // A user part with more than one colon isn't split: u:p:q is all user name, with an empty
    // password.
    const char16_t *Text, *Scheme, *User, *Password, *Host;
    int Port;
    // Path has no leading slash. Absolute is rebuilt from the parts, so a usual port such as 21
    // for ftp vanishes and a parameter y without a value becomes y=.
    const char16_t *Path, *Query, *Fragment, *Absolute;
  } cases[] = {
      {u"http://h", u"http", u"", u"", u"h", 80, u"", u"", u"", u"http://h"},
      {u"https://u:p@h:8443/a/b?x=1&y#f?z", u"https", u"u", u"p", u"h", 8443, u"a/b", u"x=1&y=", u"f?z",
       u"https://u:p@h:8443/a/b?x=1&y=#f?z"},
      {u"http://u:p:q@h:80/?x", u"http", u"u:p:q", u"", u"h", 80, u"", u"x=", u"", u"http://u:p:q@h?x="},
      {u"http://[::1]:81#f", u"http", u"", u"", u"[::1]", 81, u"", u"", u"f", u"http://[::1]:81#f"},
      {u"HTTP://h/x", u"HTTP", u"", u"", u"h", -1, u"x", u"", u"", u"http://h/x"},
      {u"HTTP://h:81/x", u"HTTP", u"", u"", u"h", 81, u"x", u"", u"", u"http://h:81/x"},
      {u"ftp://h:21/x", u"ftp", u"", u"", u"h", 21, u"x", u"", u"", u"ftp://h/x"},
      {u"mailto:a@b?c#d", u"mailto", u"", u"", u"", -1, u"a@b?c#d", u"", u"", u"mailto:a@b?c#d"},
  };
  for (auto& c : cases) {
    const auto uri = TUriFactory::Parse(c.Text);
    EXPECT_EQ(uri->GetScheme(), c.Scheme);
    EXPECT_EQ(uri->GetUsername(), c.User);
    EXPECT_EQ(uri->GetPassword(), c.Password);
    EXPECT_EQ(uri->GetHost(), c.Host);
    EXPECT_EQ(uri->GetPort(), c.Port);
    EXPECT_EQ(uri->GetPath(), c.Path);
    EXPECT_EQ(uri->GetQueryString(), c.Query);
    EXPECT_EQ(uri->GetFragment(), c.Fragment);
    EXPECT_EQ(uri->GetAbsoluteUri(), c.Absolute);
  }
}

TEST(Uri, StandsForFiles) {
  // In a bare path # and ? are part of the file name and start no fragment or query.
  const struct {
    const char16_t *Text, *Host, *Path, *Local;
  } cases[] = {
      {u"C:\\dir\\a.txt", u"", u"C:/dir/a.txt", u"C:\\dir\\a.txt"},
      {u"\\\\srv\\share\\a.txt", u"srv", u"share/a.txt", u"\\\\srv\\share\\a.txt"},
      {u"/a/b#c?d", u"", u"a/b#c?d", u"/a/b#c?d"},
      {u"file:///a/b", u"", u"a/b", u"/a/b"},
  };
  for (auto& c : cases) {
    const auto uri = TUriFactory::Parse(c.Text);
    EXPECT_TRUE(uri->GetIsFile());
    EXPECT_EQ(uri->GetIsUnc(), *c.Host != 0);
    EXPECT_EQ(uri->GetHost(), c.Host);
    EXPECT_EQ(uri->GetPath(), c.Path);
    EXPECT_EQ(uri->GetLocalPath(), c.Local);
  }
}

TEST(Uri, SaysWhatIsWrong) {
  const std::pair<const char16_t*, const char16_t*> cases[] = {
      {u"", u"Empty uri string"},
      {u"1http://h", u"Uri must start with alpha character [a..z,A..Z]"},
      {u"ht tp://h", u"Non scheme characters found in scheme."},
      {u"http", u"Invalid Uri : http"},
      {u"http://[::1/a", u"Missing closing ] for ipv6 address"},
      {u"http://h:/a", u"Invalid url, found : but no port"},
      {u"http://good.com:80.evil.com", u"Invalid url, found : but no port"},
      {u"http://u@/a", u"No host segment found"},
  };
  Ref<TUriImpl> uri;
  Text error;
  for (auto [text, expected] : cases) {
    EXPECT_FALSE(TUriFactory::TryParseWithError(text, uri, error));
    EXPECT_EQ(error, expected);
  }
  // The error still holds the last row's message here, so success has to clear it.
  EXPECT_TRUE(TUriFactory::TryParseWithError(u" http://h\r\n", uri, error));
  EXPECT_EQ(error, u"");
}

TEST(Uri, KeepsParametersAsTheyStand) {
  // Nothing is decoded, and only the first = separates. A doubled & gives an empty pair, one at
  // the end gives none.
  EXPECT_EQ(SplitQueryString(u"a=1&&b=%20=c&d&"),
            (TQueryParams{{u"a", u"1"}, {u"", u""}, {u"b", u"%20=c"}, {u"d", u""}}));
  EXPECT_TRUE(SplitQueryString(u"").empty());
}

TEST(Uri, ChangesOnlyWhatIsNamed) {
  const auto uri = TUriFactory::Parse(u"http://u@h:81/old?x=1#f");
  // The fragment goes as well, and the missing leading slash is supplied.
  uri->SetPathAndQuery(u"a/b?y=2");
  EXPECT_EQ(uri->GetAbsoluteUri(), u"http://u@h:81/a/b?y=2");
  uri->SetPathAndQuery(uri->GetPathAndQuery());
  EXPECT_EQ(uri->GetPath(), u"a/b");
  // Scheme, host and port are replaced, so 81 gives way to the usual port of https, while the user
  // stays.
  uri->SetBaseUriString(u"https://other/ignored");
  EXPECT_EQ(uri->GetAbsoluteUri(), u"https://u@other/a/b?y=2");
  EXPECT_EQ(ErrorOf<EArgumentOutOfRangeException>([&] { uri->SetBaseUriString(u"other"); }),
            u"Invalid baseuri : Invalid Uri : other");
  // The refused base has changed nothing.
  EXPECT_EQ(uri->GetBaseUriString(), u"https://other");
}
