#pragma once

namespace Orvane {

class TPMHalyardContext;

}  // namespace Orvane
