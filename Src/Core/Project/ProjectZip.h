#pragma once

#include "Core/Project/ProjectFormats.h"

namespace Orvane {

// A small file can unpack to more than the machine has.
constexpr size_t MaxZippedProject = 100 << 20;

// A project file as the one entry of a zip archive. With a password the entry is enciphered as every zip tool
// knows it; that keeps honest people out, no more.
void ZipProject(TextView zipFileName, BytesView project, bool usePassword);
// The entry that is named for the version, else the first one; empty when there is none.
Bytes UnzipProject(TextView zipFileName, TProjectFileVersion version);

// These read and write the format of another reader or writer; streams aren't zipped.

class TZipProjectReader : public IProjectReader {
public:
  explicit TZipProjectReader(std::unique_ptr<IProjectReader> reader);
  Ref<TStoredProject> LoadFromFile(TextView fileName) override;
  Ref<TStoredProject> LoadFromStream(TStream& stream) override { return FReader->LoadFromStream(stream); }
  void SetFileName(TextView value) override { FReader->SetFileName(value); }

private:
  std::unique_ptr<IProjectReader> FReader;
};

class TCompressedProjectWriter : public IProjectWriter {
public:
  explicit TCompressedProjectWriter(std::unique_ptr<IProjectWriter> writer) : FWriter(std::move(writer)) {}
  bool WriteToFile(const Ref<TStoredProject>& project, TextView fileName, const TEncoding& encoding) override;
  bool WriteToStream(const Ref<TStoredProject>& project, TStream& stream, const TEncoding& encoding,
                     bool prettyFormat) override {
    return FWriter->WriteToStream(project, stream, encoding, prettyFormat);
  }

private:
  std::unique_ptr<IProjectWriter> FWriter;
};

}  // namespace Orvane
