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

// Does the work, and then `end`, whatever the work raises. An error of `end` takes the place of the work's
// error.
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
