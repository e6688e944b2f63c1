#include "Core/Project/StoredProperties.h"

#include "Core/Actions/Action.h"
#include "Core/Serialization/CustomProperties.h"
#include "Core/Serialization/SerializationRegistry.h"
#include "Core/Utils/Values/PropertyText.h"
#include "Runtime/Numbers.h"

#include <algorithm>

namespace Orvane {
namespace {

Text EncipherStoredText(const Property& property, const Text& text, TCryptoAlgorithm algorithm) {
  return property.EncryptionKey().empty()
             ? TCryptoUtils::EncryptString(algorithm, text)
             : TCryptoUtils::EncryptStringWithKey(algorithm, text, property.EncryptionKey());
}

// Each line with a line break behind it, so that empty lines at the end count, too.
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

Text Shown(const TSerializableObject& object) {
  const Text name = GetSerializeName(object);
  return name.empty() ? object.GetClass().Name() : name;
}

void SetWrittenText(TSerializableObject& object, const Property& property, const Text& text) {
  if (IsDate(property) && !TryDouble(text)) property.SetValue(object, TextToDateTime(text));
  else property.SetText(object, text);
}

Text KeepRefusedText(TSerializableObject& object, const Property& property, const Text& text,
                     TextView reason) {
  // In a new object the date may be the present time, which nobody has asked for.
  if (IsDate(property)) property.SetValue(object, TDateTime(0));
  object.KeepUnusedText({property.Name(), text, property.GetText(object)});
  return Concat({LowerAscii(property.Name()), u" of ", Shown(object), u" can't be \"", text, u"\": ", reason});
}

Text SetEncipheredText(TSerializableObject& object, const Property& property, const Text& text,
                       TCryptoAlgorithm algorithm) {
  try {
    return SetStoredText(object, property, DecipherStoredText(property, text, algorithm));
  } catch (const ECryptoError&) {
    TStoredProject::KeepUnreadSecret(&object, property.Name(), text);
    return {};
  }
}

// Actions that steer the run fail all the same.
Text ComplaintAboutIgnoring(const TSerializableObject& object, const Property& property) {
  if (property.Name() != u"IgnoreFailure" || !property.GetValue(object).ToBool()) return {};
  auto* action = dynamic_cast<const TPMAction*>(&object);
  if (!action || action->GetCanIgnoreFailure()) return {};
  return Concat({u"ignorefailure of ", Shown(object), u" does nothing: its failures always count"});
}

Text SetReadProperty(TSerializableObject& object, TextView name, bool isCustom, const Text& value,
                     TCryptoAlgorithm algorithm) {
  const TextView ownName = isCustom ? name.substr(CustomPropertyPrefix.size()) : name;
  if (isCustom && dynamic_cast<ICustomPropertyObject*>(&object)) return SetCustomText(object, ownName, value);
  const Property* property = FindStoredProperty(object, ownName);
  if (!property) property = FindStoredProperty(object, object.GetRenamedProperty(ownName));
  if (!property && SameText(name, u"ID")) {  // it was saved while its class was unknown
    object.SetObjectID(value);
    return {};
  }
  if (!property) return KeepUnknownProperty(object, name, value);
  if (IsEnciphered(*property)) return SetEncipheredText(object, *property, value, algorithm);
  const Text complaint = SetStoredText(object, *property, value);
  return complaint.empty() ? ComplaintAboutIgnoring(object, *property) : complaint;
}

}  // namespace

std::optional<Text> GetStoredText(const TSerializableObject& object, const Property& property,
                                  const TStoredProject& project) {
  if (!property.IsPublished() || !property.CanWrite()) return {};
  if (!object.GetUnusedContent().Texts.empty())
    if (const Text* unused = object.FindUnusedText(property.Name(), property.GetText(object))) return *unused;
  if (property.Kind() == TypeKind::Variant) return {};
  if (!property.MustStore(object)) return {};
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

Text SetStoredText(TSerializableObject& object, const Property& property, const Text& text) {
  if (const Text wanted = WhatItMustBe(property, text); !wanted.empty())
    return KeepRefusedText(object, property, text, u"it must be " + wanted);
  try {
    SetWrittenText(object, property, text);
  } catch (const ECryptoError&) {
    TStoredProject::KeepUnreadSecret(&object, property.Name(), text);
  } catch (const Exception& error) {
    return KeepRefusedText(object, property, text, error.Message());
  }
  return {};
}

Text SetCustomText(TSerializableObject& object, TextView name, const Text& text) {
  const Text storedName = Concat({CustomPropertyPrefix, name}), customName = LowerAscii(name);
  auto* custom = dynamic_cast<ICustomPropertyObject*>(&object);
  if (!custom || !custom->HasProperty(customName)) return KeepUnknownProperty(object, storedName, text);
  if (custom->UpdateProperty(customName, text)) return {};
  return Concat({storedName, u" of ", Shown(object), u" can't be \"", text, u"\""});
}

Text KeepUnknownProperty(TSerializableObject& object, TextView name, TextView text) {
  object.KeepUnusedText({Text(name), Text(text)});
  return IsOfUnknownClass(object) ? Text() : Concat({Shown(object), u" has no property ", name});
}

void TReadProperties::Add(int line, TextView name, Text text) {
  if (FRead.empty()) FRead.reserve(8);  // few objects have more
  FRead.push_back({line, name, StartsText(name, CustomPropertyPrefix), std::move(text)});
}

void TReadProperties::SetTo(TSerializableObject& object, TCryptoAlgorithm algorithm,
                            const std::function<void(int line, const Text& complaint)>& warn) {
  auto isBefore = [](const TRead& a, const TRead& b) {
    return a.IsCustom == b.IsCustom ? CompareText(a.Name, b.Name) < 0 : b.IsCustom;
  };
  if (!std::ranges::is_sorted(FRead, isBefore)) std::ranges::stable_sort(FRead, isBefore);
  std::vector<std::pair<int, Text>> complaints;
  for (size_t i = 1; i < FRead.size(); i++)
    if (SameText(FRead[i].Name, FRead[i - 1].Name))
      complaints.emplace_back(
          FRead[i].Line, Concat({Shown(object), u" has ", FRead[i].Name, u" twice: only this one counts"}));
  for (auto& [line, name, isCustom, value] : FRead)
    if (Text complaint = SetReadProperty(object, name, isCustom, value, algorithm); !complaint.empty())
      complaints.emplace_back(line, std::move(complaint));
  FRead.clear();
  std::ranges::sort(complaints);
  for (auto& [line, complaint] : complaints) warn(line, complaint);
}

void ForEachUnknownProperty(const TSerializableObject& object,
                            const std::function<void(const Text& name, const Text& text)>& proc) {
  auto* custom = dynamic_cast<const ICustomPropertyObject*>(&object);
  for (auto& unused : object.GetUnusedContent().Texts) {
    const bool isKnown = IsCustomName(unused.Name)
                             ? custom && custom->HasProperty(Text(WithoutCustomPrefix(unused.Name)))
                             : FindStoredProperty(object, unused.Name) != nullptr;
    if (!isKnown) proc(unused.Name, unused.Stored);
  }
}

}  // namespace Orvane
