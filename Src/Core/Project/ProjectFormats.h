#pragma once

#include "Core/Serialization/StoredProject.h"
#include "Core/Utils/HostHooks.h"
#include "Core/Utils/Types.h"
#include "Runtime/Encoding.h"

namespace Orvane {

class TStream;

// The text format, the XML format, and the XML of objects that older versions wrote.
enum class TProjectFileType { dsl, xml, ovxml };

// What an extension (in lower case, with its point) says of a file.
struct TProjectFileInfo {
  TProjectFileVersion Version = TProjectFileVersion::pfInvalid;
  TProjectFileType Type = TProjectFileType::ovxml;
  bool IsZipped = false;
};
TProjectFileInfo GetProjectVersion(TextView extension);

// Reads project files of one format and version. What can't be read raises.
class IProjectReader {
public:
  explicit IProjectReader(TProjectFileVersion version) : FVersion(version) {}
  virtual ~IProjectReader() = default;

  TProjectFileVersion GetProjectVersion() const { return FVersion; }
  // Whether the project has to be saved to be in the current format.
  bool GetIsModified() const { return FVersion < cCurrentProjectFileVersion; }

  virtual Ref<TStoredProject> LoadFromFile(TextView fileName);
  virtual Ref<TStoredProject> LoadFromStream(TStream& stream) = 0;  // from its position on
  virtual void SetFileName(TextView value) { FFileName = value; }  // for warnings

protected:
  // Does nothing for an empty text.
  void Warn(int line, TextView text) const;

private:
  TProjectFileVersion FVersion;
  Text FFileName;
};

// Writes projects in one format. After false or an error, nothing was written and an old file is as it was.
class IProjectWriter {
public:
  virtual ~IProjectWriter() = default;
  virtual bool WriteToFile(const Ref<TStoredProject>& project, TextView fileName, const TEncoding& encoding);
  virtual bool WriteToStream(const Ref<TStoredProject>& project, TStream& stream, const TEncoding& encoding,
                             bool prettyFormat) = 0;
};

// The formats by type. All present ones are there; readers of older files are added while the engine starts.
struct TProjectFormat {
  std::unique_ptr<IProjectReader> (*CreateReader)(TProjectFileVersion version) = nullptr;
  std::unique_ptr<IProjectWriter> (*CreateWriter)() = nullptr;
};
void RegisterProjectFormat(TProjectFileType type, const TProjectFormat& format);

template <class Reader> std::unique_ptr<IProjectReader> NewProjectReader(TProjectFileVersion version) {
  return std::make_unique<Reader>(version);
}
template <class Writer> std::unique_ptr<IProjectWriter> NewProjectWriter() {
  return std::make_unique<Writer>();
}

struct TProjectReaderFactory {
  // By the extension of the file; raises for one that no format has.
  static std::unique_ptr<IProjectReader> CreateReader(TextView fileName);
};

struct TProjectWriterFactory {
  // The text format for all extensions but those of other formats.
  static std::unique_ptr<IProjectWriter> CreateWriter(TextView fileName);
};

}  // namespace Orvane
