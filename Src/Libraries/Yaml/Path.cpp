/*
 * Turns a YAML path into a list of operators and runs that list over a tree of values. Parsing
 * happens in the constructor, and a path that can't be read raises its error there, so a finished
 * TYAMLPathProcessor has its whole list. A query then walks the tree recursively: each step takes
 * a value and the position of the next operator, and a value that gets past the last operator is a
 * match. Filters are parsed from the same reader as the path around them and evaluated during the
 * walk, where their own paths come back here as queries.
 */
#include "Libraries/Yaml/Path.h"

#include "Libraries/Yaml/Exceptions.h"
#include "Libraries/Yaml/Options.h"

#include <algorithm>
#include <climits>

namespace Orvane {

class PathParser {
public:
  PathParser(TextView path, TYAMLPathProcessor& result)
      : FReader(TInputReaderFactory::CreateFromString(path)), FResult(result) {}

  void Parse() {
    constexpr const char16_t* noRoot = u"A YAML path must start with a root ($) operator.";
    SkipBlanks();
    Expect(u'$', noRoot);
    while (!FReader->IsEOF()) {
      SkipBlanks();
      if (Current() == u'$') Fail(u"Multiple root operators ($) in YAML path.");
      if (Take(u'.'))
        ParseDot();
      else if (Take(u'['))
        ParseBracket();
      else
        Fail(u"Operator in YAML path must start with dot (.) or bracket ([).");
    }
  }

private:
  using TOperator = TYAMLPathProcessor::TOperator;
  using enum TYAMLPathProcessor::TOperatorType;

  [[noreturn]] static void Fail(const char16_t* message) { throw EYAMLPathError(message); }
  char16_t Current() const { return FReader->Current(); }
  // Read returns the character it consumes, which isn't zero for the characters asked for here, so
  // success means true and one character further on.
  bool Take(char16_t c) { return Current() == c && FReader->Read(); }
  void Expect(char16_t c, const char16_t* complaint) {
    if (!Take(c)) Fail(complaint);
  }
  void SkipBlanks() {
    while (Current() != 0 && Current() <= u' ') FReader->Read();
  }
  void Close() {
    SkipBlanks();
    Expect(u']', u"Missing close bracket (]) in YAML path.");
  }
  void Add(TOperator added) { FResult.FOperators.push_back(std::move(added)); }

  void ParseDot() {
    if (Take(u'*')) return Add({Wildcard});
    // The second dot stays in the reader, and the next round of Parse takes it as an ordinary dot.
    // "$..name" thus becomes RecursiveDescent and ChildName, while "$.." fails for want of a name.
    // So a RecursiveDescent always has an operator behind it, which Descend relies on.
    if (Current() == u'.') return Add({RecursiveDescent});
    Text name;
    // The first character is taken whatever it is, so a name may begin with "[" or "$"; from the
    // second on, these end it. Blanks belong to the name.
    while (!FReader->IsEOF() && (name.empty() || TextView(u".[$").find(Current()) == TextView::npos))
      name += FReader->Read();
    if (name.empty()) Fail(u"Child operator in YAML path is missing a member name.");
    Add({ChildName, name});
  }

  void ParseBracket() {
    SkipBlanks();
    if (Take(u'?')) return ParseFilter();
    if (IsQuote(Current())) return ParseQuotedName();
    if (Take(u'*')) {
      Close();
      return Add({Wildcard});
    }
    auto first = ReadInteger();
    // A number before "]" or "," is an index. Behind any other number there must be the colon of a
    // slice, which ParseSlice checks.
    if (first && Current() != u']' && Current() != u',') return ParseSlice(*first);
    // Without a number, as in "[:3]", a slice starts at 0. Other text between brackets gets here
    // too and fails at the missing colon.
    if (!first) return ParseSlice(0);
    ParseIndices(*first);
  }

  void ParseFilter() {
    SkipBlanks();
    Expect(u'(', u"Invalid filter expression in YAML path.");
    TOperator filter{Filter};
    // This leaves the reader at the first character that isn't part of the condition, which has to
    // be the closing parenthesis.
    filter.Filter = std::make_shared<TFilterExpression>(TFilterExpression::Parse(*FReader));
    SkipBlanks();
    Expect(u')', u"Missing closing parenthesis in filter expression.");
    Close();
    Add(std::move(filter));
  }

  static bool IsQuote(char16_t c) { return c == u'\'' || c == u'"'; }

