#include "Core/Actions/Packages/PackageExports.h"
#include "Runtime/Exceptions.h"

void PMRegister(const Orvane::TPackageLoadContext&) { throw Orvane::Exception(u"The tools are missing"); }
