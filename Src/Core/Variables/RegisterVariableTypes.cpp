#include "Core/Variables/RegisterVariableTypes.h"

#include "Core/Serialization/SerializationRegistry.h"
#include "Core/Utils/CoreIoC.h"
#include "Core/Variables/GlobalNamespaceManager.h"
#include "Core/Variables/TargetParamValues.h"

namespace Orvane {

void RegisterVariableTypes() {
  TSerializationRegistry::RegisterClasses<TVariable, TVariableNamespace, TTargetParamValue,
                                          TTargetParamValueList>();
  // Only the names of these types have changed.
  auto same = [](const Text& value) { return value; };
  TSerializationRegistry::RegisterTypeConversion(u"TBasicType", u"TVariableType", same);
  TSerializationRegistry::RegisterTypeConversion(u"TPMVariableScope", u"TVariableScope", same);
  TSerializationRegistry::RegisterTypeConversion(u"TPMVariableType", u"TVariableType", same);

  TCoreIoCRegister::RegisterType<TGlobalVariablesNamespaceManager>(TLifetime::Singleton);
}

}  // namespace Orvane
