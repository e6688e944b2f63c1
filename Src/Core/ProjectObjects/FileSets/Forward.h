#pragma once

namespace Orvane {

class TPMFileSetDesignServices;
class TPMFileSetFilter;
class TPMFileSetFilterList;
class TPMFileSetFilterRegistry;
class TPMFileSetList;
class TPMFileSetListImpl;
class TPMFileSetObject;
class TPMFileSetPattern;
class TPMFileSetPatternList;
class TPMFileSetServiceImpl;
class TPMFileSetWrapperImpl;

using IPMFileSet = TPMFileSetObject;
using IPMFileSetDesignServices = TPMFileSetDesignServices;
using IPMFileSetFilter = TPMFileSetFilter;
using IPMFileSetFilterList = TPMFileSetFilterList;
using IPMFileSetFilterRegistry = TPMFileSetFilterRegistry;
using IPMFileSetList = TPMFileSetList;
using IPMFileSetPattern = TPMFileSetPattern;
using IPMFileSetPatternList = TPMFileSetPatternList;

// What scripts and package-defined actions get.
using IFileSet = TPMFileSetWrapperImpl;
using IFileSetList = TPMFileSetListImpl;
using IFileSetService = TPMFileSetServiceImpl;

}  // namespace Orvane
