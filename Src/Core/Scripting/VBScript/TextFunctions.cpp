/*
 * Implements the text functions that scripts call, from Len and Mid to Escape. A function reads
 * its Arguments by index and hands the result to a.Return or Value::Whole; positions count from 1
 * in scripts and from 0 in the code. Those that look for one text in another go through Search,
 * which settles once whether case matters. Results that can outgrow their input are checked
 * against the script's heap before they are built or while they grow. TextTable ties the names to
 * the functions, and TextFunctions gives it out.
 */
#include "Core/Scripting/VBScript/BuiltIns.h"
#include "Runtime/Encoding.h"
#include "Runtime/Numbers.h"

#include <algorithm>

// The functions are named as in the language, and so have a namespace of their own.
namespace Orvane::VBScript::TextLibrary {
namespace {

// A text and what is looked for in it, both as they are or both in lower case.
class Search {
public:
  // When case matters, the views point into the caller's texts, which must outlive the search;
  // otherwise into the lower-case copies held here. Replace and Split use offsets found in a copy
  // on the original text, which relies on LowerCase keeping the length.
  Search(TextView where, TextView what, bool ignoresCase) : Where(where), What(what) {
    if (!ignoresCase) return;
    Where = FWhere = LowerCase(where);
    What = FWhat = LowerCase(what);
  }
  // The views of a copy would still point into the FWhere and FWhat of the object it was made
  // from.
  Search(const Search&) = delete;

  // From the offset on; npos when it isn't there, as for an empty text.
  size_t Find(size_t from) const { return What.empty() ? Text::npos : Where.find(What, from); }

