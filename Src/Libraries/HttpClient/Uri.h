#pragma once

#include "Libraries/HttpClient/Forward.h"
#include "Runtime/Object.h"
#include "Runtime/Text.h"

namespace Orvane {

struct TQueryParam {
  Text Name, Value;
  bool operator==(const TQueryParam&) const = default;
};
using TQueryParams = std::vector<TQueryParam>;

// An address in its parts, each as it stands in the text: nothing is escaped here, and nothing unescaped. Schemes
// are told apart as they are written.
class TUriImpl : public TObject {
public:
  const Text& GetOriginal() const { return FOriginal; }  // the text that was parsed
  const Text& GetScheme() const { return FScheme; }
  const Text& GetUsername() const { return FUsername; }
  const Text& GetPassword() const { return FPassword; }
  const Text& GetHost() const { return FHost; }  // one of IPv6 in its brackets
  int GetPort() const { return FPort; }          // -1 when neither the text nor the scheme has one
  const Text& GetPath() const { return FPath; }  // without the "/" behind the host
  const Text& GetFragment() const { return FFragment; }
  const TQueryParams& GetQueryParams() const { return FQueryParams; }
  bool GetHasAuthority() const { return FHasAuthority; }  // "//" follows the scheme
  bool GetIsEmpty() const { return FScheme.empty(); }
  bool GetIsFile() const { return FScheme == u"file"; }
  bool GetIsUnc() const { return GetIsFile() && !FHost.empty(); }

  Text GetAbsoluteUri() const;
  Text ToString() const { return GetAbsoluteUri(); }
  Text GetAbsolutePath() const { return u'/' + FPath; }
  Text GetQueryString() const;
  Text GetPathAndQuery() const;    // with the fragment
  Text GetBaseUriString() const;   // scheme, host and port
  Text GetLocalPath() const;       // of a file: as the system writes it

  void SetScheme(Text value) { FScheme = std::move(value); }
  void SetUsername(Text value) { FUsername = std::move(value); }
  void SetPassword(Text value) { FPassword = std::move(value); }
  void SetHost(Text value) { FHost = std::move(value); }
  void SetPort(int value) { FPort = value; }
  void SetPath(Text value) { FPath = std::move(value); }
  void SetFragment(Text value) { FFragment = std::move(value); }
  void SetQueryParams(TQueryParams value) { FQueryParams = std::move(value); }
  void SetQueryString(TextView query);  // without its "?"
  // These change only what they name. They raise EArgumentOutOfRangeException and leave all as it was when the
  // result is no address.
  void SetBaseUriString(TextView text);
  void SetPathAndQuery(TextView text);

private:
  friend class TUriFactory;
  void ParseAuthority(TextView authority);
  void ParseRest(TextView text);

  Text FOriginal, FScheme, FUsername, FPassword, FHost;
  int FPort = 0;
  Text FPath, FFragment;
  TQueryParams FQueryParams;
  bool FHasAuthority = false;
};

class TUriFactory {
public:
  static Ref<TUriImpl> Create() { return Make<TUriImpl>(); }
  static Ref<TUriImpl> Empty() { return Create(); }
  // Paths of files become "file" addresses: /a/b, C:\a\b, \\server\share.
  static Ref<TUriImpl> Parse(TextView text);
  // The same without the blanks at both ends. False when it is no address; then there is none.
  static bool TryParse(TextView text, Ref<TUriImpl>& uri);
  static bool TryParseWithError(TextView text, Ref<TUriImpl>& uri, Text& error);
};

// At the first "=" each: "a=b=c" is "b=c" by the name of "a".
TQueryParams SplitQueryString(TextView query);

}  // namespace Orvane
