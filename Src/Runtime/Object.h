#pragma once

#include <atomic>
#include <concepts>
#include <cstdint>
#include <type_traits>
#include <typeinfo>
#include <utility>

namespace Orvane {

class ClassInfo;
class Monitor;
class TObject;
template <class T> class Ref;
template <class T> class WeakRef;

// The counts of one object. It outlives the object for as long as weak references to it are left, so that these
// need no lock and never touch freed memory.
class RefBlock {
public:
  explicit RefBlock(TObject* object) : FObject(object) {}

  void AddRef() { FCount.fetch_add(1, std::memory_order_relaxed); }
  void Release() {
    if (FCount.fetch_sub(1, std::memory_order_acq_rel) == 1) DestroyObject();
  }
  bool TryAddRef();  // fails once the last reference is gone

  void AddWeak() { FWeak.fetch_add(1, std::memory_order_relaxed); }
  void ReleaseWeak() {
    if (FWeak.fetch_sub(1, std::memory_order_acq_rel) == 1) delete this;
  }

  bool IsAlive() const { return FCount.load(std::memory_order_acquire) > 0; }
  int32_t Count() const { return FCount.load(std::memory_order_acquire) & ~Destroying; }

private:
  friend class TObject;
  // Set for good before an object's end begins: references that are taken and given back on the way then never
  // bring the count to 0 a second time.
  static constexpr int32_t Destroying = INT32_MIN;

  ~RefBlock();
  void DestroyObject() noexcept;

  std::atomic<int32_t> FCount{1};  // the first is the maker's
  std::atomic<int32_t> FWeak{1};   // the first is the object's
  std::atomic<Monitor*> FMonitor{nullptr};
  TObject* FObject;
};

// The root of everything that is handed out as a counted reference. `Make` alone makes such objects; an object
// that is a member of another is reached by references that hold the whole: Ref<TStrings>(&action.FFiles, action).
class TObject {
public:
  TObject() : FBlock(new RefBlock(this)) {}
  TObject(const TObject&) = delete;
  TObject& operator=(const TObject&) = delete;
  virtual ~TObject();

  // What a constructor would do if it could call overrides; each override calls the inherited one first.
  virtual void AfterConstruction() {}
  // Called before the destructors: weak references are dead by then, but the object is still whole. It must
  // not throw.
  virtual void BeforeDestruction() {}

  // Answers in this object's place for interfaces that it hasn't itself.
  virtual Ref<TObject> Delegate() const;

  int32_t GetRefCount() const { return FBlock->Count(); }
  RefBlock* Block() const { return FBlock; }

  // The object's own re-entrant lock, made when it is first asked for (see Threads.h).
  Monitor& GetMonitor() const;

  // How the object's class describes itself; raises for a class that does not.
  const ClassInfo& GetClass() const;

private:
  friend class ClassInfo;

  RefBlock* FBlock;
  mutable std::atomic<const ClassInfo*> FClass{nullptr};
};

[[noreturn]] void RaiseNullReference(const std::type_info& type);

namespace Detail {
RefBlock* BlockOf(const TObject* object);
template <class T> RefBlock* BlockOfAny(T* object) {
  if constexpr (std::is_convertible_v<T*, const TObject*>) return object->Block();
  else return BlockOf(dynamic_cast<const TObject*>(object));  // an interface, whose object has the counts
}
struct Adopt {};
}  // namespace Detail

// A counted reference. `T` may still be incomplete where the reference is only declared, copied or dropped.
template <class T>
class Ref {
public:
  using element_type = T;

  Ref() = default;
  Ref(std::nullptr_t) {}
  Ref(T* object) : FObject(object), FBlock(object ? Detail::BlockOfAny(object) : nullptr) { AddRef(); }
  Ref(T* part, const TObject& whole) : FObject(part), FBlock(whole.Block()) { AddRef(); }
  Ref(const Ref& other) : FObject(other.FObject), FBlock(other.FBlock) { AddRef(); }
  Ref(Ref&& other) noexcept : FObject(other.FObject), FBlock(other.FBlock) { other.Forget(); }
  template <class U> requires std::convertible_to<U*, T*>
  Ref(const Ref<U>& other) : FObject(other.FObject), FBlock(other.FBlock) { AddRef(); }
  template <class U> requires std::convertible_to<U*, T*>
  Ref(Ref<U>&& other) noexcept : FObject(other.FObject), FBlock(other.FBlock) { other.Forget(); }
  Ref(T* object, RefBlock* block, Detail::Adopt) : FObject(object), FBlock(block) {}
  ~Ref() {
    if (FBlock) FBlock->Release();
  }
  Ref& operator=(Ref other) noexcept {
    std::swap(FObject, other.FObject);
    std::swap(FBlock, other.FBlock);
    return *this;
  }

