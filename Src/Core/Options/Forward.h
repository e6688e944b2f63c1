#pragma once

namespace Orvane {

class TOptionsService;
using IOptionsService = TOptionsService;
using ICustomOptionsService = TOptionsService;
using IPMOptionsDef = TOptionsService;
using IPMOptionsList = TOptionsService;

class TPMOptionsObject;
using IPMOptionsObject = TPMOptionsObject;

class TPMOptionsStore;
using IPMOptionStore = TPMOptionsStore;
using IPMOptionsReader = TPMOptionsStore;
using IPMOptionsWriter = TPMOptionsStore;

}  // namespace Orvane
