#include "Core/Project/StoredProperties.h"

#include "Core/Utils/Values/PropertyText.h"

#include <cstdio>

namespace Orvane {
namespace {

Text EncipherStoredText(const Property& property, const Text& text, TCryptoAlgorithm algorithm) {
  return property.EncryptionKey().empty()
             ? TCryptoUtils::EncryptString(algorithm, text)
             : TCryptoUtils::EncryptStringWithKey(algorithm, text, property.EncryptionKey());
}

// Each with a line break behind it, so that empty ones at the end count too.
Text StoredLines(const TObject& object, const Property& property) {
  Text text;
  if (auto strings = Cast<TStrings>(property.GetValue(object).ToObject()))
    for (auto& item : *strings) text.append(item.String).append(CrLf);
  return text;
}

bool IsEnciphered(const Property& property) {  // only texts are
  return property.IsEncrypted() && property.Kind() == TypeKind::String;
}

Text DecipherStoredText(const Property& property, const Text& text, TCryptoAlgorithm algorithm) {
  const Text& key = property.EncryptionKey();
  if (key.empty()) return TCryptoUtils::DecryptString(algorithm, text);
  try {
    return TCryptoUtils::DecryptStringWithKey(algorithm, text, key);
  } catch (const ECryptoError&) {
    // Values with a key of their own may be older than the project's choice of an algorithm.
    return TCryptoUtils::DecryptStringWithKey(TCryptoAlgorithm::Blowfish, text, key);
  }
}

template <class Work>
void SetOrReport(TSerializableObject& object, const Property& property, TextView text, Work set) {
  try {
    set();
  } catch (const ECryptoError&) {
    TStoredProject::KeepUnreadSecret(&object, property.Name(), text);
  } catch (const Exception& error) {
    std::puts(error.what());
  }
}

}  // namespace

std::optional<Text> GetStoredText(const TSerializableObject& object, const Property& property,
                                  const TStoredProject& project) {
  Text unread = project.GetUnreadSecret(object, property.Name());
  if (!unread.empty() && property.GetText(object).empty()) return unread;
  if (property.Kind() == TypeKind::Variant || !property.MustStore(object)) return {};
  const Text text = project.WithIDsOfFile(GetPlainText(object, property));
  return IsEnciphered(property) ? EncipherStoredText(property, text, project.GetCryptoAlgorithm()) : text;
}

Text GetPlainText(const TObject& object, const Property& property) {
  if (property.Kind() == TypeKind::Class) return StoredLines(object, property);
  Text text = property.GetText(object);
  return IsBoolType(property.Type()) ? LowerAscii(text) : text;
}

const Property* FindStoredProperty(const TObject& object, TextView name) {
  const Property* property = object.GetClass().FindProperty(name);
  return property && property->IsPublished() && property->CanWrite() ? property : nullptr;
}

void SetStoredText(TSerializableObject& object, const Property& property, TextView text) {
  SetOrReport(object, property, text, [&] { property.SetText(object, text); });
}

void SetStoredText(TSerializableObject& object, const Property& property, const Text& text,
                   TCryptoAlgorithm algorithm) {
  SetOrReport(object, property, text, [&] {
    property.SetText(object, IsEnciphered(property) ? DecipherStoredText(property, text, algorithm) : text);
  });
}

}  // namespace Orvane
