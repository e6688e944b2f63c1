#pragma once

#include "Core/Actions/Forward.h"
#include "Core/Variables/Expanded.h"
#include "Runtime/FileMutex.h"

namespace Orvane {

// Some tools want a file of one name, such as their configuration beside a project. Actions that run such a
// tool at the same time, in other branches or runs, would get each other's file. So an action has the file
// for itself as long as this object lives.
class TFileTurn {
public:
  TFileTurn(TPMAction& action, const TExpanded& file);  // waits for the others; a stop fails the action

private:
  TNamedMutex FMutex;
};

}  // namespace Orvane
