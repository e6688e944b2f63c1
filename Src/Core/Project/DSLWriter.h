#pragma once

#include "Core/Serialization/CustomProperties.h"
#include "Core/Serialization/StoredProject.h"

namespace Orvane {

// Writes a project in the text format.
class TDSLWriter : private ICustomPropertyWriter {
public:
  static Text Write(const Ref<TStoredProject>& project);

private:
  static constexpr size_t IndentStep = 2;

  explicit TDSLWriter(const TStoredProject& project) : FProject(project) {}
  void WriteProperty(const Text& name, TCustomPropType type, const Text& value, bool mustStore) override;

  void WriteObject(const Ref<TSerializableObject>& stored);
  void WriteProperties(const TSerializableObject& object);
  void WriteValue(TextView name, TextView value);
  void WriteScript(TextView name, TextView script);
  void WriteLine(std::initializer_list<TextView> parts);

  const TStoredProject& FProject;
  Text FText;
  size_t FIndent = 0;
};

}  // namespace Orvane
