#include "Core/Utils/CoreIoC.h"

#include "Runtime/Threads.h"

#include <algorithm>
#include <memory>
#include <vector>

namespace Orvane {
namespace {

struct ServiceRegistration {
  Text Interface, Name;
  TLifetime Lifetime;
  Ref<TObject> (*Create)();
  Monitor FirstUse;       // held while the shared object is made; that may ask for other services
  Ref<TObject> Instance;  // the shared object, guarded by the container's lock
};
using ServicePointer = std::shared_ptr<ServiceRegistration>;

class ServiceContainer {
public:
  ServicePointer Find(TextView interface, TextView name) {
    std::lock_guard lock(FLock);
    return FindLocked(interface, name);
  }
  bool Add(ServicePointer service) {  // false when there is one of that name
    std::lock_guard lock(FLock);
    if (FindLocked(service->Interface, service->Name)) return false;
    FServices.push_back(std::move(service));
    return true;
  }
  ServicePointer TakeLatest() {
    std::lock_guard lock(FLock);
    if (FServices.empty()) return nullptr;
    ServicePointer latest = std::move(FServices.back());
    FServices.pop_back();
    return latest;
  }
  Ref<TObject> InstanceOf(const ServiceRegistration& service) {
    std::lock_guard lock(FLock);
    return service.Instance;
  }
  // The object that was shared before.
  Ref<TObject> Share(ServiceRegistration& service, Ref<TObject> instance) {
    std::lock_guard lock(FLock);
    return std::exchange(service.Instance, std::move(instance));
  }

private:
  ServicePointer FindLocked(TextView interface, TextView name) const {
    auto found = std::ranges::find_if(FServices, [&](const ServicePointer& service) {
      return SameText(service->Interface, interface) && SameText(service->Name, name);
    });
    return found == FServices.end() ? nullptr : *found;
  }

  std::mutex FLock;  // guards all here, and is never held while an object is made or ends
  std::vector<ServicePointer> FServices;
};
ServiceContainer& IoCContainer() {
  static auto& container = *new ServiceContainer;
  return container;
}

ServicePointer FindRegistered(const Text& interface, TextView name) {
  if (ServicePointer service = IoCContainer().Find(interface, name)) return service;
  throw EIoCResolutionException(Concat({u"No implementation registered for type ", interface}));
}

}  // namespace

void TCoreIoCRegister::Register(const Text& interface, TextView name, TLifetime lifetime,
                                Ref<TObject> (*create)()) {
  if (!IoCContainer().Add(std::make_shared<ServiceRegistration>(interface, Text(name), lifetime, create)))
    throw EIoCException(Concat({u"An implementation for type ", interface, u" with name ", name,
                                u" is already registered with IoC"}));
}

Ref<TObject> TCoreIoC::ResolveObject(const Text& interface, TextView name) {
  ServicePointer service = FindRegistered(interface, name);
  if (service->Lifetime == TLifetime::Transient) return service->Create();
  if (auto instance = IoCContainer().InstanceOf(*service)) return instance;
  std::lock_guard creation(service->FirstUse);
  if (auto instance = IoCContainer().InstanceOf(*service)) return instance;  // another thread was quicker
  Ref<TObject> made = service->Create();
  IoCContainer().Share(*service, made);
  return made;
}

void TCoreIoC::Release(const Text& interface) {
  IoCContainer().Share(*FindRegistered(interface, {}), nullptr);
}

void TCoreIoC::ReleaseSingletons() {
  // One by one, so that a service may still use earlier ones while it ends.
  while (IoCContainer().TakeLatest()) {}
}

void TCoreIoC::RaiseNotImplemented(const Text& interface) {
  throw EIoCResolutionException(Concat(
      {u"The Implementation registered for type ", interface, u" does not actually implement ", interface}));
}

}  // namespace Orvane
