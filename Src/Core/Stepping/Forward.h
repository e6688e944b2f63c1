/*
 * Lets headers refer to the stepping types without including their definitions.
 */
#pragma once

namespace Orvane {

class IPMApplicationInstance;
class TStepper;
class TTargetDependencyChain;
class TTargetRunner;
class TTargetsRunning;

}  // namespace Orvane
