#include "Core/Targets/RegisterTargetTypes.h"

#include "Core/Serialization/SerializationRegistry.h"
#include "Core/Targets/TargetCollection.h"
#include "Core/Targets/TargetDependencies.h"
#include "Core/Targets/TargetParameters.h"

namespace Orvane {

void RegisterTargetTypes() {
  TSerializationRegistry::RegisterClasses<TRootAction, TTarget, TTargetCollection, TTargetParameter,
                                          TTargetParametersCollection, TTargetDependency, TTargetDependencies>();
  // By class names only old files know their objects, and there a plain action was always a root.
  TSerializationRegistry::RegisterClassAlias<TRootAction>(u"TPMAction");
  // Only the name of this type has changed.
  TSerializationRegistry::RegisterTypeConversion(u"TPMActionListParamType", u"TTargetParamType",
                                                 [](const Text& value) { return value; });
}

}  // namespace Orvane
