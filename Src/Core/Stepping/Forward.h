#pragma once

namespace Orvane {

class TTarget;
class TTargetCollection;
class TTargetDependencies;
class TTargetDependency;
class TTargetParameter;
class TTargetParametersCollection;

using ITarget = TTarget;
using ITargetCollection = TTargetCollection;
using ITargetDependencies = TTargetDependencies;
using ITargetDependency = TTargetDependency;
using ITargetParameter = TTargetParameter;
using ITargetParametersCollection = TTargetParametersCollection;

}  // namespace Orvane
