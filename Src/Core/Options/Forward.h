#pragma once

namespace Orvane {

class TOptionsService;

class TPMOptionsObject;

class TPMOptionsStore;

}  // namespace Orvane
