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

// The same for an end that may raise errors itself. One that it raises takes the place of one of the work.
template <class Work, class End> void DoAndEnd(Work work, End end) {
  try {
    work();
  } catch (...) {
    end();
    throw;
  }
  end();
}

}  // namespace Orvane
