#include "Core/Project/ProjectFormats.h"

#include "Core/Project/DSLProject.h"
#include "Core/Project/OVXML.h"
#include "Core/Project/ProjectZip.h"
#include "Core/Project/XMLProject.h"
#include "Runtime/Exceptions.h"
#include "Runtime/FileStream.h"
#include "Runtime/FileSystem.h"
#include "Runtime/LineBreaks.h"
#include "Runtime/Numbers.h"
#include "Runtime/Path.h"

#include <cstdio>

namespace Orvane {
namespace {

// Filled while the engine starts, and only read from then on.
TProjectFormat& RegisteredFormat(TProjectFileType type) {
  static TProjectFormat formats[] = {{NewProjectReader<TDSLProjectReader>, NewProjectWriter<TDSLProjectWriter>},
                                     {NewProjectReader<TXMLProjectReader>, NewProjectWriter<TXMLProjectWriter>},
                                     {nullptr, NewProjectWriter<TOVXMLProjectWriter>}};
  return formats[size_t(type)];
}

Text ProjectExtension(TextView fileName) { return LowerAscii(Path::Extension(fileName)); }

[[noreturn]] void RaiseInvalidProjectFormat() { throw Exception(u"Invalid project file format"); }

std::unique_ptr<IProjectWriter> MakeProjectWriter(TProjectFileType type) {
  auto create = RegisteredFormat(type).CreateWriter;
  if (!create) RaiseInvalidProjectFormat();
  return create();
}

// The new content of a file, with its old line breaks, and in UTF-8 without a byte-order mark if it had none.
// Otherwise a version control would show every line as changed.
Bytes WrittenLike(BytesView old, BytesView content) {
  const TEncoding& encoding = TEncoding::Detect(content);
  const BytesView mark = TEncoding::OfPreamble(content) ? encoding.Preamble() : BytesView();
  const bool losesMark = &encoding == &TEncoding::Utf8() && !old.empty() && !TEncoding::OfPreamble(old);
  const Text oldText = TEncoding::Detect(old).GetString(old);
  const Text text =
      WithLineBreaksKept(oldText, encoding.GetString(content.substr(mark.size())), LineBreakOf(oldText));
  return Bytes(losesMark ? BytesView() : mark) + encoding.GetBytes(text);
}

}  // namespace

TProjectFileInfo GetProjectVersion(TextView extension) {
  using enum TProjectFileVersion;
  using enum TProjectFileType;
  if (extension == u".pmp") return {pm1, ovxml, false};
  if (extension == u".pmz") return {pm1, ovxml, true};
  if (extension.size() < 5 || !IsDigit(extension[4])) return {};
  bool isZipped = extension[3] == u'z';
  int version = extension[4] - u'0';
  if (version >= 2 && version <= 7) return {TProjectFileVersion(version), ovxml, isZipped};
  bool isText = extension == u".pmp8" || extension == u".pmz8";
  return {pm8, isText ? dsl : extension == u".pmx8" ? xml : ovxml, isZipped};
}

Ref<TStoredProject> IProjectReader::LoadFromFile(TextView fileName) {
  SetFileName(Path::Name(fileName));
  return LoadFromStream(*Make<TFileStream>(Text(fileName), FileMode::Read));
}

void IProjectReader::Warn(int line, TextView text) const {
  if (text.empty()) return;
  const Text place = line > 0 ? u"line " + IntToText(line) : Text();  // files of version 1 have lost their lines
  ReportProjectWarning(Concat({FFileName, FFileName.empty() || place.empty() ? u"" : u", ", place,
                               FFileName.empty() && place.empty() ? u"" : u": ", text}));
}

bool IProjectWriter::WriteToFile(const Ref<TStoredProject>& project, TextView fileName,
                                 const TEncoding& encoding) {
  auto stream = Make<TMemoryStream>();
  if (!WriteToStream(project, *stream, encoding, true)) return false;
  const Bytes old = FileSystem::FileExists(fileName) ? FileSystem::ReadFile(fileName) : Bytes();
  FileSystem::Save(fileName, WrittenLike(old, stream->Content()));
  return true;
}

void RegisterProjectFormat(TProjectFileType type, const TProjectFormat& format) {
  RegisteredFormat(type) = format;
}

std::unique_ptr<IProjectReader> TProjectReaderFactory::CreateReader(TextView fileName) {
  TProjectFileInfo file = GetProjectVersion(ProjectExtension(fileName));
  // The XML of objects ended with version 7; all that is left of it in version 8 is an export.
  bool isKnown = file.Type != TProjectFileType::ovxml || file.Version < TProjectFileVersion::pm8;
  auto create = RegisteredFormat(file.Type).CreateReader;
  if (file.Version == TProjectFileVersion::pfInvalid || !isKnown || !create) RaiseInvalidProjectFormat();
  std::unique_ptr<IProjectReader> reader = create(file.Version);
  if (file.IsZipped) reader = std::make_unique<TZipProjectReader>(std::move(reader));
  return reader;
}

std::unique_ptr<IProjectWriter> TProjectWriterFactory::CreateWriter(TextView fileName) {
  Text extension = ProjectExtension(fileName);
  // Under such a name nobody could read the present formats, and the old project would be gone.
  const auto version = GetProjectVersion(extension).Version;
  if (version != TProjectFileVersion::pfInvalid && version < TProjectFileVersion::pm8)
    throw Exception(Concat({u"A project is saved in the format of the present version, and not as ",
                            extension, u". Save it under a name that ends in .pmp8"}));
  if (extension == u".pmx8") return MakeProjectWriter(TProjectFileType::xml);
  if (extension == u".ovxml") return MakeProjectWriter(TProjectFileType::ovxml);
  std::unique_ptr<IProjectWriter> writer = MakeProjectWriter(TProjectFileType::dsl);
  if (extension == u".pmz8") writer = std::make_unique<TCompressedProjectWriter>(std::move(writer));
  return writer;
}

}  // namespace Orvane
