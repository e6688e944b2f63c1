#include "Core/CustomActions/RegisterCustomActionTypes.h"

#include "Core/CustomActions/CustomActionServices.h"
#include "Core/Utils/CoreIoC.h"

namespace Orvane {

void RegisterCustomActionTypes() {
  TCoreIoCRegister::RegisterType<TPMCustomActionServices>(TLifetime::Singleton);
}

}  // namespace Orvane
