#pragma once

namespace Orvane {

// The actions that every project can use, whatever packages there are.
void RegisterCoreActions();

}  // namespace Orvane
