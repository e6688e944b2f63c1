#pragma once

#include "Core/Serialization/Forward.h"
#include "Core/Serialization/UnusedContent.h"
#include "Runtime/ClassInfo.h"
#include "Runtime/Guid.h"

#include <atomic>
#include <functional>
#include <memory>

namespace Orvane {

enum class TObjectState { osReading, osWriting, osDestroying };
using TObjectStates = TSet<TObjectState>;

// A text property of this type holds a script, whose line breaks files must keep.
struct TScriptProperty : Text {
  using Text::Text;
};

using TSerializeChildProc = std::function<void(const Ref<TSerializableObject>& child)>;
using TTellMistake = std::function<void(const Text& mistake)>;

// The base of everything that is stored in files: it has an identity, children, and a root, such as its
// project. Its properties are those of its class description.
class TSerializableObject : public TObject {
public:
  static void Describe(ClassBuilder<TSerializableObject>& c);

  // Called by readers on an object just made, with its future parent. The class name is that in an old file;
  // present formats have none.
  virtual void CreateEx(const Ref<TSerializableObject>& parent, TextView originalClass);
  virtual void SetSerializeAs(TextView /*name*/) {}  // a reader has found it under this name

  virtual void GetChildren(const TSerializeChildProc&) const {}  // one call a child, in the order of the file
  virtual void AddChildObject(const Ref<TSerializableObject>& /*child*/) {}  // that a reader has read
  virtual void Loaded() {}  // when the object and its children are read
  // Settings that a run would pass over, or that contradict each other. Readers ask when the whole project is
  // there, and tell the answers with the line of the object.
  virtual void TellMistakes(const TTellMistake& tell) const;
  // Designers leave settings in files that somebody has turned off by a click. What they write has an ID.
  bool MayHoldLeftovers() const { return HasObjectID(); }

  // The object that is really stored: a proxy answers with the one that it stands for.
  virtual Ref<TSerializableObject> GetImplementation() { return this; }

  Ref<TSerializableObject> GetRootObject() const { return FRootObject.Data(); }
  void SetRootObject(const Ref<TSerializableObject>& root) { FRootObject = root; }
  void SetTreeRoot(const Ref<TSerializableObject>& root);  // of the whole subtree

  // Whether a property gives and takes secrets as the root says that they are enciphered.
  virtual bool EnciphersForRoot() const { return false; }

  TObjectStates GetObjectStates() const { return FObjectStates; }
  void SetObjectStates(TObjectStates states) { FObjectStates = states; }

  // New for each object, unless it is set. Most objects are never asked, and so it is made only when they are.
  const Text& GetObjectID() const {
    if (!HasObjectID()) MakeID();
    return FId;
  }
  bool HasObjectID() const { return FHasId.load(std::memory_order_acquire); }  // it was set or asked for
  virtual void SetObjectID(const Text& id) {
    FId = id;
    FHasId.store(true, std::memory_order_release);
  }
  virtual void ResetID();      // new IDs for the whole subtree
  virtual void ResetAllIDs();  // the same, also for what remembers an earlier ID
  virtual void RestoreID();    // brings earlier IDs back, where they are remembered

  // The present name of a property, for one that only old files hold.
  virtual Text GetRenamedProperty(TextView name) const { return GetClass().CurrentPropertyName(name); }

  const TUnusedContent& GetUnusedContent() const;
  // The text that the file has for a property, if that is still as it was when the file was read; or null.
  const Text* FindUnusedText(TextView property, TextView present) const;
  void KeepUnusedText(const TUnusedText& text);  // in the place of an earlier one for the property
  std::vector<TUnusedText> TakeUnusedTexts(TextView prefix);  // they are to be used now
  void KeepUnusedObject(const Ref<TSerializableObject>& object);
  void KeepUnusedContentOf(const TSerializableObject& other);

protected:
  Text FOriginalClass;

private:
  void MakeID() const;

  mutable Text FId;
  mutable std::atomic<bool> FHasId{false};
  WeakRef<TSerializableObject> FRootObject;
  TObjectStates FObjectStates;
  std::shared_ptr<const TUnusedContent> FUnused;  // null for nearly all objects; copies share it
};

}  // namespace Orvane
