/*
 * Makes the kinds of project objects known to the container, the serialization, the type
 * registries and the scripting. The container comes first, because the later steps resolve the
 * property set registry from it.
 */
#include "Core/ProjectObjects/RegisterProjectObjectTypes.h"

#include "Core/ProjectObjects/ListObject.h"
#include "Core/ProjectObjects/ProjectObjectDesignService.h"
#include "Core/ProjectObjects/PropertySetTypeRegistry.h"
#include "Core/ProjectObjects/VersionPropertySets.h"
#include "Core/ProjectObjects/XMLObject.h"
#include "Core/Utils/CoreIoC.h"

namespace Orvane {
namespace {

// Enters each class twice: for loading and saving, and as a type that can be created by its title.
// The order of the arguments is the order in which GetPropertySetTypes lists them.
template <class... T> void RegisterPropertySets() {
  TSerializationRegistry::RegisterClasses<T...>();
  (PropertySetTypeRegistry()->RegisterPropertySetClass(ClassInfo::Of<T>()), ...);
}

}  // namespace

void RegisterProjectObjectTypes() {
  TCoreIoCRegister::RegisterType<TPMPropertySetTypeRegistry>(TLifetime::Singleton);
  TCoreIoCRegister::RegisterType<TPropertySetDesignService>(TLifetime::Singleton);
  // Registered for serialization only, since it is no type by itself; packages add the types that
  // use it.
  TSerializationRegistry::RegisterClass<TPMCustomPropertySetObject>();
  RegisterPropertySets<TPMWin32VersionNumberPropertySetObject, TPMWin32VersionInfoPropertySet,
                       TPMDotNetVersionNumberPropertySetObject, TPMDotNetVersionInfoPropertySetObject>();
  TSerializationRegistry::RegisterClass<TPMXMLObject>();
  TSerializationRegistry::RegisterClass<TPMListObject>();
  TXMLObjectTypeRegistry::RegisterXMLObjectClass(ClassInfo::Of<TPMXMLObject>());
  DescribeClasses<TPMProjectObjectList, TPMProjectObjectServiceImpl, TPMProjectObjectDesignServiceImpl,
                  TPMPropertySetList, TPMPropertySetServiceImpl, TPropertySetDesignService>();
}

}  // namespace Orvane
