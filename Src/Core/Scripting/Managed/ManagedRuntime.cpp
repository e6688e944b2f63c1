#include "Core/Scripting/Managed/ManagedRuntime.h"

#include "Runtime/FileSystem.h"
#include "Runtime/KnownFolders.h"
#include "Runtime/Path.h"

namespace Orvane {

TManagedAssembly::TManagedAssembly(const Text& path)
    : FModule(path), FCreate(FModule.Find<TCreate>("CreateManagedInstance")) {
  if (!FCreate) throw ECLRException(path + u" is not a managed assembly");
}

Ref<TObject> TManagedAssembly::CreateInstance(TextView typeName) const {
  Ref<TObject> instance;
  FCreate(typeName, instance);
  return instance;
}

// ---- Domains ----

void TAppDomain::AppendPrivatePath(const Text& folder) {
  std::lock_guard lock(FLock);
  FFolders.push_back(Path::Absolute(folder, KnownFolders::Application()));
}

Text TAppDomain::FindFile(TextView name) const {
  const Text file = Concat({name, u".dll"});
  if (const Text installed = KnownFolders::Installed(file); FileSystem::FileExists(installed)) return installed;
  std::lock_guard lock(FLock);
  for (auto& folder : FFolders)
    if (const Text path = Path::Join(folder, file); FileSystem::FileExists(path)) return path;
  return {};
}

Ref<TManagedAssembly> TAppDomain::LoadAssembly(const Text& name) {
  const Text path = FindFile(name.substr(0, name.find(u',')));  // behind it stand version and culture
  if (path.empty())
    throw ECLRException(
        Concat({u"File or assembly name ", name, u", or one of its dependencies, was not found."}));
  return Make<TManagedAssembly>(path);
}

// ---- The runtime ----

bool TOVCLRHost::Start() {
  TState expected = TState::New;
  return FState.compare_exchange_strong(expected, TState::Started);
}

void TOVCLRHost::Stop() {
  TState expected = TState::Started;
  FState.compare_exchange_strong(expected, TState::Stopped);
}

void TOVCLRHost::CheckIsStarted() const {
  if (!GetIsStarted()) throw Exception(u"CLR not loaded!");
}

Ref<TAppDomain> TOVCLRHost::GetDefaultDomain() {
  CheckIsStarted();
  std::lock_guard lock(FLock);
  if (!FDefaultDomain) FDefaultDomain = Make<TAppDomain>();
  return FDefaultDomain;
}

Ref<TAppDomain> TOVCLRHost::CreateDomain() {
  CheckIsStarted();
  return Make<TAppDomain>();
}

TOVCLRHost& CLRHost() {
  static auto& host = *new TOVCLRHost;
  return host;
}

}  // namespace Orvane