  TextView Where, What;

private:
  Text FWhere, FWhat;
};

Value Len(const Arguments& a) { return Value::Whole(int64_t(a.GetText(0).size()), Type::Long); }
// Two bytes for each UTF-16 unit: "abc" gives 6.
Value LenB(const Arguments& a) {
  return Value::Whole(int64_t(a.GetText(0).size() * sizeof(char16_t)), Type::Long);
}
Value UCase(const Arguments& a) { return a.Return(UpperCase(a.GetText(0))); }
Value LCase(const Arguments& a) { return a.Return(LowerCase(a.GetText(0))); }

Value Left(const Arguments& a) { return a.Return(a.GetText(0).substr(0, a.GetCount(1))); }

Value Right(const Arguments& a) {
  Text text = a.GetText(0);
  // The min keeps the subtraction from wrapping below zero: Right("abc", 5) starts at 0 and gives
  // the whole text.
  return a.Return(text.substr(text.size() - std::min(text.size(), a.GetCount(1))));
}

Value Mid(const Arguments& a) {
  const size_t start = a.GetCount(1);
  if (start == 0) throw Failure(Error::InvalidCall);
  // Without a third argument, npos asks for all that follows the start.
  return a.Return(Copy(a.GetText(0), start, a.Has(2) ? a.GetCount(2) : Text::npos));
}

// Blanks alone; tabs and line breaks stay.
Text TrimBlanks(Text text, bool atStart, bool atEnd) {
  // For a text of blanks, or an empty one, the search gives npos, and npos + 1 wraps to 0: nothing
  // is left.
  if (atEnd) text.resize(text.find_last_not_of(u' ') + 1);
  // Here npos becomes the count to erase, which again empties a text of blanks.
  if (atStart) text.erase(0, text.find_first_not_of(u' '));
  return text;
}
Value Trim(const Arguments& a) { return a.Return(TrimBlanks(a.GetText(0), true, true)); }
Value LTrim(const Arguments& a) { return a.Return(TrimBlanks(a.GetText(0), true, false)); }
Value RTrim(const Arguments& a) { return a.Return(TrimBlanks(a.GetText(0), false, true)); }

// InStr([start,] text, part [, comparison])
Value InStr(const Arguments& a) {
  // The index of the text, 0 or 1: a start can be given only in front of at least two others, so
  // two arguments are always text and part. The comparison at index 3 therefore needs all four.
  const size_t first = a.Count() > 2;
  const size_t start = first ? a.GetCount(0) : 1;
  if (start == 0) throw Failure(Error::InvalidCall);
  if (a[first].Is(Type::Null) || a[first + 1].Is(Type::Null)) return Value::Null();
  const Search search(a.GetText(first), a.GetText(first + 1), a.GetWhole(3, 0) != 0);
  const bool isInside = start <= search.Where.size();
  // Find gives npos for a missing part, and npos + 1 wraps to 0, the answer for "not found".
  // InStr(3, "abcabc", "b") searches from offset 2, finds offset 4 and gives 5. An empty part is
  // found at the start itself, unless that lies beyond the text.
  const size_t found = !isInside ? 0 : search.What.empty() ? start : search.Find(start - 1) + 1;
  return Value::Whole(int64_t(found), Type::Long);
}

// InStrRev(text, part [, last [, comparison]])
Value InStrRev(const Arguments& a) {
  const Search search(a.GetText(0), a.GetText(1), a.GetWhole(3, 0) != 0);
  const size_t length = search.Where.size();
  // -1 stands for the end of the text; 0 and other negative positions are errors.
  const int64_t last = a.GetWhole(2, -1);
  if (last == 0 || last < -1) throw Failure(Error::InvalidCall);
  const size_t end = last == -1 ? length : size_t(last);
  // Also keeps the subtraction below from wrapping when the part is longer than what may be
  // searched.
  if (end > length || length == 0 || search.What.size() > end) return Value::Whole(0, Type::Long);
  // The whole match must lie within the first `end` characters, so its latest start is `end` less
  // the part's length. InStrRev("abcabc", "bc", 5) looks back from offset 3, finds 1 and gives 2.
  const size_t found = search.Where.rfind(search.What, end - search.What.size()) + 1;
  return Value::Whole(int64_t(search.What.empty() ? end : found), Type::Long);
}

// Replace(text, part, by [, start [, count [, comparison]]]): what stands before the start is left out.
Value Replace(const Arguments& a) {
  const size_t start = a.Has(3) ? a.GetCount(3) : 1;
  if (start == 0) throw Failure(Error::InvalidCall);
  // A start beyond the end is cut to the text's size, which leaves an empty text; substr would
  // throw for anything greater.
  const TextView text = TextView(a.GetText(0)).substr(std::min(start - 1, a.GetText(0).size()));
  const Text& by = a.GetText(2);
  const Search search(text, a.GetText(1), a.GetWhole(5, 0) != 0);
  // Counts down to 0. A negative count never gets there, so -1 replaces all.
  int64_t left = a.GetWhole(4, -1);
  Text result;
  size_t from = 0;
  // An empty part ends the loop at once, since Find never finds it; otherwise `from` would stay
  // where it is. Replace("a-b-c", "-", "+", 1, 1) appends "a+", stops with `from` at 2 and then
  // adds the rest, "b-c".
  for (size_t at; left != 0 && (at = search.Find(from)) != Text::npos; left--) {
    // Before the append, so that a script out of room gets its error without the memory being used
    // first.
    a.Script.Heap.CheckText(result.size() + (at - from) + by.size());
    result.append(text, from, at - from).append(by);
    from = at + search.What.size();
  }
  a.Script.Heap.CheckText(result.size() + text.size() - from);
  return a.Return(std::move(result.append(text, from)));
}

// Split(text [, separator [, count [, comparison]]])
Value Split(const Arguments& a) {
  const Text& text = a.GetText(0);
  const Search search(text, a.Count() > 1 ? TextView(a.GetText(1)) : u" ", a.GetWhole(3, 0) != 0);
  int64_t left = a.GetWhole(2, -1);
  std::vector<Value> parts;
  size_t from = 0;
  // Stops at 1, not 0, because the rest of the text is the last part: Split("a,b,c", ",", 2) gives
  // "a" and "b,c". A negative count has no limit.
  for (size_t at; left != 1 && left != 0 && (at = search.Find(from)) != Text::npos; left--) {
    parts.push_back(a.Return(text.substr(from, at - from)));
    from = at + search.What.size();
  }
  // An empty text gives an empty array, and so does a count of 0. With an empty separator the loop
  // finds nothing and the whole text is the one part.
  if (!text.empty() && left != 0) parts.push_back(a.Return(text.substr(from)));
  return a.Return(std::move(parts));
}

// Gives a reference into the array, valid while the argument holds it. Items of several dimensions
// come in the order in which they are stored.
const std::vector<Value>& ItemsOfList(const Value& value) {
  if (!value.Is(Type::Array)) throw Failure(Error::TypeMismatch, value.Describe());
  return value.GetArray().Items;
}

Value JoinItems(const Arguments& a) {
  const Text separator = a.Count() > 1 ? a.GetText(1) : Text(u" ");
  Text text;
  bool isFirst = true;
  for (const Value& item : ItemsOfList(a[0])) {
    // Puts the separator before each item but the first, so that empty items still count.
    if (!std::exchange(isFirst, false)) text += separator;
    text += item.ToText();
    a.Script.Heap.CheckText(text.size());
  }
  return a.Return(std::move(text));
}

// Filter(list, part [, wanted [, comparison]])
Value Filter(const Arguments& a) {
  const bool isWanted = !a.Has(2) || a[2].ToBoolean();
  std::vector<Value> found;
  for (const Value& item : ItemsOfList(a[0])) {
    const Text text = item.ToText();
    const Search search(text, a.GetText(1), a.GetWhole(3, 0) != 0);
    // Uses find of the view rather than Search::Find, since an empty part must match here: it is
    // in every text. What is kept is the item itself, not its text.
    if ((search.Where.find(search.What) != Text::npos) == isWanted) found.push_back(item);
  }
  return a.Return(std::move(found));
}

Value Repeat(const Arguments& a, size_t count, char16_t c) {
  // Checked before the text is built, as the count comes straight from the script.
  a.Script.Heap.CheckText(count);
  return a.Return(Text(count, c));
}
Value Space(const Arguments& a) { return Repeat(a, a.GetCount(0), u' '); }

// String(count, character), by its code or as the first of a text
Value String(const Arguments& a) {
  // A code keeps its low 16 bits: 65601 gives the same character as 65.
  if (!a[1].Is(Type::Text)) return Repeat(a, a.GetCount(0), char16_t(a.GetWhole(1)));
  const Text& text = a[1].GetText();
  if (text.empty()) throw Failure(Error::InvalidCall);
  return Repeat(a, a.GetCount(0), text[0]);
}

Value StrComp(const Arguments& a) {
  if (a[0].Is(Type::Null) || a[1].Is(Type::Null)) return Value::Null();
  const Search texts(a.GetText(0), a.GetText(1), a.GetWhole(2, 0) != 0);
  const int order = texts.Where.compare(texts.What);
  // Brings the order, which may be any positive or negative number, down to 1 or -1; 0 stays.
  return Value::Whole(order < 0 ? -1 : order > 0);
}

Value StrReverse(const Arguments& a) {
  Text text = a.GetText(0);
  std::ranges::reverse(text);
  return a.Return(std::move(text));
}

// Characters by the codes of the system's ANSI code page.
Value Chr(const Arguments& a) {
  const int64_t code = a.GetWhole(0);
  if (code < 0 || code > 255) throw Failure(Error::InvalidCall);
  return a.Return(TEncoding::Ansi().GetString(Bytes(1, char(code))));
}

Text FirstCharacter(const Arguments& a) {
  Text text = a.GetText(0).substr(0, 1);
  if (text.empty()) throw Failure(Error::InvalidCall);
  return text;
}
Value Asc(const Arguments& a) {
  // Through unsigned char, so that codes above 127 don't come out negative.
  return Value::Whole(static_cast<unsigned char>(TEncoding::Ansi().GetBytes(FirstCharacter(a))[0]));
}
// As a signed 16-bit number: U+FFFF gives -1. ChrW accepts that form as well as 65535, and makes
// the same character of both.
Value AscW(const Arguments& a) { return Value::Whole(int16_t(FirstCharacter(a)[0])); }

Value ChrW(const Arguments& a) {
  const int64_t code = a.GetWhole(0);
  if (code < INT16_MIN || code > UINT16_MAX) throw Failure(Error::InvalidCall);
  return a.Return(Text(1, char16_t(code)));
}

// The bits that the number's type has.
uint64_t BitsOf(const Arguments& a) {
  const Value number = a[0].ToNumeric();
  // An Integer of -1 gives FFFF in Hex, a Long of -1 gives FFFFFFFF. Without the casts the sign
  // would fill all 64 bits.
  return number.Is(Type::Integer) ? uint16_t(number.ToWhole()) : uint32_t(number.ToWhole());
}
Value Hex(const Arguments& a) { return a.Return(HexText(BitsOf(a))); }

Value Oct(const Arguments& a) {
  Text digits;
  // Takes three bits at a time from the low end, hence the reversal below: 8 yields "0", then "1",
  // and becomes "10". The test for no digits makes 0 come out as "0".
  for (uint64_t bits = BitsOf(a); bits > 0 || digits.empty(); bits >>= 3) digits += char16_t(u'0' + (bits & 7));
  std::ranges::reverse(digits);
  return a.Return(std::move(digits));
}

bool StaysUnescaped(char16_t c) {
  return IsDigit(c) || (LowerAscii(c) >= u'a' && LowerAscii(c) <= u'z') ||
         TextView(u"@*_+-./").find(c) != Text::npos;
}

Value Escape(const Arguments& a) {
  Text out;
  for (char16_t c : a.GetText(0)) {
    // Codes below 256 take the short form and others the long one: a blank becomes %20, U+0416
    // becomes %u0416.
    if (StaysUnescaped(c)) out += c;
    else out += c < 256 ? u"%" + HexText(c, 2) : u"%u" + HexText(c, 4);
    a.Script.Heap.CheckText(out.size());
  }
  return a.Return(std::move(out));
}

Value Unescape(const Arguments& a) {
  const Text& text = a.GetText(0);
  Text out;
  for (size_t i = 0; i < text.size();) {
    const bool isLong = i + 1 < text.size() && text[i + 1] == u'u';
    const size_t digits = isLong ? 4 : 2, from = i + 1 + isLong;
    // What isn't a complete sequence stays as it is: in "%4" the digits would end beyond the text,
    // so the "%" is copied and reading goes on with the "4". The result can't be longer than the
    // input.
    auto code = text[i] == u'%' && from + digits <= text.size() ? TryHex(TextView(text).substr(from, digits))
                                                                 : std::nullopt;
    out += code ? char16_t(*code) : text[i];
    i = code ? from + digits : i + 1;
  }
  return a.Return(std::move(out));
}

// The functions read their required arguments without asking whether they are there, so the counts
// here must agree with what each one reads: Replace needs three and looks at up to six.
constexpr BuiltIn TextTable[] = {
    {u"Len", Len, 1, 1, true}, {u"LenB", LenB, 1, 1, true}, {u"UCase", UCase, 1, 1, true},
    {u"LCase", LCase, 1, 1, true}, {u"Left", Left, 2, 2, true}, {u"Right", Right, 2, 2, true},
    {u"Mid", Mid, 2, 3, true}, {u"Trim", Trim, 1, 1, true}, {u"LTrim", LTrim, 1, 1, true},
    {u"RTrim", RTrim, 1, 1, true}, {u"InStr", InStr, 2, 4}, {u"InStrRev", InStrRev, 2, 4, true},
    {u"Replace", Replace, 3, 6}, {u"Split", Split, 1, 4}, {u"Join", JoinItems, 1, 2},
    {u"Filter", Filter, 2, 4}, {u"Space", Space, 1, 1}, {u"String", String, 2, 2},
    {u"StrComp", StrComp, 2, 3}, {u"StrReverse", StrReverse, 1, 1}, {u"Chr", Chr, 1, 1},
    {u"ChrW", ChrW, 1, 1}, {u"Asc", Asc, 1, 1}, {u"AscW", AscW, 1, 1}, {u"Hex", Hex, 1, 1, true},
    {u"Oct", Oct, 1, 1, true}, {u"Escape", Escape, 1, 1, true}, {u"Unescape", Unescape, 1, 1, true}};

}  // namespace
}  // namespace Orvane::VBScript::TextLibrary

std::span<const Orvane::VBScript::BuiltIn> Orvane::VBScript::TextFunctions() { return TextLibrary::TextTable; }
