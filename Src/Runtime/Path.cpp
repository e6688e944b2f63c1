#include "Runtime/Path.h"

#include "Runtime/FileSystem.h"

#include <algorithm>

namespace Orvane::Path {
namespace {

constexpr TextView Separators = u"/\\";

bool HasDrive(TextView path) {
  return path.size() >= 2 && path[1] == u':' && LowerAscii(path[0]) >= u'a' && LowerAscii(path[0]) <= u'z';
}

// How much of the path is its root.
size_t RootLength(TextView path) {
  if (IsNetwork(path)) return 2;
  if (HasDrive(path) && (path.size() == 2 || IsSeparator(path[2]))) return std::min<size_t>(path.size(), 3);
  return !path.empty() && IsSeparator(path[0]) ? 1 : 0;
}

char16_t SeparatorOf(TextView path) {
  size_t at = path.find_first_of(Separators);
  return at != TextView::npos ? path[at] : HasDrive(path) ? u'\\' : u'/';
}

std::vector<TextView> PartsOf(TextView path) {
  std::vector<TextView> parts;
  for (size_t from = RootLength(path); from < path.size();) {
    size_t end = std::min(path.find_first_of(Separators, from), path.size());
    if (end > from) parts.push_back(path.substr(from, end - from));
    from = end + 1;
  }
  return parts;
}

// Where the name begins; in "C:name" it is behind the drive.
size_t NameStart(TextView path) {
  size_t separator = path.find_last_of(Separators);
  return separator != TextView::npos ? separator + 1 : HasDrive(path) ? 2 : 0;
}

size_t ExtensionStart(TextView path) {
  size_t point = path.rfind(u'.');
  return point == TextView::npos || point < NameStart(path) ? path.size() : point;
}

bool SamePathUnit(char16_t a, char16_t b, bool ignoringCase) {
  return a == b || (IsSeparator(a) && IsSeparator(b)) || (ignoringCase && LowerAscii(a) == LowerAscii(b));
}

}  // namespace

bool IsAbsolute(TextView path) { return RootLength(path) > 0; }
bool IsNetwork(TextView path) { return path.starts_with(u"\\\\"); }
bool IgnoresCase(TextView path) { return IsNetwork(path) || HasDrive(path); }

Text Folder(TextView path) { return Text(path.substr(0, NameStart(path))); }
Text Name(TextView path) { return Text(path.substr(NameStart(path))); }
Text Extension(TextView path) { return Text(path.substr(ExtensionStart(path))); }

Text Drive(TextView path) {
  if (HasDrive(path)) return Text(path.substr(0, 2));
  if (!IsNetwork(path)) return {};
  size_t server = path.find_first_of(Separators, 2);
  return server == TextView::npos ? Text() : Text(path.substr(0, path.find_first_of(Separators, server + 1)));
}

Text ChangeExtension(TextView path, TextView extension) {
  return Concat({path.substr(0, ExtensionStart(path)), extension});
}

Text WithSeparator(TextView folder) {
  Text result(folder);
  if (!folder.empty() && !IsSeparator(folder.back())) result += SeparatorOf(folder);
  return result;
}

Text WithoutSeparator(TextView folder) {
  bool removes = folder.size() > RootLength(folder) && IsSeparator(folder.back());
  return Text(folder.substr(0, folder.size() - removes));
}

Text Parent(TextView folder) {
  Text closed = WithoutSeparator(folder);
  size_t separator = closed.find_last_of(Separators);
  return separator == Text::npos ? Text(folder) : closed.substr(0, separator + 1);
}

Text Join(TextView folder, TextView path) {
  Text joined = WithSeparator(folder);
  if (!joined.empty()) path.remove_prefix(std::min(path.find_first_not_of(Separators), path.size()));
  joined += path;
  std::ranges::replace_if(joined, IsSeparator, SeparatorOf(joined));
  return joined;
}

Text Normalize(TextView path) {
  Text root(path.substr(0, RootLength(path)));
  char16_t separator = SeparatorOf(path);
  if (root.size() == 2 && HasDrive(root)) root += separator;
  size_t fixed = IsNetwork(path) ? 1 : 0;  // the server
  std::vector<TextView> parts;
  for (TextView part : PartsOf(path)) {
    if (part == u".") continue;
    if (part != u".." || (root.empty() && (parts.empty() || parts.back() == u".."))) parts.push_back(part);
    else if (parts.size() > fixed) parts.pop_back();
  }
  if (parts.empty() && root.empty() && !path.empty()) parts.push_back(u".");
  Text result = root;
  for (TextView part : parts) result.append(part) += separator;
  if (!parts.empty() && !IsSeparator(path.back())) result.pop_back();
  return result;
}

Text SeenFrom(TextView path, TextView folder) {
  return Normalize(path.empty() || IsAbsolute(path) ? Text(path) : Join(folder, path));
}

Text Absolute(TextView path, TextView folder) {
  if (path.empty()) return {};
  Text full = IsAbsolute(path) ? Text(path) : Join(folder, path);
  return Normalize(IsAbsolute(full) ? full : Join(FileSystem::Canonical(u"."), full));
}

Text Relative(TextView path, TextView folder) {
  Text to = Absolute(path), from = Absolute(folder.empty() ? u"." : folder);
  bool ignoringCase = IgnoresCase(to);
  auto same = [&](TextView a, TextView b) { return ignoringCase ? SameText(a, b) : a == b; };
  std::vector<TextView> way = PartsOf(to), start = PartsOf(from);
  auto [onward, back] = std::ranges::mismatch(way, start, same);
  TextView root = TextView(to).substr(0, RootLength(to));
  bool isConnected = RootLength(from) == root.size() && IsWithin(from, root, ignoringCase);
  if (!isConnected || (IsNetwork(to) && onward == way.begin())) return Text(path);
  Text result;
  char16_t separator = SeparatorOf(path);
  for (; back != start.end(); back++) (result += u"..") += separator;
  for (; onward != way.end(); onward++) result.append(*onward) += separator;
  if (!result.empty() && !IsSeparator(path.back())) result.pop_back();
  return result;
}

bool IsWithin(TextView path, TextView folder, bool ignoringCase) {
  if (path.size() < folder.size()) return false;
  for (size_t i = 0; i < folder.size(); i++)
    if (!SamePathUnit(path[i], folder[i], ignoringCase)) return false;
  bool endsThere = folder.empty() || path.size() == folder.size();
  return endsThere || IsSeparator(folder.back()) || IsSeparator(path[folder.size()]);
}

}  // namespace Orvane::Path
