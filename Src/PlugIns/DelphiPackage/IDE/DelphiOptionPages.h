#pragma once

namespace Orvane::Delphi {

void RegisterDelphiOptionPages();

}  // namespace Orvane::Delphi
