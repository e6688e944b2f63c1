/*
 * Finds the optical drives of a Linux machine and has xorriso query, blank, write and check their
 * discs. A TRecorder holds a path, a product name and a stop signal; it makes its tool anew for
 * each operation and keeps nothing about the disc between calls. For an added session, the Next
 * block from GetSessions belongs in TImageToBurn::Start, since both Write and Verify go by it. A
 * failed run of the tool ends the operation with an exception, and progress comes from the
 * percentages that the tool reports.
 */
#include "PlugIns/CDBurner2/Recorder.h"

#include "Core/Utils/Files/FileInfo.h"
#include "Runtime/CommandLine.h"
#include "Runtime/Exceptions.h"
#include "Runtime/FileStream.h"
#include "Runtime/FileSystem.h"
#include "Runtime/Finally.h"
#include "Runtime/NativePath.h"
#include "Runtime/Numbers.h"
#include "Runtime/Path.h"
#include "Runtime/RegularExpression.h"

#include <algorithm>
#include <fcntl.h>
#include <linux/cdrom.h>
#include <sys/ioctl.h>
#include <unistd.h>

namespace Orvane::Discs {
namespace {

// What xorriso calls the media, and what people do. Longer names come before those that they begin with.
constexpr struct {
  // Profile is compared with the beginning of the tool's text; Name is what TMedia gets.
  TextView Profile, Name;
  TMedia::TUse Use;
} KnownMedia[] = {
    {u"CD-ROM", u"CD-ROM", TMedia::TUse::ReadOnly},
    {u"CD-RW", u"CD-RW", TMedia::TUse::Rewritable},
    {u"CD-R", u"CD-R", TMedia::TUse::WriteOnce},
    {u"DVD-ROM", u"DVD ROM", TMedia::TUse::ReadOnly},
    {u"DVD-RAM", u"DVD-RAM", TMedia::TUse::Rewritable},
    {u"DVD-RW", u"DVD-RW", TMedia::TUse::Rewritable},
    {u"DVD-R/DL", u"DVD-R Dual Layer", TMedia::TUse::WriteOnce},
    {u"DVD-R", u"DVD-R", TMedia::TUse::WriteOnce},
    {u"DVD+RW/DL", u"DVD+RW DL", TMedia::TUse::Rewritable},
    {u"DVD+RW", u"DVD+RW", TMedia::TUse::Rewritable},
    {u"DVD+R/DL", u"DVD+R Dual Layer", TMedia::TUse::WriteOnce},
    {u"DVD+R", u"DVD+R", TMedia::TUse::WriteOnce},
    {u"BD-ROM", u"Blu-ray DVD (BD-ROM)", TMedia::TUse::ReadOnly},
    {u"BD-RE", u"Blu-ray Rewritable media", TMedia::TUse::Rewritable},
    {u"BD-R", u"Blu-ray media", TMedia::TUse::WriteOnce},
    {u"stdio file", u"Disk", TMedia::TUse::Rewritable},
};

// To look at the disc would pull the tray in, with nobody's disc on it.
bool IsTrayOpen(const Text& drive) {
  // O_NONBLOCK lets a drive be opened that has no disc in it. A path that can't be opened counts
  // as no open tray, so GetMedia goes on to ask the tool.
  const int handle = open(ToNativePath(drive).c_str(), O_RDONLY | O_NONBLOCK | O_CLOEXEC);
  if (handle < 0) return false;
  const Finally closed([handle] { close(handle); });
  return ioctl(handle, CDROM_DRIVE_STATUS, CDSL_CURRENT) == CDS_TRAY_OPEN;
}

// The drive gives whole blocks, so the disc may have more.
bool HoldsImage(const Text& disc, int64_t start, const Text& image, const StopSignal* stop) {
  const auto written = Make<TFileStream>(disc, FileMode::Read), wanted = Make<TFileStream>(image, FileMode::Read);
  // A disc that ends before the image would can't match. Checking this first also keeps ReadAll
  // below from running past the end.
  if (written->GetSize() < start + wanted->GetSize()) return false;
  written->Seek(start, SeekOrigin::Beginning);
  Bytes found(1 << 20, '\0'), expected = found;
  // Works in pieces of up to 1 MiB. The last may be shorter, so just count bytes are compared;
  // behind them the buffers still hold an earlier piece.
  while (const size_t count = wanted->Read(expected.data(), expected.size())) {
    if (stop && stop->IsStopped()) throw Exception(u"Stopped.");
    written->ReadAll(found.data(), count);
    if (BytesView(found).substr(0, count) != BytesView(expected).substr(0, count)) return false;
  }
  return true;
}

}  // namespace

// ---- Finding ----

std::vector<TRecorder> TRecorder::FindAll() {
  constexpr TextView devices = u"/sys/class/block";
  std::vector<TRecorder> recorders;
  if (!FileSystem::DirectoryExists(devices)) return recorders;
  for (const TFileName& device : FileSystem::ListNames(devices)) {
    // Linux names its optical drives sr0, sr1 and so on; other block devices are passed over.
    if (!device.Name.starts_with(u"sr")) continue;
    const Text model = Concat({devices, u"/", device.Name, u"/device/model"});
    // A drive without a model file is still listed, with an empty product.
    const Text product = FileSystem::FileExists(model) ? FromUtf8(FileSystem::ReadFile(model)) : Text();
    recorders.emplace_back(u"/dev/" + device.Name, Text(Trim(product)));
  }
  return recorders;
}

// Path and product must both agree, so that a different model which now has the path /dev/sr0
// isn't taken for the drive that was chosen. A "stdio:" path is accepted as it is, because FindAll
// lists only devices.
std::optional<TRecorder> TRecorder::Find(const Text& path, const Text& product) {
  if (path.starts_with(u"stdio:")) return TRecorder(path, product);
  for (const TRecorder& each : FindAll())
    if (each.FPath == path && SameText(each.FProduct, Trim(product))) return each;
  return std::nullopt;
}

// ---- Working ----

TMedia TRecorder::GetMedia() const {
  TMedia media;
  if (IsTrayOpen(FPath)) return media;
  const TDiscTool::TReport report = GetTool().Run({u"-outdev", FPath, u"-toc"}, {});
  const TMatch status = RegEx::Match(report.Output, u"Media status : is (.*)");
  // Without a status line there is nothing to judge the disc by, so the tool's own complaint is
  // raised.
  if (!status.GetSuccess()) throw Exception(report.Complaint);
  const Text state = status.GetGroup(1).GetValue();
  const Text profile = RegEx::Match(report.Output, u"Media current: (.*)").GetGroup(1).GetValue();
  // The first entry that fits wins: "DVD-RW" would fit DVD-R as well, but meets its own entry
  // earlier. The state "written , is appendable" sets IsOpen and not IsBlank; "blank" does the
  // reverse. A state that begins with "not ", or a profile that fits no entry, leaves the default
  // media with the use None.
  for (auto& known : KnownMedia)
    if (!state.starts_with(u"not ") && profile.starts_with(known.Profile))
      return {.Name = Text(known.Name),
              .Use = known.Use,
              .IsBlank = state == u"blank",
              .IsOpen = state.ends_with(u"is appendable")};
  return media;
}

TSessions TRecorder::GetSessions() const {
  const Text output =
      GetTool().RunOrRaise({u"-as", u"cdrecord", u"dev=" + FPath, u"--grow_overwriteable_iso", u"-msinfo"});
  // Takes the first pair of numbers in the output: "0,12345" gives Last 0 and Next 12345.
  const TMatch sessions = RegEx::Match(output, u"(\\d+),(\\d+)");
  if (!sessions.GetSuccess()) throw Exception(u"The sessions on the disc can't be read.");
  const auto block = [&](size_t group) { return TextToInt(sessions.GetGroup(group).GetValue()); };
  return {.Last = block(1), .Next = block(2)};
}

void TRecorder::Eject() const { GetTool().RunOrRaise({u"-outdev", FPath, u"-eject", u"out"}); }

// To acquire a drive is to pull its tray in.
void TRecorder::Load() const { GetTool().RunOrRaise({u"-outdev", FPath}); }

void TRecorder::Erase(bool quickly, const TProgress& progress) const {
  GetTool().RunOrRaise({u"-outdev", FPath, u"-blank", quickly ? u"fast" : u"all"},
                       [&](int32_t percent) { progress(u"Erasing..", percent); });
}

void TRecorder::Write(const TImageToBurn& image, bool closesDisc, const TProgress& progress) const {
  std::vector<Text> arguments{u"-as", u"cdrecord", u"-v", u"dev=" + FPath};
  if (!closesDisc) arguments.push_back(u"--multi_if_possible");
  // Overwritable media have no real sessions, so the tool must be told to grow the file system
  // that is there. GetSessions passes the same option, so that both see the disc alike.
  if (image.Start > 0) arguments.push_back(u"--grow_overwriteable_iso");
  arguments.push_back(PathForProgram(Path::Absolute(image.Path)));
  progress(u"Writing Data", 0);
  // At 100 percent the data is out but the tool is still running, hence the other phase.
  // "Completed" follows only when RunOrRaise has returned, so a failed run doesn't report it.
  GetTool().RunOrRaise(arguments, [&](int32_t percent) {
    progress(percent < 100 ? u"Writing Data" : u"Finalization", percent);
  });
  progress(u"Completed", 100);
}

void TRecorder::Verify(const TImageToBurn& image, TIMAPI2BurnVerificationLevel level,
                       const TProgress& progress) const {
  constexpr int64_t blockSize = 2048;
  const int64_t size = Make<TFileStream>(image.Path, FileMode::Read)->GetSize();
  // Rounds up to whole blocks, and end is the first block after the image: 5000 bytes from block
  // 100 take 3 blocks, so end is 103 and max_lba 102.
  const int64_t end = image.Start + (size + blockSize - 1) / blockSize;
  std::vector<Text> arguments{u"-outdev",
                              FPath,
                              u"-check_media",
                              u"use=outdev",
                              u"what=disc",
                              u"min_lba=" + IntToText(image.Start),
                              u"max_lba=" + IntToText(end - 1),
                              u"event=FAILURE"};
  const bool isFull = level == TIMAPI2BurnVerificationLevel::Full;
  std::optional<TTemporaryImage> copy;  // each block at its place on the disc
  // The optional makes the file only for a full verification, and deletes it on every way out,
  // exceptions included.
  if (isFull) arguments.push_back(u"data_to=" + copy.emplace().Path);
  // Ends the list of options for -check_media, whose length varies.
  arguments.push_back(u"--");
  GetTool().RunOrRaise(arguments, [&](int32_t percent) { progress(u"Verifying", percent); });
  // The copy keeps the disc's addresses, so an image from block 100 is looked for at byte 204800.
  // The stop signal may be null, which HoldsImage allows for.
  if (isFull && !HoldsImage(copy->Path, image.Start * blockSize, image.Path, FStop.get()))
    throw Exception(u"The disc did not pass burn verification and may contain corrupt data or be unusable.");
}

TTemporaryImage::TTemporaryImage() : Path(TFileInfo::GetUniqueTempFile(u"disc-", u".iso")) {
  // An empty path means that no file was made. As the constructor throws, the destructor doesn't
  // run.
  if (Path.empty()) RaiseLastOSError(u"Cannot create a temporary file");
}

TTemporaryImage::~TTemporaryImage() { unlink(ToNativePath(Path).c_str()); }

}  // namespace Orvane::Discs
