/*
 * Takes an object from its creation by a reader to its place in the parent. CreateNamedObject
 * makes it, or a placeholder where the class is missing; the reader fills it, and then
 * AddReadObject offers it to the parent and sees by the reference count whether the parent took
 * it. WriteIfWhole serves the writers: the stream gets nothing until the whole content is there.
 */
#include "Core/Project/StoredObjects.h"

#include "Core/Actions/Action.h"
#include "Core/Actions/ActionScript.h"
#include "Core/Project/StoredProperties.h"
#include "Runtime/NameSearch.h"
#include "Runtime/Streams.h"

namespace Orvane {

Ref<TSerializableObject> CreateStoredObject(const ClassInfo& type, const Ref<TSerializableObject>& parent,
                                            const Ref<TSerializableObject>& root, TextView originalClass) {
  const Ref<TObject> made = type.Create();
  Ref<TSerializableObject> object = As<TSerializableObject>(*made);
  object->CreateEx(parent, originalClass);
  object->SetObjectStates({TObjectState::osReading});
  object->SetRootObject(root);
  return object;
}

Ref<TSerializableObject> CreateNamedObject(const TNamedClass& named, const Ref<TSerializableObject>& parent,
                                           const Ref<TStoredProject>& project, TextView place) {
  const ClassInfo* type = named.Class;
  if (!type) {
    const Text typeName = LowerAscii(named.Name);
    // The host may throw here, which ends the load. Only when the call returns is a placeholder
    // made.
    ReportClassNotFound(typeName, Concat({place, u"class : ", typeName, u" not registered"}));
    return CreatePlaceholder(named.Name, parent, project);
  }
  auto object = CreateStoredObject(*type, parent, project);
  // The object goes by the name in the file, which may differ from that of its class.
  object->SetSerializeAs(named.Name);
  return object;
}

Ref<TSerializableObject> CreatePlaceholder(TextView name, const Ref<TSerializableObject>& parent,
                                           const Ref<TSerializableObject>& root) {
  const ClassInfo* type = TSerializationRegistry::GetPlaceholder();
  // IsOfUnknownClass compares with exactly this fallback class, so the two have to change
  // together.
  auto object = CreateStoredObject(type ? *type : ClassInfo::Of<TSerializableObject>(), parent, root);
  object->SetSerializeAs(name);
  return object;
}

namespace {

// A list that only holds other objects, and has none.
bool IsEmptyContainer(const TSerializableObject& object) {
  const TUnusedContent& unused = object.GetUnusedContent();
  bool isEmpty = object.GetClass().Properties().empty() && unused.Texts.empty() && unused.Objects.empty();
  if (isEmpty) object.GetChildren([&](auto&) { isEmpty = false; });
  return isEmpty;
}

// Whether the parent has no use for an object: then only the reader refers to it. But the parent may have
// taken over the content of the object instead, into a child of its own.
bool IsLeftOut(const TSerializableObject& parent, const TSerializableObject& object) {
  // One reference is the reader's own; a second one means that the parent holds the object. A
  // caller that keeps another Ref would make every object look adopted. An empty container passes
  // as taken, since nothing is lost with it.
  if (object.GetRefCount() > 1 || IsEmptyContainer(object)) return false;
  Ref<TSerializableObject> heir;
  parent.GetChildren([&](const Ref<TSerializableObject>& child) {
    // Among several children of the same class the last one becomes the heir.
    if (&child->GetClass() == &object.GetClass()) heir = child;
  });
  if (heir) heir->KeepUnusedContentOf(object);
  return !heir;
}

// The complaint about a script that no event of its action runs.
Text ComplaintAboutEvent(const TPMAction& action, const TBuildScript& script) {
  const ClassInfo::TEvents events = action.GetEvents();
  const Text& name = script.GetName();
  if (SameText(name, u"Condition") || FindNamed(events, name, &ScriptEvent::Name)) return {};
  Text known = u"Condition";
  for (auto& event : events) known += u", " + event->Name;
  return Concat({GetSerializeName(action), u" has no event \"", name, u"\", only ", known});
}

}  // namespace

Text AddReadObject(TSerializableObject& parent, const Ref<TSerializableObject>& object,
                   const TNamedClass& named) {
  if (!named.Class && !Cast<IPlaceholder>(object)) return {};
  parent.AddChildObject(object);
  const bool isLeftOut = IsLeftOut(parent, *object);
  if (isLeftOut) parent.KeepUnusedObject(object);
  // The object is added or kept by now; the reader has already warned about the missing class, so
  // nothing more is said.
  if (!named.Class) return {};
  auto* script = As<TBuildScript>(*object);
  auto* action = script ? dynamic_cast<const TPMAction*>(&parent) : nullptr;
  const Text complaint =
      isLeftOut ? Concat({GetSerializeName(parent), u" can't have ", named.Name, u" in it"})
      : action  ? ComplaintAboutEvent(*action, *script)
                : Text();
  // Nobody knows what a parent of unknown class may hold, so there is no complaint about its
  // children.
  return complaint.empty() || IsOfUnknownClass(parent) ? Text() : complaint;
}

bool WriteIfWhole(TStream& stream, const std::function<Bytes()>& write) {
  Bytes content;
  try {
    content = write();
  } catch (const Exception&) {
    // This covers `write` alone: what WriteAll throws goes on to the caller.
    return false;
  }
  stream.WriteAll(content);
  return true;
}

}  // namespace Orvane
