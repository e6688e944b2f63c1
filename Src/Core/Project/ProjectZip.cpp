#include "Core/Project/ProjectZip.h"

#include "Core/Project/ZipModule.h"
#include "Core/Utils/Crypto/CryptoSettings.h"
#include "Runtime/Exceptions.h"
#include "Runtime/FileSystem.h"
#include "Runtime/Module.h"
#include "Runtime/Path.h"
#include "Runtime/Streams.h"

namespace Orvane {
namespace {

const ZipFunctions& Zip() { return FunctionsOfModule<ZipFunctions>("Zip"); }

Bytes ProjectEntryName(TProjectFileVersion version) {
  return version == TProjectFileVersion::pm1 ? "project.pmp" : "project.pmp" + std::to_string(int(version));
}

Bytes ZipPassword() { return ToUtf8(CryptoSettings::Current().ProjectZipPassword); }

}  // namespace

void ZipProject(TextView zipFileName, BytesView project, bool usePassword) {
  FileSystem::Save(zipFileName, Zip().Pack({.Name = ProjectEntryName(cCurrentProjectFileVersion),
                                            .Password = usePassword ? ZipPassword() : Bytes()},
                                           project));
}

Bytes UnzipProject(TextView zipFileName, TProjectFileVersion version) {
  return Zip().Unpack({.Name = ProjectEntryName(version), .Password = ZipPassword()},
                      FileSystem::ReadFile(zipFileName), MaxZippedProject);
}

TZipProjectReader::TZipProjectReader(std::unique_ptr<IProjectReader> reader)
    : IProjectReader(reader->GetProjectVersion()), FReader(std::move(reader)) {}

Ref<TStoredProject> TZipProjectReader::LoadFromFile(TextView fileName) {
  SetFileName(Path::Name(fileName));
  return LoadFromStream(*Make<TMemoryStream>(UnzipProject(fileName, GetProjectVersion())));
}

bool TCompressedProjectWriter::WriteToFile(const Ref<TStoredProject>& project, TextView fileName,
                                           const TEncoding& encoding) {
  auto stream = Make<TMemoryStream>();
  if (!WriteToStream(project, *stream, encoding, false)) return false;
  if (stream->Content().size() > MaxZippedProject) throw Exception(u"The project is too large to be zipped");
  ZipProject(fileName, stream->Content(), project->HasEditPassword());
  return true;
}

}  // namespace Orvane
