#pragma once

#include "Runtime/Exceptions.h"
#include "Runtime/Module.h"
#include "Runtime/NameMap.h"
#include "Runtime/Object.h"

#include <mutex>

namespace Orvane {

// A failure of managed code, or of loading it.
class ECLRException : public Exception { using Exception::Exception; };

// A shared object with classes that are made by their names. It exports one function, which leaves `instance`
// alone when there is no such class:
//
//   extern "C" void CreateManagedInstance(Orvane::TextView typeName, Orvane::Ref<Orvane::TObject>& instance);
class TManagedAssembly : public TObject {
public:
  explicit TManagedAssembly(const Text& path);
  Ref<TObject> CreateInstance(TextView typeName) const;  // ignoring case; null when there is no such class

private:
  using TCreate = void(TextView typeName, Ref<TObject>& instance);
  const TModule FModule;
  TCreate* const FCreate;
};

// Where assemblies are loaded from. What was loaded stays in memory, but a new domain looks for its files anew.
class TAppDomain : public TObject {
public:
  void AppendPrivatePath(const Text& folder);  // searched after the folders of the engine
  bool HasAssembly(TextView name) const { return !FindFile(name).empty(); }
  Ref<TManagedAssembly> LoadAssembly(const Text& name);  // raises ECLRException when there is none

private:
  Text FindFile(TextView name) const;

  mutable std::mutex FLock;  // guards the folders
  std::vector<Text> FFolders;
};

// The managed runtime of the process. It starts once; after its end it can't start again.
class TOVCLRHost {
public:
  bool GetIsStarted() const { return FState == TState::Started; }
  bool GetCanStart() const { return FState != TState::Stopped; }
  bool Start();  // false when it has started already, or can't
  void Stop();

  Ref<TAppDomain> GetDefaultDomain();  // these two raise unless it is started
  Ref<TAppDomain> CreateDomain();

private:
  void CheckIsStarted() const;

  enum class TState { New, Started, Stopped };
  std::atomic<TState> FState = TState::New;
  std::mutex FLock;  // guards the domain
  Ref<TAppDomain> FDefaultDomain;
};

TOVCLRHost& CLRHost();  // the one of the process

}  // namespace Orvane
