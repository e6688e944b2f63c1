/*
 * Lets headers name the target classes without including their definitions.
 */
#pragma once

namespace Orvane {

class TRootAction;
class TTarget;
class TTargetCollection;
class TTargetDependencies;
class TTargetDependency;
class TTargetParameter;
class TTargetParametersCollection;

}  // namespace Orvane
