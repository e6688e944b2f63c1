#pragma once

#include "Core/VarLens/Descriptor.h"
#include "Core/VarLens/ReferableObjects.h"

namespace Orvane {

Ref<TBaseDescriptor> DescribeProject(const Ref<IReferableProject>& project);
Ref<TBaseDescriptor> DescribePropertySet(const Ref<IReferablePropertySet>& propertySet);
Ref<TBaseDescriptor> DescribeFileSet(const Ref<IReferableFileSet>& fileSet);
Ref<TBaseDescriptor> DescribeTriggerFiles(const Ref<IReferableTriggerFiles>& triggerFiles);

}  // namespace Orvane
