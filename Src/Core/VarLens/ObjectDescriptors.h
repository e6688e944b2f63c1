#pragma once

#include "Core/VarLens/Descriptor.h"
#include "Core/VarLens/ReferableObjects.h"

namespace Orvane {

Ref<IDescriptor> DescribeProject(const Ref<IReferableProject>& project);
Ref<IDescriptor> DescribePropertySet(const Ref<IReferablePropertySet>& propertySet);
Ref<IDescriptor> DescribeFileSet(const Ref<IReferableFileSet>& fileSet);
Ref<IDescriptor> DescribeTriggerFiles(const Ref<IReferableTriggerFiles>& triggerFiles);

}  // namespace Orvane
