#include "Core/Options/RegisterOptionTypes.h"

#include "Core/Options/OptionsService.h"
#include "Core/Utils/CoreIoC.h"

namespace Orvane {

void RegisterOptionTypes() {
  TCoreIoCRegister::RegisterType<TOptionsService>(TLifetime::Singleton);
}

}  // namespace Orvane
