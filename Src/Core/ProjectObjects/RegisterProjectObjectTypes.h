#pragma once

namespace Orvane {

void RegisterProjectObjectTypes();  // called once, when the engine starts

}  // namespace Orvane
