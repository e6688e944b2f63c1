#pragma once

#include "Runtime/Exceptions.h"
#include "Runtime/Object.h"
#include "Runtime/TypeName.h"

namespace Orvane {

class EIoCException : public Exception { using Exception::Exception; };
class EIoCResolutionException : public EIoCException { using EIoCException::EIoCException; };

enum class TLifetime {
  Transient,  // each resolution makes a new object
  Singleton   // all share one, made when it is first asked for
};

// The services of the process, and the objects that can be had without naming their class:
//
//   TCoreIoCRegister::RegisterType<TOptionsService>(TLifetime::Singleton);
//   TCoreIoC::Resolve<TOptionsService>()->…
//
// An interface is known by the name of its type, so that plug-ins find what the engine has registered.
class TCoreIoCRegister {
public:
  // Raises when the interface already has a service of that name.
  template <class I, std::derived_from<I> T = I>
  static void RegisterType(TLifetime lifetime = TLifetime::Transient, TextView name = {}) {
    Register(TypeName(typeid(I)), name, lifetime, [] { return Ref<TObject>(Make<T>()); });
  }

private:
  static void Register(const Text& interface, TextView name, TLifetime lifetime, Ref<TObject> (*create)());
};

class TCoreIoC {
public:
  // Never null: it raises EIoCResolutionException for an interface that isn't registered.
  template <class I> static Ref<I> Resolve(TextView name = {}) {
    Ref<I> found = Cast<I>(ResolveObject(NameOf<I>(), name));
    if (!found) RaiseNotImplemented(NameOf<I>());
    return found;
  }
  // Lets go of the shared object; the next resolution makes a new one. Those who hold the old one keep it.
  template <class I> static void ReleaseInstance() { Release(NameOf<I>()); }
  // Forgets all registrations, the latest first, with their shared objects.
  static void ReleaseSingletons();

private:
  template <class I> static const Text& NameOf() {
    static const Text name = TypeName(typeid(I));
    return name;
  }
  static Ref<TObject> ResolveObject(const Text& interface, TextView name);
  static void Release(const Text& interface);
  [[noreturn]] static void RaiseNotImplemented(const Text& interface);
};

}  // namespace Orvane
