/*
 * Packs one file into a zip archive and unpacks one from it, wholly in memory, by means of libzip.
 * An archive is opened on a memory source that is kept alive beside it, so that Pack can read the
 * finished bytes from the source after the archive is closed. Failures of the library become
 * exceptions that carry its own text.
 */
#include "Core/Project/ZipModule.h"
#include "Runtime/Exceptions.h"

#include <memory>
#include <zip.h>

namespace Orvane {
namespace {

struct ZipDeleter {
  // Drops the archive without writing its changes, which is what an exception halfway through Pack
  // needs.
  void operator()(zip_t* archive) const { zip_discard(archive); }
  void operator()(zip_file_t* file) const { zip_fclose(file); }
  void operator()(zip_source_t* source) const { zip_source_free(source); }
};
template <class T> using ZipHandle = std::unique_ptr<T, ZipDeleter>;

[[noreturn]] void RaiseZipError(zip_error_t* error) { throw Exception(FromUtf8(zip_error_strerror(error))); }

// Call this directly after the step it checks, since the archive remembers only its latest error.
void CheckZip(zip_t* archive, bool succeeded) {
  if (!succeeded) RaiseZipError(zip_get_error(archive));
}

// A zip file in memory. The library reads and writes it in place of one on the disk.
ZipHandle<zip_source_t> MakeZipFile(BytesView content) {
  // The 0 leaves the buffer with the caller: the content isn't copied and must outlive the source.
  zip_source_t* file = zip_source_buffer_create(content.data(), content.size(), 0, nullptr);
  if (!file) throw std::bad_alloc();
  return ZipHandle<zip_source_t>(file);
}

ZipHandle<zip_t> OpenArchive(const ZipHandle<zip_source_t>& file, int flags) {
  zip_error_t error;
  zip_error_init(&error);
  zip_source_keep(file.get());  // an open archive holds its file
  zip_t* archive = zip_open_from_source(file.get(), flags, &error);
  if (archive) return ZipHandle<zip_t>(archive);
  // Opening failed, so the reference kept above is given back; the caller's handle still has its
  // own.
  zip_source_free(file.get());
  RaiseZipError(&error);
}

Bytes ReadZipEntry(zip_t* archive, uint64_t index, size_t maxSize) {
  ZipHandle<zip_file_t> entry(zip_fopen_index(archive, index, 0));
  CheckZip(archive, entry != nullptr);
  Bytes content;
  char buffer[0x10000];
  int64_t count;
  while ((count = zip_fread(entry.get(), buffer, sizeof buffer)) > 0) {
    content.append(buffer, size_t(count));
    // The limit is tested on the unpacked bytes as they arrive, not on a size that the archive
    // claims. Content of exactly maxSize passes, and at most one buffer of 65536 bytes is read
    // beyond it.
    if (content.size() > maxSize) throw Exception(u"The zipped file is too large");
  }
  if (count < 0) RaiseZipError(zip_file_get_error(entry.get()));
  return content;
}

Bytes ReadZipFile(zip_source_t* file) {
  zip_stat_t info;
  zip_source_stat(file, &info);
  Bytes content(info.size, '\0');
  zip_source_open(file);
  zip_source_read(file, content.data(), content.size());
  zip_source_close(file);
  return content;
}

Bytes Pack(const ZipEntry& entry, BytesView content) {
  const ZipHandle<zip_source_t> file = MakeZipFile({});
  // Truncating starts an empty archive instead of looking for one in the empty buffer.
  ZipHandle<zip_t> archive = OpenArchive(file, ZIP_TRUNCATE);
  ZipHandle<zip_source_t> source = MakeZipFile(content);
  CheckZip(archive.get(), zip_file_add(archive.get(), entry.Name.c_str(), source.get(), 0) == 0);
  source.release();  // the archive's from here on
  constexpr int compressionLevel = 6;
  CheckZip(archive.get(), zip_set_file_compression(archive.get(), 0, ZIP_CM_DEFLATE, compressionLevel) == 0);
  if (!entry.Password.empty())
    CheckZip(archive.get(),
             zip_file_set_encryption(archive.get(), 0, ZIP_EM_TRAD_PKWARE, entry.Password.c_str()) == 0);
  // Content is read and compressed only now. Success frees the archive, so the handle must let go
  // of it; after a failure it still exists, and the handle discards it.
  CheckZip(archive.get(), zip_close(archive.get()) == 0);
  archive.release();
  return ReadZipFile(file.get());
}

Bytes Unpack(const ZipEntry& entry, BytesView content, size_t maxSize) {
  const ZipHandle<zip_source_t> file = MakeZipFile(content);
  const ZipHandle<zip_t> archive = OpenArchive(file, ZIP_RDONLY);
  CheckZip(archive.get(), zip_set_default_password(archive.get(), entry.Password.c_str()) == 0);
  Bytes found;
  const int64_t index = zip_name_locate(archive.get(), entry.Name.c_str(), 0);
  if (index >= 0) found = ReadZipEntry(archive.get(), uint64_t(index), maxSize);
  // When no entry has the wanted name, the first one is taken. An archive without entries gives
  // empty bytes.
  if (found.empty() && zip_get_num_entries(archive.get(), 0) > 0) found = ReadZipEntry(archive.get(), 0, maxSize);
  return found;
}

}  // namespace
}  // namespace Orvane

extern "C" [[gnu::visibility("default")]] const Orvane::ZipFunctions& Zip() {
  static constexpr Orvane::ZipFunctions functions{Orvane::Pack, Orvane::Unpack};
  return functions;
}
