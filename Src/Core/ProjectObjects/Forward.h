#pragma once

namespace Orvane {

class IPMActionInternal;
class IProjectObjectsOwner;
class TPMProjectObjectDesignServiceImpl;
class TPMProjectObjectList;
class TPMProjectObjectServiceImpl;
class TProjectObject;

using IPMProjectObjectListPrvIntf = TPMProjectObjectList;
using IProjectObject = TProjectObject;
using IProjectObjectDesignService = TPMProjectObjectDesignServiceImpl;
using IProjectObjectList = TPMProjectObjectList;
using IProjectObjectService = TPMProjectObjectServiceImpl;

}  // namespace Orvane
