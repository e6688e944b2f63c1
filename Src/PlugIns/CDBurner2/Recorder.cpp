#include "PlugIns/CDBurner2/Recorder.h"

#include "Core/Process/Process.h"
#include "Core/Utils/Files/FileInfo.h"
#include "Core/Utils/Files/PathUtils.h"
#include "Runtime/CommandLine.h"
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
  const int handle = open(ToNativePath(drive).c_str(), O_RDONLY | O_NONBLOCK | O_CLOEXEC);
  if (handle < 0) return false;
  const Finally closed([handle] { close(handle); });
  return ioctl(handle, CDROM_DRIVE_STATUS, CDSL_CURRENT) == CDS_TRAY_OPEN;
}

std::optional<int32_t> PercentIn(const Text& line) {
  static const TRegularExpression percent(u"UPDATE : .*?(\\d+)(?:\\.\\d+)?% done"),
      share(u"UPDATE : +(\\d+) of +(\\d+) ");
  if (const TMatch match = percent.Match(line); match.GetSuccess())
    return int32_t(TextToInt(match.GetGroup(1).GetValue()));
  const TMatch match = share.Match(line);
  if (!match.GetSuccess()) return std::nullopt;
  const int64_t all = std::max<int64_t>(TextToInt(match.GetGroup(2).GetValue()), 1);
  return int32_t(TextToInt(match.GetGroup(1).GetValue()) * 100 / all);
}

Text ComplaintIn(const Text& line) {
  const TMatch match = RegEx::Match(line, u" : (?:FAILURE|FATAL) : (.*)");
  return match.GetSuccess() ? match.GetGroup(1).GetValue() : Text();
}

// The drive gives whole blocks, so the disc may have more.
bool BeginsWith(const Text& disc, const Text& image, const StopSignal* stop) {
  const auto written = Make<TFileStream>(disc, FileMode::Read), wanted = Make<TFileStream>(image, FileMode::Read);
  if (written->GetSize() < wanted->GetSize()) return false;
  Bytes found(1 << 20, '\0'), expected = found;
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
    if (!device.Name.starts_with(u"sr")) continue;
    const Text model = Concat({devices, u"/", device.Name, u"/device/model"});
    const Text product = FileSystem::FileExists(model) ? FromUtf8(FileSystem::ReadFile(model)) : Text();
    recorders.emplace_back(u"/dev/" + device.Name, Text(Trim(product)));
  }
  return recorders;
}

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
  const TReport report = Run({u"-outdev", FPath, u"-toc"}, {});
  const TMatch status = RegEx::Match(report.Output, u"Media status : is (.*)");
  if (!status.GetSuccess()) throw Exception(report.Complaint);
  const Text state = status.GetGroup(1).GetValue();
  const Text profile = RegEx::Match(report.Output, u"Media current: (.*)").GetGroup(1).GetValue();
  for (auto& known : KnownMedia)
    if (!state.starts_with(u"not ") && profile.starts_with(known.Profile))
      return {.Name = Text(known.Name), .Use = known.Use, .IsBlank = state == u"blank"};
  return media;
}

void TRecorder::Eject() const { RunOrRaise({u"-outdev", FPath, u"-eject", u"out"}); }

// To acquire a drive is to pull its tray in.
void TRecorder::Load() const { RunOrRaise({u"-outdev", FPath}); }

void TRecorder::Erase(bool quickly, const TProgress& progress) const {
  RunOrRaise({u"-outdev", FPath, u"-blank", quickly ? u"fast" : u"all"},
             [&](int32_t percent) { progress(u"Erasing..", percent); });
}

void TRecorder::Write(const Text& image, bool closesDisc, const TProgress& progress) const {
  std::vector<Text> arguments{u"-as", u"cdrecord", u"-v", u"dev=" + FPath};
  if (!closesDisc) arguments.push_back(u"--multi_if_possible");
  arguments.push_back(PathForProgram(Path::Absolute(image)));
  progress(u"Writing Data", 0);
  RunOrRaise(arguments,
             [&](int32_t percent) { progress(percent < 100 ? u"Writing Data" : u"Finalization", percent); });
  progress(u"Completed", 100);
}

void TRecorder::Verify(const Text& image, TIMAPI2BurnVerificationLevel level, const TProgress& progress) const {
  constexpr int64_t blockSize = 2048;
  const int64_t blocks = (Make<TFileStream>(image, FileMode::Read)->GetSize() + blockSize - 1) / blockSize;
  std::vector<Text> arguments{u"-outdev",     FPath,        u"-check_media", u"use=outdev",
                              u"what=disc",   u"min_lba=0", u"max_lba=" + IntToText(blocks - 1),
                              u"event=FAILURE"};
  const bool isFull = level == TIMAPI2BurnVerificationLevel::Full;
  std::optional<TTemporaryImage> copy;
  if (isFull) arguments.push_back(u"data_to=" + copy.emplace().Path);
  arguments.push_back(u"--");
  RunOrRaise(arguments, [&](int32_t percent) { progress(u"Verifying", percent); });
  if (isFull && !BeginsWith(copy->Path, image, FStop.get()))
    throw Exception(u"The disc did not pass burn verification and may contain corrupt data or be unusable.");
}

TTemporaryImage::TTemporaryImage() : Path(TFileInfo::GetUniqueTempFile(u"disc-", u".iso")) {
  if (Path.empty()) RaiseLastOSError(u"Cannot create a temporary file");
}

TTemporaryImage::~TTemporaryImage() { unlink(ToNativePath(Path).c_str()); }

// ---- The tool ----

TRecorder::TReport TRecorder::Run(const std::vector<Text>& arguments, const TTellPercent& tell) const {
  Text tool, commandLine = u"-no_rc";
  if (!TPathUtils::SearchPath({}, u"xorriso", tool))
    throw Exception(u"Discs are written by the program xorriso, which isn't installed.");
  for (const Text& argument : arguments) commandLine += u" " + QuoteArgument(argument);
  auto process = Make<TPMProcess>();
  process->SetExecutable(tool);
  process->SetParams(commandLine);
  process->SetTerminateEvent(FStop);
  TReport report;
  report.ExitCode = process->Execute([&](const Text& line, bool isError) {
    if (!isError) report.Output += line + u"\n";
    else if (const auto percent = PercentIn(line); percent && tell) tell(*percent);
    else if (report.Complaint.empty()) report.Complaint = ComplaintIn(line);
  });
  if (report.Complaint.empty())
    report.Complaint = u"xorriso has ended with exit code " + IntToText(report.ExitCode);
  return report;
}

void TRecorder::RunOrRaise(const std::vector<Text>& arguments, const TTellPercent& tell) const {
  const TReport report = Run(arguments, tell);
  if (report.ExitCode != 0) throw Exception(report.Complaint);
}

}  // namespace Orvane::Discs
