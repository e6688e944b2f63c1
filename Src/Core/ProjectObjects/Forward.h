#pragma once

namespace Orvane {

class IPMActionInternal;
class IProjectObjectsOwner;
class TPMProjectObjectDesignServiceImpl;
class TPMProjectObjectList;
class TPMProjectObjectServiceImpl;
class TPMPropertySetList;
class TPMPropertySetObject;
class TPMPropertySetServiceImpl;
class TPMPropertySetTypeRegistry;
class TProjectObject;
class TPropertySetDesignService;

using IPMProjectObjectListPrvIntf = TPMProjectObjectList;
using IPMPropertySetTypeRegistry = TPMPropertySetTypeRegistry;
using IProjectObject = TProjectObject;
using IProjectObjectDesignService = TPMProjectObjectDesignServiceImpl;
using IProjectObjectList = TPMProjectObjectList;
using IProjectObjectService = TPMProjectObjectServiceImpl;
using IPropertySet = TPMPropertySetObject;
using IPropertySetDesignService = TPropertySetDesignService;
using IPropertySetList = TPMPropertySetList;
using IPropertySetService = TPMPropertySetServiceImpl;

}  // namespace Orvane