  void ParseQuotedName() {
    const char16_t quote = FReader->Read();
    Text name;
    // Either quote ends the name, and then it must be the one that began it: "['a"b']" is a
    // mismatch.
    while (!IsQuote(Current())) {
      if (FReader->IsEOF()) Fail(u"Missing end quote in YAML path.");
      name += FReader->Read();
    }
    if (name.empty()) Fail(u"Child operator in YAML path is missing a member name.");
    Expect(quote, u"Quote mismatch in YAML path.");
    Close();
    Add(name == u"*" ? TOperator{Wildcard} : TOperator{ChildName, name});
  }

  // Reads a number, and passes over the blanks around it.
  std::optional<int> ReadInteger() {
    SkipBlanks();
    const bool negative = Take(u'-');
    if (!IsDigit(Current())) return std::nullopt;
    // Kept in 64 bits and capped after each digit, so that the next multiplication can't overflow:
    // "99999999999" ends up as INT_MAX, whose negative fits an int as well.
    int64_t value = 0;
    while (IsDigit(Current())) value = std::min<int64_t>(value * 10 + FReader->Read() - u'0', INT_MAX);
    SkipBlanks();
    return int(negative ? -value : value);
  }

  void ParseIndices(int first) {
    TOperator list{IndexList, {}, {first}};
    while (Take(u',')) {
      auto next = ReadInteger();
      if (!next) Fail(u"Invalid index in YAML path.");
      list.Indices.push_back(*next);
    }
    // Visit compares an index with the item count alone and relies on this check for the lower
    // end.
    if (std::any_of(list.Indices.begin(), list.Indices.end(), [](int index) { return index < 0; }))
      Fail(u"Negative array index in YAML path not allowed.");
    Expect(u']', u"Invalid index in YAML path.");
    if (list.Indices.size() == 1) list.Type = ChildIndex;
    Add(std::move(list));
  }

  void ParseSlice(int start) {
    // Parts that are left out keep the defaults of TOperator: "[1::2]" has start 1, step 2 and the
    // default stop.
    TOperator slice{Slice, {}, {}, start};
    SkipBlanks();
    Expect(u':', u"Invalid text between brackets in YAML path.");
    if (auto stop = ReadInteger())
      slice.Stop = *stop;
    else if (Current() != u':' && Current() != u']')
      Fail(u"Invalid slice end value in YAML path.");
    if (Take(u':')) {
      if (auto step = ReadInteger())
        slice.Step = *step;
      else if (Current() != u']')
        Fail(u"Invalid slice step value in YAML path.");
      if (Current() == u':') Fail(u"Too many slice arguments in YAML path.");
    }
    Close();
    Add(std::move(slice));
  }

  Ref<TInputReader> FReader;
  TYAMLPathProcessor& FResult;
};

// One query.
class PathWalk {
public:
  PathWalk(const TYAMLPathProcessor& path, const Ref<TYAMLValue>& root, bool single)
      : FPath(path), FRootDocument(root), FSingleMatch(single) {}

  // Moves the matches out, so a PathWalk is good for one run.
  std::vector<Ref<TYAMLValue>> Run() {
    Visit(FRootDocument, 0);
    return std::move(FMatches);
  }

private:
  using TOperator = TYAMLPathProcessor::TOperator;
  using enum TYAMLPathProcessor::TOperatorType;

  // Once a single match is found, the loops aren't broken off; their remaining calls return at
  // once through this test.
  bool IsDone() const { return FSingleMatch && !FMatches.empty(); }

  void Visit(const Ref<TYAMLValue>& value, size_t at) {
    if (IsDone()) return;
    if (at == FPath.FOperators.size()) return FMatches.push_back(value);
    const TOperator& step = FPath.FOperators[at];
    switch (step.Type) {
      case ChildName: return VisitName(value, at);
      case Wildcard: return ForEach(value, [&](const Ref<TYAMLValue>& child) { Visit(child, at + 1); });
      case ChildIndex:
      case IndexList:
        // Items come in the order of the path, repeats included: "[2,0,2]" gives the third, the
        // first and the third again. Indices beyond the end are passed over.
        for (int index : step.Indices)
          if (value->IsSequence() && index < value->GetCount()) Visit(value->GetNodes(index), at + 1);
        return;
      case Slice: return VisitSlice(value, at);
      case RecursiveDescent: return Descend(value, at, 0);
      case Filter:
        return ForEach(value, [&](const Ref<TYAMLValue>& child) {
          // Evaluate may run queries of its own, so it is spared once the wanted match is there.
          if (!IsDone() && step.Filter->Evaluate({child, FRootDocument})) Visit(child, at + 1);
        });
    }
  }

