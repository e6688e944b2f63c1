#pragma once

#include "Runtime/ClassInfo.h"

namespace Orvane {

// What scripts can do with the objects of a class, for the people who write them: a declaration of the class with
// its methods and published properties.
Text DescribeForScripts(const ClassInfo& type);

}  // namespace Orvane
