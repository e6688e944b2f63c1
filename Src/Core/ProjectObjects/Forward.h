#pragma once

namespace Orvane {

class IPMActionInternal;
class IProjectObjectsOwner;
class TPMFileSetServiceImpl;
class TPMProjectObjectDesignServiceImpl;
class TPMProjectObjectList;
class TPMProjectObjectServiceImpl;
class TPMPropertySetList;
class TPMPropertySetObject;
class TPMPropertySetServiceImpl;
class TPMPropertySetTypeRegistry;
class TProjectObject;
class TPropertySetDesignService;

}  // namespace Orvane