  void VisitName(const Ref<TYAMLValue>& value, size_t at) {
    Ref<TYAMLValue> child;
    if (value->IsMapping() && value->TryGetValue(FPath.FOperators[at].Name, child)) Visit(child, at + 1);
  }

  template <class Action>
  static void ForEach(const Ref<TYAMLValue>& value, Action action) {
    if (value->IsSequence())
      for (const Ref<TYAMLValue>& item : *value->AsSequence()) action(item);
    if (value->IsMapping())
      for (const auto& pair : *value->AsMapping()) action(pair.Value);
  }

  void VisitSlice(const Ref<TYAMLValue>& value, size_t at) {
    if (!value->IsSequence()) return;
    const TOperator& slice = FPath.FOperators[at];
    const int64_t count = value->GetCount();
    int64_t start = slice.Start, end = slice.Stop;
    if (start < 0)
      start += count, end = end == -1 ? count : count + end;
    else if (end == -1 || start >= end)
      end = count;
    end = std::min(end, count);
    // With 64 bits, adding a large step can't overflow. A start that is still negative after
    // counting from the end becomes 0, and a step below 1 counts as 1, since the loop would not
    // advance otherwise. "[1:4:2]" on five items visits items 1 and 3.
    for (int64_t i = std::max<int64_t>(start, 0); i < end; i += std::max(slice.Step, 1))
      Visit(value->GetNodes(int(i)), at + 1);
  }

  // Looks for the next operator's name at every depth, but not below a value that has it.
  void Descend(const Ref<TYAMLValue>& value, size_t at, int depth) {
    if (IsDone()) return;
    // Depth is counted from the value where the descent began, and bounds the recursion.
    if (depth > YAMLMaximumDepth) throw Exception(u"Maximum nesting depth exceeded");
    const TOperator& next = FPath.FOperators[at + 1];
    if (value->IsSequence())
      for (const Ref<TYAMLValue>& item : *value->AsSequence()) Descend(item, at, depth + 1);
    if (!value->IsMapping()) return;
    // In {a: {b: 1}, b: {b: 2}}, "$..b" finds 1 and the mapping {b: 2}, but not the 2 inside it. A
    // match goes on behind both operators, hence at + 2.
    for (const auto& pair : *value->AsMapping())
      if (next.Type == ChildName && next.Name == pair.Key)
        Visit(pair.Value, at + 2);
      else
        Descend(pair.Value, at, depth + 1);
  }

  const TYAMLPathProcessor& FPath;
  // What "$" means inside a filter: the value the query started from, even if that lies deep
  // within a document.
  const Ref<TYAMLValue> FRootDocument;
  const bool FSingleMatch;
  std::vector<Ref<TYAMLValue>> FMatches;
};

TYAMLPathProcessor::TYAMLPathProcessor(TextView path) { PathParser(path, *this).Parse(); }

TYAMLMatches TYAMLPathProcessor::Query(const Ref<TYAMLValue>& start) const {
  auto found = Make<TYAMLSequence>(start.Get());
  // Run returns its vector by value, so the loop doesn't depend on the temporary PathWalk.
  for (Ref<TYAMLValue>& value : PathWalk(*this, start, false).Run()) found->AddValue(std::move(value));
  return found;
}

bool TYAMLPathProcessor::QuerySingle(const Ref<TYAMLValue>& start, Ref<TYAMLValue>& value) const {
  auto found = PathWalk(*this, start, true).Run();
  // Without a match, the caller's reference is replaced by a fresh value and not left as it was.
  value = found.empty() ? Make<TYAMLValue>() : found[0];
  return !found.empty();
}

TYAMLMatches TYAMLPathProcessor::Query(const Ref<TYAMLValue>& start, TextView path) {
  // The parser would raise an error for an empty path, as it has no root operator.
  return path.empty() ? TYAMLMatches(Make<TYAMLSequence>()) : TYAMLPathProcessor(path).Query(start);
}

bool TYAMLPathProcessor::QuerySingle(const Ref<TYAMLValue>& start, TextView path, Ref<TYAMLValue>& value) {
  if (!path.empty()) return TYAMLPathProcessor(path).QuerySingle(start, value);
  value = Make<TYAMLValue>();
  return false;
}

}  // namespace Orvane
