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

}  // namespace Orvane
