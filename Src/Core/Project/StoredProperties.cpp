/*
 * Turns properties into the texts of a project file and back. TReadProperties gathers what a file
 * says of one object; SetTo then sorts it and passes each text to SetReadProperty, which treats it
 * as a custom, an enciphered or a plain property. Texts that a declared property refuses, or that
 * can't be deciphered, are left with TStoredProject, where GetStoredText finds them at the next
 * save. Complaints travel as texts, and an empty one means that all went well.
 */
#include "Core/Project/StoredProperties.h"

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
  // The lines "a" and "" give "a", a break and another break. A property without a string list
  // gives an empty text.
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
  // A failure of the second attempt, too, leaves this method, and SetEncipheredText then keeps the
  // text as an unread secret. Saving has no such fallback: it enciphers with the project's
  // algorithm, so an old value changes over once it has been read.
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
  // A date may be written as a number, such as 45000.5, which SetText takes; other texts have to
  // be parsed as a date.
  if (IsDate(property) && !TryDouble(text)) property.SetValue(object, TextToDateTime(text));
  else property.SetText(object, text);
}

Text KeepRefusedText(TSerializableObject& object, const Property& property, const Text& text,
                     TextView reason) {
  // In a new object the date may be the present time, which nobody has asked for.
  if (IsDate(property)) property.SetValue(object, TDateTime(0));
  // The last argument is what the property shows now, so the date must be reset before.
  // GetStoredText compares with it later to see whether the value has changed since.
  TStoredProject::KeepUnusedText(&object, property.Name(), text, property.GetText(object));
  return Concat({LowerAscii(property.Name()), u" of ", Shown(object), u" can't be \"", text, u"\": ", reason});
}

// The project keeps a property that the class doesn't have. There is no complaint about names from old files.
Text KeepUnknownProperty(TSerializableObject& object, TextView name, TextView text) {
  // A name that the object maps to another one is neither kept nor reported. For an object of
  // unknown class every name is unknown, so its texts are kept without a complaint.
  if (object.GetRenamedProperty(name) != name) return {};
  TStoredProject::KeepUnusedText(&object, name, text);
  return IsOfUnknownClass(object) ? Text() : Concat({Shown(object), u" has no property ", name});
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

bool IsCustomName(TextView name) { return StartsText(name, CustomPropertyPrefix); }

Text SetReadProperty(TSerializableObject& object, TextView name, const Text& value,
                     TCryptoAlgorithm algorithm) {
  TextView ownName = name;
  if (IsCustomName(name)) {
    ownName.remove_prefix(CustomPropertyPrefix.size());
    // An object without custom properties goes on below: the name without its prefix may still be
    // a published property. If not, the text is kept under the full name.
    if (auto* custom = dynamic_cast<ICustomPropertyObject*>(&object)) {
      const Text customName = LowerAscii(ownName);
      if (!custom->HasProperty(customName)) return KeepUnknownProperty(object, name, value);
      if (custom->UpdateProperty(customName, value)) return {};
      return Concat({name, u" of ", Shown(object), u" can't be \"", value, u"\""});
    }
  }
  const Property* property = FindStoredProperty(object, ownName);
  if (!property) return KeepUnknownProperty(object, name, value);
  return IsEnciphered(*property) ? SetEncipheredText(object, *property, value, algorithm)
                                 : SetStoredText(object, *property, value);
}

}  // namespace

bool IsOfUnknownClass(const TSerializableObject& object) {
  auto* placeholder = dynamic_cast<const IPlaceholder*>(&object);
  // Without a registered placeholder class, CreatePlaceholder makes a bare TSerializableObject.
  // Only that very class counts, not the classes derived from it.
  return placeholder ? placeholder->IsOfMissingType()
                     : &object.GetClass() == &ClassInfo::Of<TSerializableObject>();
}

std::optional<Text> GetStoredText(const TSerializableObject& object, const Property& property,
                                  const TStoredProject& project) {
  Text unread = project.GetUnreadSecret(object, property.Name());
  // The unread secret goes back as it was, still enciphered, for as long as the property is empty.
  // A value that somebody has set since takes its place.
  if (!unread.empty() && property.GetText(object).empty()) return unread;
  if (property.Kind() == TypeKind::Variant) return {};
  // If a number refused "abc" and stayed 0, "abc" is written while it still shows 0; once it shows
  // 5, the 5 is written. This stands before MustStore, which might leave out a value that is only
  // the default.
  for (auto& unused : project.GetUnusedTexts(object))
    if (SameText(unused.Name, property.Name()) && unused.Instead == property.GetText(object))
      return unused.Stored;
  if (!property.MustStore(object)) return {};
  // IDs are replaced in the plain text, as they can't be found once it is enciphered.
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
  // The check comes first, so that a wrong text never reaches the setter.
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

void TReadProperties::Add(int line, TextView name, Text text) {
  if (FRead.empty()) FRead.reserve(8);  // few objects have more
  FRead.push_back({line, Text(name), std::move(text)});
}

void TReadProperties::SetTo(TSerializableObject& object, TCryptoAlgorithm algorithm,
                            const std::function<void(int line, const Text& complaint)>& warn) {
  auto isBefore = [](const TRead& a, const TRead& b) {
    const bool isCustom = IsCustomName(a.Name);  // properties that packages define come last
    return isCustom == IsCustomName(b.Name) ? CompareText(a.Name, b.Name) < 0 : !isCustom;
  };
  // The sort must be stable: two entries of one name stay in file order, and the later one is set
  // last and wins. Properties that are already in order skip the sort.
  if (!std::ranges::is_sorted(FRead, isBefore)) std::ranges::stable_sort(FRead, isBefore);
  std::vector<std::pair<int, Text>> complaints;
  // Sorting has made equal names neighbours. A name that stands three times gives two complaints,
  // at the second and the third.
  for (size_t i = 1; i < FRead.size(); i++)
    if (SameText(FRead[i].Name, FRead[i - 1].Name))
      complaints.emplace_back(
          FRead[i].Line, Concat({Shown(object), u" has ", FRead[i].Name, u" twice: only this one counts"}));
  for (auto& [line, name, value] : FRead)
    if (Text complaint = SetReadProperty(object, name, value, algorithm); !complaint.empty())
      complaints.emplace_back(line, std::move(complaint));
  // The same collection can now take the properties that follow a child element.
  FRead.clear();
  // Complaints arose in the order of names; sorting the pairs puts them in the order of lines.
  std::ranges::sort(complaints);
  for (auto& [line, complaint] : complaints) warn(line, complaint);
}

void ForEachUnknownProperty(const TSerializableObject& object, const TStoredProject& project,
                            const std::function<void(const Text& name, const Text& text)>& proc) {
  // A text that a known property has refused is in this list, too. It is passed over here because
  // GetStoredText gives it, and it would be written twice.
  for (auto& unused : project.GetUnusedTexts(object))
    if (!FindStoredProperty(object, unused.Name)) proc(unused.Name, unused.Stored);
}

}  // namespace Orvane
