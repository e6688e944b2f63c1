#pragma once

namespace Orvane {

// What a host calls on its main thread, once each: before it uses the engine, and when it is through with it.
// Nothing starts a second time.
void InitCore();
void ShutDownCore();

}  // namespace Orvane
