#pragma once

#include "Core/Actions/Action.h"

namespace Orvane {

// The message is what the log says of the loop's failure.
class EIteratorException : public Exception { using Exception::Exception; };

// An action whose children run again and again.
class IPMIteratorAction {
public:
  virtual ~IPMIteratorAction() = default;
  virtual void ExitLoop() = 0;  // after this pass
  virtual bool IsLoopAction() const = 0;
};

}  // namespace Orvane