  T* operator->() const {
    if (!FObject) RaiseNullReference(typeid(T));
    return FObject;
  }
  T& operator*() const { return *operator->(); }
  T* Get() const { return FObject; }
  explicit operator bool() const { return FObject != nullptr; }

  template <class U> bool operator==(const Ref<U>& other) const { return FObject == other.Get(); }
  bool operator==(const T* other) const { return FObject == other; }
  bool operator==(std::nullptr_t) const { return !FObject; }

private:
  template <class U> friend class Ref;
  template <class U> friend class WeakRef;
  template <class I, class U> friend Ref<I> Cast(const Ref<U>& object);

  void AddRef() {
    if (FBlock) FBlock->AddRef();
  }
  void Forget() {
    FObject = nullptr;
    FBlock = nullptr;
  }

  T* FObject = nullptr;
  RefBlock* FBlock = nullptr;
};

// A reference up the tree, or to anything whose life isn't ours. It may be asked from any thread.
template <class T>
class WeakRef {
public:
  WeakRef() = default;
  WeakRef(std::nullptr_t) {}
  WeakRef(const Ref<T>& object) : FObject(object.FObject), FBlock(object.FBlock) { AddWeak(); }
  template <class U> requires std::convertible_to<U*, T*>
  WeakRef(const Ref<U>& object) : FObject(object.FObject), FBlock(object.FBlock) { AddWeak(); }
  WeakRef(T* object) : FObject(object), FBlock(object ? Detail::BlockOfAny(object) : nullptr) { AddWeak(); }
  WeakRef(const WeakRef& other) : FObject(other.FObject), FBlock(other.FBlock) { AddWeak(); }
  WeakRef(WeakRef&& other) noexcept
      : FObject(std::exchange(other.FObject, nullptr)), FBlock(std::exchange(other.FBlock, nullptr)) {}
  ~WeakRef() {
    if (FBlock) FBlock->ReleaseWeak();
  }
  WeakRef& operator=(WeakRef other) noexcept {
    std::swap(FObject, other.FObject);
    std::swap(FBlock, other.FBlock);
    return *this;
  }

  bool IsAlive() const { return FBlock && FBlock->IsAlive(); }
  // The object, or nothing when it is gone.
  Ref<T> Data() const {
    return FBlock && FBlock->TryAddRef() ? Ref<T>(FObject, FBlock, Detail::Adopt{}) : Ref<T>();
  }

private:
  void AddWeak() {
    if (FBlock) FBlock->AddWeak();
  }

  T* FObject = nullptr;
  RefBlock* FBlock = nullptr;
};

template <class T, class... Arguments>
Ref<T> Make(Arguments&&... arguments) {
  T* object = new T(std::forward<Arguments>(arguments)...);
  Ref<T> made(object, object->Block(), Detail::Adopt{});
  static_cast<TObject*>(object)->AfterConstruction();
  return made;
}

// The same object as an `I`, or nothing.
template <class I, class T>
Ref<I> Cast(const Ref<T>& object) {
  I* found = dynamic_cast<I*>(object.Get());
  if (!found) return nullptr;
  object.FBlock->AddRef();
  return Ref<I>(found, object.FBlock, Detail::Adopt{});
}

// The object as an `I`, or what answers for it as one, or nothing.
template <class I, class T>
Ref<I> Supports(const Ref<T>& object) {
  if (Ref<I> found = Cast<I>(object)) return found;
  Ref<TObject> whole = Cast<TObject>(object);
  Ref<TObject> delegate = whole ? whole->Delegate() : nullptr;
  return delegate ? Supports<I>(delegate) : nullptr;
}
template <class I, class T> requires std::derived_from<T, TObject>
Ref<I> Supports(T* object) {
  return Supports<I>(Ref<T>(object));
}

// Ends an object at a moment of the caller's choice. It raises, and leaves all as it was, while others hold it.
void Destroy(Ref<TObject>&& object);

}  // namespace Orvane
