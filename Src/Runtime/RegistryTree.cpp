/*
 * Holds one registry root as a sorted map from whole key paths to values, and turns such trees
 * into text and back. Paths go through RegistryPath first, because lookups compare them with the
 * stored ones character by character, apart from case. RegistryOrder puts a key right before its
 * subkeys, so that listing and deleting work on one unbroken range of the map. RegistryFormatter
 * and RegistryParser are two halves of one text form and must change together.
 */
#include "Runtime/RegistryTree.h"

#include "Runtime/Exceptions.h"
#include "Runtime/Numbers.h"

#include <algorithm>

namespace Orvane {
namespace {

// Ranks the backslash below everything else: "\A\B" comes before "\A-x", although "-" is the
// smaller character.
char16_t RegistryRank(char16_t c) { return c == u'\\' ? u'\0' : LowerAscii(c); }

// What would break a line, or not survive in UTF-8, becomes \uXXXX.
Text QuotedForRegistry(TextView text) {
  Text quoted = u"\"";
  for (size_t i = 0; i < text.size(); i++) {
    char16_t c = text[i];
    if (c < u' ' || IsLoneSurrogate(text, i)) {
      quoted += u"\\u" + HexText(c, 4);
      continue;
    }
    if (c == u'"' || c == u'\\') quoted += u'\\';
    quoted += c;
  }
  return quoted + u'"';
}

// Holds one overload for each kind of RegistryValue. ParseData looks for the same prefixes.
struct RegistryFormatter {
  Text operator()(const Text& text) const { return QuotedForRegistry(text); }
  Text operator()(const ExpandableText& text) const { return u"expand:" + QuotedForRegistry(text.Value); }
  Text operator()(uint32_t number) const { return u"dword:" + HexText(number, 8); }
  Text operator()(uint64_t number) const { return u"qword:" + HexText(number, 16); }
  Text operator()(const Bytes& bytes) const {
    std::vector<Text> numbers;
    // The unsigned type keeps a byte such as 0xfe from turning into a negative number on its way
    // to HexText.
    for (unsigned char byte : bytes) numbers.push_back(HexText(byte, 2));
    return u"hex:" + Join(numbers, u",");
  }
  Text operator()(const std::vector<Text>& texts) const {
    std::vector<Text> quoted;
    for (auto& text : texts) quoted.push_back(QuotedForRegistry(text));
    return u"multi:" + Join(quoted, u",");
  }
};

class RegistryParser {
public:
  RegistryTrees Parse(TextView text) {
    for (TextView line : SplitLines(text)) {
      FLine++;
      FRest = Trim(line);
      if (FRest.empty()) continue;
      if (Take(u"[")) ParseKey();
      else ParseValue();
    }
    // Hands the trees over, so a parser serves for one text. A line that raises earlier leaves the
    // caller with nothing.
    return std::move(FTrees);
  }

private:
  void ParseKey() {
    Require(FRest.ends_with(u']'));
    FRest.remove_suffix(1);
    // For "HKEY_CURRENT_USER\Software" this is 17; without a backslash the whole rest names the
    // root.
    size_t rootEnd = std::min(FRest.find(u'\\'), FRest.size());
    auto root = EnumInfo::Of<TRegistryRoot>().Find(FRest.substr(0, rootEnd));
    Require(root.has_value());
    // The pointer stays good while further keys are added, since a std::map doesn't move its
    // elements.
    FValues = &FTrees[TRegistryRoot(*root)].Create(RegistryPath(FRest.substr(rootEnd)));
  }

  void ParseValue() {
    Text name = Take(u"@") ? Text() : ParseQuoted();
    // A value before the first key line raises. A name given twice under one key keeps the later
    // value.
    Require(FValues && Take(u"="));
    (*FValues)[std::move(name)] = ParseData();
    Require(FRest.empty());
  }

  RegistryValue ParseData() {
    if (Take(u"expand:")) return ExpandableText{ParseQuoted()};
    // Takes eight digits at most, so the cast loses nothing; a ninth is left over and makes
    // ParseValue raise.
    if (Take(u"dword:")) return uint32_t(ParseHex(8));
    if (Take(u"qword:")) return ParseHex(16);
    if (Take(u"multi:")) return ParseList<std::vector<Text>>([&] { return ParseQuoted(); });
    if (Take(u"hex:")) return ParseList<Bytes>([&] { return char(ParseHex(2)); });
    return ParseQuoted();
  }

  template <class List, class ParseItem>
  List ParseList(ParseItem parseItem) {
    List items;
    // "hex:" and "multi:" with nothing behind them are empty lists, while multi:"" holds one empty
    // text.
    if (FRest.empty()) return items;
    do items.push_back(parseItem());
    while (Take(u","));
    return items;
  }

