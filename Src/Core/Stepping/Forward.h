#pragma once

namespace Orvane {

class IPMApplicationInstance;
class TStepper;
class TTarget;
class TTargetCollection;
class TTargetDependencies;
class TTargetDependency;
class TTargetDependencyChain;
class TTargetParameter;
class TTargetParametersCollection;
class TTargetRunner;
class TTargetsRunning;

using IStepper = TStepper;
using ITarget = TTarget;
using ITargetCollection = TTargetCollection;
using ITargetDependencies = TTargetDependencies;
using ITargetDependency = TTargetDependency;
using ITargetParameter = TTargetParameter;
using ITargetParametersCollection = TTargetParametersCollection;

}  // namespace Orvane
