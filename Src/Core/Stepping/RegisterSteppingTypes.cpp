/*
 * Tells the serialization registry which target classes can be stored and under which former type
 * name a parameter type may appear, and binds the target interfaces to their classes.
 */
#include "Core/Stepping/RegisterSteppingTypes.h"

#include "Core/Serialization/SerializationRegistry.h"
#include "Core/Stepping/TargetCollection.h"
#include "Core/Stepping/TargetDependencies.h"
#include "Core/Stepping/TargetParameters.h"
#include "Core/Utils/CoreIoC.h"

namespace Orvane {

void RegisterSteppingTypes() {
  TSerializationRegistry::RegisterClasses<TTarget, TTargetCollection, TTargetParameter,
                                          TTargetParametersCollection, TTargetDependency,
                                          TTargetDependencies>();
  // Only the name of this type has changed.
  TSerializationRegistry::RegisterTypeConversion(u"TPMActionListParamType", u"TTargetParamType",
                                                 [](const Text& value) { return value; });

  // Whoever asks the container for one of these interfaces gets the class named beside it.
  TCoreIoCRegister::RegisterType<ITargetCollection, TTargetCollection>();
  TCoreIoCRegister::RegisterType<ITarget, TTarget>();
}

}  // namespace Orvane
