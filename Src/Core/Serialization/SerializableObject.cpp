/*
 * Gives stored objects their IDs, the root of their tree, and a place for what a file holds but
 * the object can't use. Copies may share this unused content, so it isn't altered in place: a
 * method that changes it builds a new TUnusedContent and then points FUnused to that.
 */
#include "Core/Serialization/SerializableObject.h"

#include "Runtime/NameSearch.h"

#include <mutex>

namespace Orvane {

void TSerializableObject::Describe(ClassBuilder<TSerializableObject>& c) {
  c.StoredAs(u"tserializableobject");
}

void TSerializableObject::CreateEx(const Ref<TSerializableObject>&, TextView originalClass) {
  FOriginalClass = originalClass;
}

// People write what is to be done, and forget the property that turns it on.
void TSerializableObject::TellMistakes(const TTellMistake& tell) const {
  if (MayHoldLeftovers()) return;
  // Each line has the form "property=needed". It is a mistake when the needed property still has
  // the value of a fresh object while the first one has been changed.
  for (const Text& pair : GetClass().Lines(ClassLines::Needs)) {
    const size_t equals = pair.find(u'=');
    const Property& property = GetClass().PropertyNamed(TextView(pair).substr(0, equals));
    const Property& needed = GetClass().PropertyNamed(TextView(pair).substr(equals + 1));
    if (needed.EqualsFresh(*this) && !property.EqualsFresh(*this))
      tell(Concat({property.Name(), u" does nothing while ", needed.Name(), u" is ", needed.GetText(*this)}));
  }
}

void TSerializableObject::SetTreeRoot(const Ref<TSerializableObject>& root) {
  SetRootObject(root);
  GetChildren([&](const Ref<TSerializableObject>& child) { child->SetTreeRoot(root); });
}

void TSerializableObject::MakeID() const {
  static std::mutex lock;  // several threads may be the first to ask
  std::lock_guard guard(lock);
  // Another thread may have made the ID while this one waited for the lock; a second one would
  // replace an ID already given out.
  if (FHasId.load(std::memory_order_relaxed)) return;
  FId = NewGUIDString();
  // Set after FId and with release, so that a thread that sees true in HasObjectID also sees the
  // finished text.
  FHasId.store(true, std::memory_order_release);
}

void TSerializableObject::ResetID() {
  // The qualified name passes by overrides of SetObjectID, while the children are reached through
  // the virtual ResetID.
  TSerializableObject::SetObjectID(NewGUIDString());
  GetChildren([](const Ref<TSerializableObject>& child) { child->ResetID(); });
}

void TSerializableObject::ResetAllIDs() {
  TSerializableObject::SetObjectID(NewGUIDString());
  GetChildren([](const Ref<TSerializableObject>& child) { child->ResetAllIDs(); });
}

void TSerializableObject::RestoreID() {
  GetChildren([](const Ref<TSerializableObject>& child) { child->RestoreID(); });
}

// ---- What files say in vain ----

const TUnusedContent& TSerializableObject::GetUnusedContent() const {
  static const TUnusedContent none;
  return FUnused ? *FUnused : none;
}

const Text* TSerializableObject::FindUnusedText(TextView property, TextView present) const {
  const TUnusedText* text = FindNamed(GetUnusedContent().Texts, property, &TUnusedText::Name);
  // Once the property has another text than the one noted in Instead, the stored text is out of
  // date and null is returned. The pointer leads into FUnused, so it mustn't be held across a
  // change of the content.
  return text && text->Instead == present ? &text->Stored : nullptr;
}

void TSerializableObject::KeepUnusedText(const TUnusedText& text) {
  auto changed = std::make_shared<TUnusedContent>(GetUnusedContent());
  if (auto* earlier = FindNamed(changed->Texts, text.Name, &TUnusedText::Name)) *earlier = text;
  else changed->Texts.push_back(text);
  FUnused = std::move(changed);
}

std::vector<TUnusedText> TSerializableObject::TakeUnusedTexts(TextView prefix) {
  std::vector<TUnusedText> taken;
  if (!FUnused) return taken;
  // Works on a copy, as another object may hold the same content and must keep its texts.
  auto changed = std::make_shared<TUnusedContent>(*FUnused);
  std::erase_if(changed->Texts, [&](auto& text) {
    const bool isWanted = StartsText(text.Name, prefix);
    if (isWanted) taken.push_back(text);
    return isWanted;
  });
  FUnused = std::move(changed);
  return taken;
}

void TSerializableObject::KeepUnusedObject(const Ref<TSerializableObject>& object) {
  auto changed = std::make_shared<TUnusedContent>(GetUnusedContent());
  changed->Objects.push_back(object);
  FUnused = std::move(changed);
}

void TSerializableObject::KeepUnusedContentOf(const TSerializableObject& other) {
  // With nothing of its own the object just shares the other's content. Otherwise both are merged:
  // a text of the other replaces one of the same name, and its objects are added.
  if (!FUnused) FUnused = other.FUnused;
  else if (other.FUnused) {
    for (auto& text : other.FUnused->Texts) KeepUnusedText(text);
    for (auto& object : other.FUnused->Objects) KeepUnusedObject(object);
  }
}

}  // namespace Orvane
