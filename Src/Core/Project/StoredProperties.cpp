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

template <class Work>
void ReportFailure(Work set) {
  try {
    set();
  } catch (const Exception& error) {
    std::puts(error.what());
  }
}

}  // namespace

std::optional<Text> GetStoredText(const TObject& object, const Property& property,
                                  TCryptoAlgorithm algorithm) {
  if (property.Kind() == TypeKind::Variant || !property.MustStore(object)) return {};
  Text text = GetPlainText(object, property);
  return IsEnciphered(property) ? EncipherStoredText(property, text, algorithm) : text;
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

void SetStoredText(TObject& object, const Property& property, TextView text) {
  ReportFailure([&] { property.SetText(object, text); });
}

void SetStoredText(TObject& object, const Property& property, const Text& text, TCryptoAlgorithm algorithm) {
  ReportFailure([&] {
    property.SetText(object, IsEnciphered(property) ? DecipherStoredText(property, text, algorithm) : text);
  });
}

bool IsEnciphered(const Property& property) {
  return property.IsEncrypted() && property.Kind() == TypeKind::String;
}

Text DecipherStoredText(const Property& property, const Text& text, TCryptoAlgorithm algorithm) {
  return property.EncryptionKey().empty()
             ? TCryptoUtils::DecryptString(algorithm, text)
             : TCryptoUtils::DecryptStringWithKey(algorithm, text, property.EncryptionKey());
}

}  // namespace Orvane
