#include "Core/Serialization/ObjectCopier.h"

#include "Core/Serialization/CustomProperties.h"
#include "Core/Serialization/SerializationRegistry.h"

namespace Orvane {
namespace {

// Objects that a property leads to are filled, as by a reader: a copy shares none with its source.
void CopyProperty(const Property& property, const TObject& source, TObject& copy) {
  if (property.Kind() == TypeKind::Class) property.SetText(copy, property.GetText(source));
  else property.SetValue(copy, property.GetValue(source));
}

class CustomPropertyCopier : public ICustomPropertyWriter {
public:
  explicit CustomPropertyCopier(ICustomPropertyObject& copy) : FCopy(copy) {}
  void WriteProperty(const Text& name, TCustomPropType, const Text& value, bool) override {
    FCopy.UpdateProperty(name, value);
  }

private:
  ICustomPropertyObject& FCopy;
};

}  // namespace

void CopyProperties(const TObject& source, TObject& copy) {
  for (const Property* property : source.GetClass().Properties())
    if (property->MustStore(source) || (property->IsStoredIfForced() && property->CanWrite()))
      CopyProperty(*property, source, copy);
}

Ref<TSerializableObject> CopyObject(TSerializableObject& object, const Ref<TSerializableObject>& root,
                                    const std::function<bool(const TSerializableObject&)>& includes) {
  Ref<TSerializableObject> source = object.GetImplementation();
  auto copy = Cast<TSerializableObject>(source->GetClass().Create());
  copy->SetObjectStates({TObjectState::osReading});
  copy->SetRootObject(root);
  copy->SetObjectID(source->GetObjectID());
  copy->KeepUnusedContentOf(*source);

  const auto custom = Cast<ICustomPropertyObject>(source);
  // Data chooses the type of some, and the name is all that is known of a type that is missing.
  if (custom) copy->SetSerializeAs(GetSerializeName(*source));
  // Secrets are enciphered on the way, as the project of the source says.
  if (source->EnciphersForRoot()) copy->SetRootObject(source->GetRootObject());
  CopyProperties(*source, *copy);
  if (custom) {
    copy->SetRootObject(source->GetRootObject());
    CustomPropertyCopier copier(*Cast<ICustomPropertyObject>(copy));
    custom->WriteProperties(copier);
  }
  copy->SetRootObject(root);
  source->GetChildren([&](const Ref<TSerializableObject>& child) {
    if (!includes || includes(*child)) copy->AddChildObject(CopyObject(*child, root, includes));
  });

  copy->Loaded();
  copy->SetObjectStates({});
  return copy;
}

}  // namespace Orvane
