#pragma once

#include <utility>

namespace Orvane {

// Does something when the block ends, whatever is raised in it:
//
//   const Finally closed([&] { Close(); });
template <class Work>
class Finally {
public:
  explicit Finally(Work work) : FWork(std::move(work)) {}
  Finally(const Finally&) = delete;
  ~Finally() { FWork(); }

private:
  const Work FWork;
};

}  // namespace Orvane