  uint64_t ParseHex(size_t mostDigits) {
    size_t length = std::min({FRest.find_first_not_of(u"0123456789abcdefABCDEF"), FRest.size(), mostDigits});
    auto number = TryHex(FRest.substr(0, length));
    Require(number.has_value());
    FRest.remove_prefix(length);
    return *number;
  }

  Text ParseQuoted() {
    Require(Take(u"\""));
    Text text;
    while (!Take(u"\"")) {
      if (Take(u"\\u")) {
        text += char16_t(ParseHex(4));
        continue;
      }
      if (Take(u"\\")) Require(FRest.starts_with(u'\\') || FRest.starts_with(u'"'));
      // The line ended before the closing quote.
      Require(!FRest.empty());
      text += FRest[0];
      FRest.remove_prefix(1);
    }
    return text;
  }

  bool Take(TextView token) {
    bool isThere = FRest.starts_with(token);
    if (isThere) FRest.remove_prefix(token.size());
    return isThere;
  }

  void Require(bool condition) const {
    if (!condition)
      throw Exception(Concat({u"Line ", IntToText(FLine), u" is not in the form of the registry"}));
  }

  RegistryTrees FTrees;
  RegistryTree::Values* FValues = nullptr;
  TextView FRest;  // of the line
  int FLine = 0;
};

}  // namespace

// A path that is the beginning of another one comes first, which puts a key before its subkeys.
bool RegistryOrder::operator()(TextView a, TextView b) const {
  return std::ranges::lexicographical_compare(a, b, {}, RegistryRank, RegistryRank);
}

// Drops empty names: "Software\\Tool\" becomes "\Software\Tool", and "\" becomes the empty path of
// the root. Refusing control characters also keeps U+0001 free for EndOf.
Text RegistryPath(TextView path) {
  for (size_t i = 0; i < path.size(); i++)
    if (path[i] < u' ' || IsLoneSurrogate(path, i))
      throw EArgumentException(u"The name of a registry key has invalid characters");
  Text clean;
  for (auto& name : Split(path, u'\\'))
    if (!name.empty()) clean += u'\\' + name;
  return clean;
}

// Null means that there is no such key; a key without values gives an empty map.
const RegistryTree::Values* RegistryTree::Find(TextView path) const {
  auto found = FKeys.find(path);
  return found == FKeys.end() ? nullptr : &found->second;
}

RegistryTree::Keys::const_iterator RegistryTree::EndOf(TextView path) const {
  return FKeys.lower_bound(Concat({path, u"\x01"}));  // behind the backslash, before all that names may hold
}

std::vector<Text> RegistryTree::SubkeyNames(TextView path) const {
  std::vector<Text> names;
  auto end = EndOf(path);
  // Each step jumps behind the whole subtree of the key just listed: with "\A\B", "\A\B\C" and
  // "\A\D" below "\A", the names are "B" and "D".
  for (auto key = FKeys.upper_bound(path); key != end; key = EndOf(key->first))
    names.push_back(key->first.substr(path.size() + 1));
  return names;
}

// Walks down from the root entry, which sorts first. "\Software\Tool" adds "\Software" and then
// "\Software\Tool" where they are missing. Keys that exist keep their values and their spelling.
RegistryTree::Values& RegistryTree::Create(TextView path) {
  auto key = FKeys.begin();
  for (size_t start = 0; start < path.size();) {
    size_t end = std::min(path.find(u'\\', start + 1), path.size());
    key = FKeys.try_emplace(Concat({key->first, path.substr(start, end - start)})).first;
    start = end;
  }
  return key->second;
}

void RegistryTree::Delete(TextView path) { FKeys.erase(FKeys.lower_bound(path), EndOf(path)); }

// Values of the other tree win over those of the same name; all else in this tree stays.
void RegistryTree::Merge(const RegistryTree& other) {
  for (auto& [path, values] : other.FKeys) {
    Values& target = Create(path);
    for (auto& [name, value] : values) target[name] = value;
  }
}

Text FormatRegistry(TRegistryRoot root, const RegistryTree& tree) {
  Text rootName = EnumInfo::Of<TRegistryRoot>().NameOf(int(root));
  Text text;
  // The order of the map writes a key before its subkeys. Keys without values get their line too,
  // so that they survive.
  for (auto& [path, values] : tree.All()) {
    text += Concat({u"[", rootName, path, u"]\n"});
    for (auto& [name, value] : values)
      text += Concat({name.empty() ? u"@" : QuotedForRegistry(name), u"=",
                      std::visit(RegistryFormatter(), value), u"\n"});
    text += u"\n";
  }
  return text;
}

RegistryTrees ParseRegistry(TextView text) { return RegistryParser().Parse(text); }

}  // namespace Orvane
