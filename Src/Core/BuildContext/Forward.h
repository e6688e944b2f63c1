#pragma once

namespace Orvane {

class TPMHalyardContext;
using IHalyardContext = TPMHalyardContext;

}  // namespace Orvane
