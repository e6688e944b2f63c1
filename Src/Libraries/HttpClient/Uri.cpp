/*
 * Takes addresses apart and puts them together again. Parse turns file paths into "file"
 * addresses, finds the scheme, and hands the authority and the rest to the two methods that fill
 * the other fields; it reports bad input by exceptions, which TryParseWithError turns into a text.
 * The getters build their strings anew from the fields, so changes show at once. The setters for
 * several parts at a time parse into a second object first and copy from it only when that
 * succeeded.
 */
#include "Libraries/HttpClient/Uri.h"

#include "Runtime/Exceptions.h"
#include "Runtime/Numbers.h"

#include <algorithm>

namespace Orvane {
namespace {

// Also marks, while parsing, that the text has named no port yet.
constexpr int NoPort = -1;

// Compares in lower case only; PortSuffix lowers the scheme before it asks.
int DefaultPort(TextView scheme) { return scheme == u"http" ? 80 : scheme == u"https" ? 443 : NoPort; }

// ":8080" for a port that isn't the scheme's own, else nothing.
Text PortSuffix(TextView scheme, int port) {
  const int usual = DefaultPort(LowerAscii(scheme));
  return port > 0 && usual != NoPort && port != usual ? u':' + IntToText(port) : Text();
}

bool IsLetter(char16_t c) { return LowerAscii(c) >= u'a' && LowerAscii(c) <= u'z'; }
bool IsLetterOrUnderscore(char16_t c) { return IsLetter(c) || c == u'_'; }
bool IsSchemeCharacter(char16_t c) { return IsLetter(c) || IsDigit(c) || c == u'+' || c == u'-' || c == u'.'; }

// Asks for no separator behind the colon, so it fits both "C:\a" and the "C:/a" that a parsed file
// address holds.
bool HasDrive(TextView path) { return path.size() > 1 && IsLetterOrUnderscore(path[0]) && path[1] == u':'; }

// The pieces between separators. A separator at the very end opens no further piece.
std::vector<Text> SplitPieces(TextView text, char16_t separator) {
  // Split has to give at least one piece, also for an empty text, which then ends up with none.
  // "a&b&" gives two pieces, but the empty one within "a&&b" stays.
  auto pieces = Split(text, separator);
  if (pieces.back().empty()) pieces.pop_back();
  return pieces;
}

// Takes the last `mark` with all behind it away from the text, and returns what was behind it.
TextView CutBehindLast(TextView& text, char16_t mark) {
  // "a#b#c" becomes "a#b" and returns "c". Without the mark the text stays whole and the result is
  // empty. Both are views of the caller's characters, so these must outlive them.
  const size_t at = text.rfind(mark);
  if (at == TextView::npos) return {};
  const TextView behind = text.substr(at + 1);
  text = text.substr(0, at);
  return behind;
}

// The path of a file as an address, or an empty text when it is none.
Text FileUriOf(TextView text) {
  if (text.starts_with(u"\\\\")) return u"file:" + ReplaceAll(text, u"\\", u"/");
  if (HasDrive(text) && text.substr(2).starts_with(u'\\')) return u"file:///" + ReplaceAll(text, u"\\", u"/");
  return text.starts_with(u'/') ? Concat({u"file://", text}) : Text();
}

size_t FindSchemeEnd(TextView text) {
  // Reads the first character unchecked; Parse has refused an empty text before.
  if (!IsLetterOrUnderscore(text[0])) throw EArgumentException(u"Uri must start with alpha character [a..z,A..Z]");
  const size_t end = size_t(std::ranges::find_if_not(text, IsSchemeCharacter) - text.begin());
  if (end == text.size()) throw EArgumentException(Concat({u"Invalid Uri : ", text}));
  if (text[end] != u':') throw EArgumentException(u"Non scheme characters found in scheme.");
  return end;
}

}  // namespace

TQueryParams SplitQueryString(TextView query) {
  TQueryParams params;
  for (auto& piece : SplitPieces(query, u'&')) {
    const size_t equals = std::min(piece.find(u'='), piece.size());
    // Copy counts from 1, so equals + 2 is the character behind the "=": in "a=b=c" equals is 1
    // and the value starts at the third character. Without a "=" the start lies past the end and
    // the value is empty.
    params.push_back({piece.substr(0, equals), Copy(piece, equals + 2)});
  }
  return params;
}

// ---- Reading ----

Ref<TUriImpl> TUriFactory::Parse(TextView text) {
  if (text.empty()) throw EArgumentException(u"Empty uri string");
  // Recurses once at most, because the result starts with "file:" and is no file path itself.
  if (const Text file = FileUriOf(text); !file.empty()) return Parse(file);

  const size_t schemeEnd = FindSchemeEnd(text);
  auto uri = Make<TUriImpl>();
  uri->FOriginal = text;
  uri->FScheme = text.substr(0, schemeEnd);
  // The field starts as 0, which would look like a port to GetPort's callers.
  uri->FPort = NoPort;
  TextView rest = text.substr(schemeEnd + 1);
  uri->FHasAuthority = rest.starts_with(u"//");
  if (!uri->FHasAuthority) {
    // Without an authority, as in "mailto:a", the remainder is kept whole; no query or fragment is
    // split off.
    uri->FPath = rest;
    return uri;
  }
  rest.remove_prefix(2);
  if (uri->GetIsFile() && rest.starts_with(u'/')) {
    uri->FPath = rest.substr(1);
    return uri;
  }
  const size_t authorityEnd = std::min(rest.find_first_of(u"/?#"), rest.size());
  uri->ParseAuthority(rest.substr(0, authorityEnd));
  rest.remove_prefix(authorityEnd);
  uri->ParseRest(rest.starts_with(u'/') ? rest.substr(1) : rest);
  return uri;
}

void TUriImpl::ParseAuthority(TextView authority) {
  if (const size_t at = authority.find(u'@'); at != TextView::npos) {
    const Text user(authority.substr(0, at));
    const auto pieces = SplitPieces(user, u':');
    // "a:b" is a user with a password. With any other number of pieces, as in "a:b:c", all of it
    // is the user name.
    const bool hasPassword = pieces.size() == 2;
    FUsername = hasPassword ? pieces[0] : user;
    FPassword = hasPassword ? pieces[1] : Text();
    authority.remove_prefix(at + 1);
  }
  if (authority.starts_with(u'[')) {
    const size_t closing = authority.rfind(u']');
    if (closing == TextView::npos) throw Exception(u"Missing closing ] for ipv6 address");
    FHost = authority.substr(0, closing + 1);
    // Takes the brackets away with the colons in them, so that "[::1]:8080" leaves just ":8080"
    // for the port.
    authority.remove_prefix(closing + 1);
  }
  if (authority.find(u':') != TextView::npos) {
    const TextView digits = CutBehindLast(authority, u':');
    if (digits.empty() || !std::ranges::all_of(digits, IsDigit))
      throw Exception(u"Invalid url, found : but no port");
    // Digits too many for an int count as no port, and the scheme's default is used below.
    FPort = TryInt32(digits).value_or(NoPort);
  }
  // Still empty unless it was in brackets; by now the user and the port have been cut off.
  if (FHost.empty()) FHost = authority;
  if (FHost.empty()) throw Exception(u"No host segment found");
  if (FPort == NoPort) FPort = DefaultPort(FScheme);
}

void TUriImpl::ParseRest(TextView text) {
  // The fragment goes first because it may contain a "?": "a?x=1#b?c" has the fragment "b?c" and
  // the query "x=1".
  FFragment = CutBehindLast(text, u'#');
  FQueryParams = SplitQueryString(CutBehindLast(text, u'?'));
  FPath = text;
}

bool TUriFactory::TryParse(TextView text, Ref<TUriImpl>& uri) {
  Text ignored;
  return TryParseWithError(text, uri, ignored);
}

bool TUriFactory::TryParseWithError(TextView text, Ref<TUriImpl>& uri, Text& error) {
  // Cleared before parsing, so that a failure leaves no earlier address behind.
  uri = nullptr;
  error.clear();
  try {
    uri = Parse(Trim(text));
  } catch (const Exception& failure) {
    error = failure.Message();
  }
  return bool(uri);
}

// ---- Writing ----

Text TUriImpl::GetAbsoluteUri() const {
  Text text;
  if (!FScheme.empty()) text = LowerAscii(FScheme) + (FHasAuthority ? u"://" : u":");
  if (!FUsername.empty()) text += FUsername + (FPassword.empty() ? Text() : u':' + FPassword) + u'@';
  text += FHost + PortSuffix(FScheme, FPort);
  if (!FPath.empty()) text += FHasAuthority ? GetAbsolutePath() : FPath;
  if (!FQueryParams.empty()) text += u'?' + GetQueryString();
  if (!FFragment.empty()) text += u'#' + FFragment;
  return text;
}

Text TUriImpl::GetQueryString() const {
  std::vector<Text> pairs;
  // The "=" is written in any case, so a query of "x" comes back as "x=".
  for (auto& [name, value] : FQueryParams) pairs.push_back(Concat({name, u"=", value}));
  return Join(pairs, u"&");
}

Text TUriImpl::GetPathAndQuery() const {
  Text text = GetAbsolutePath();
  if (const Text query = GetQueryString(); !query.empty()) text += u'?' + query;
  if (!FFragment.empty()) text += u'#' + FFragment;
  return text;
}

Text TUriImpl::GetBaseUriString() const { return Concat({FScheme, u"://", FHost, PortSuffix(FScheme, FPort)}); }

Text TUriImpl::GetLocalPath() const {
  if (!GetIsFile()) return GetAbsolutePath();
  if (GetIsUnc()) return Concat({u"\\\\", FHost, u"\\", ReplaceAll(FPath, u"/", u"\\")});
  // A drive loses the leading slash: the path "C:/a" gives "C:\a", while "a/b" gives "/a/b".
  return HasDrive(FPath) ? ReplaceAll(FPath, u"/", u"\\") : GetAbsolutePath();
}

// ---- Changing ----

void TUriImpl::SetQueryString(TextView query) { FQueryParams = SplitQueryString(query); }

void TUriImpl::SetBaseUriString(TextView text) {
  Ref<TUriImpl> parsed;
  Text error;
  if (!TUriFactory::TryParseWithError(text, parsed, error))
    throw EArgumentOutOfRangeException(u"Invalid baseuri : " + error);
  // Reached only after a successful parse. Path, query, fragment and user of the given text are
  // ignored.
  FScheme = parsed->FScheme;
  FHost = parsed->FHost;
  FPort = parsed->FPort;
}

void TUriImpl::SetPathAndQuery(TextView text) {
  Ref<TUriImpl> parsed;
  Text error;
  const TextView separator = text.empty() || text.starts_with(u'/') ? u"" : u"/";
  if (!TUriFactory::TryParseWithError(Concat({GetBaseUriString(), separator, text}), parsed, error))
    throw EArgumentOutOfRangeException(u"Invalid baseuri : " + error);
  FPath = parsed->FPath;
  FFragment = parsed->FFragment;
  FQueryParams = parsed->FQueryParams;
}

}  // namespace Orvane
