#pragma once

#include "Libraries/Yaml/PathFilter.h"

namespace Orvane {

// Selects values in a tree:
//   $                 the value to start from
//   .name ['name']    what a mapping has under a name; ".*" and "[*]": everything in a mapping or sequence
//   [2] [0,2] [1:4:2] items, from 0; the end isn't included, and may be counted from the end
//   ..name            every value of that name below
//   [?(@.size > 5)]   what fulfils a condition, with == != < <= > >= =~ in nin contains size empty && || !
// A path that isn't one raises EYAMLPathError. The results are the values themselves.
class TYAMLPathProcessor {
public:
  explicit TYAMLPathProcessor(TextView path);

  TYAMLMatches Query(const Ref<TYAMLValue>& start) const;
  bool QuerySingle(const Ref<TYAMLValue>& start, Ref<TYAMLValue>& value) const;

  // An empty path leads nowhere.
  static TYAMLMatches Query(const Ref<TYAMLValue>& start, TextView path);
  static bool QuerySingle(const Ref<TYAMLValue>& start, TextView path, Ref<TYAMLValue>& value);

private:
  friend class PathParser;
  friend class PathWalk;
  enum class TOperatorType { ChildName, ChildIndex, RecursiveDescent, Wildcard, IndexList, Slice, Filter };
  struct TOperator {
    TOperatorType Type;
    Text Name;
    std::vector<int> Indices;
    int Start = 0, Stop = -1, Step = 1;
    std::shared_ptr<const TFilterExpression> Filter;
  };

  std::vector<TOperator> FOperators;
};

}  // namespace Orvane
