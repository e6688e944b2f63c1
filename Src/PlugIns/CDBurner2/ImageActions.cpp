#include "PlugIns/CDBurner2/ImageActions.h"

#include "Core/Actions/Complaints.h"
#include "Core/Actions/ProjectObjectInUse.h"
#include "Core/ProjectObjects/FileSets/FileSet.h"
#include "PlugIns/CDBurner2/DiscOptions.h"
#include "Runtime/Module.h"
#include "Runtime/Numbers.h"
#include "Runtime/Path.h"
#include "Runtime/PendingFile.h"

#include <utility>

namespace Orvane::Discs {
namespace {

constexpr int64_t KiloByte = 1024, MegaByte = 1024 * KiloByte;

}  // namespace

void TImageAction::Describe(ClassBuilder<TImageAction>& c) {
  using T = TImageAction;
  c.Base<TPMCDBurnerBaseAction>();
  c.Published(u"FileListStr", &T::FFileList);
  c.Published(u"JolietFS", &T::FRules, &TContentRules::HasJoliet).Default();
  c.Published(u"UDFFS", &T::FUDFFS).Default();
  c.Published(u"VolumeLabel", &T::FVolumeLabel);
  c.Published(u"FailIfFilesMissing", &T::FRules, &TContentRules::FailIfFilesMissing).Default();
  c.Published(u"ReportFilesAdded", &T::FRules, &TContentRules::ReportFilesAdded).Default();
  c.Published(u"FailIfBigImage", &T::FFailIfBigImage).Default();
  c.Published(u"MaxImageSize", &T::FMaxImageSize);
  c.Published(u"UseFileSet", &T::FUseFileSet).Default();
  c.Published(u"FileSetName", &T::FFileSetName);
  c.Published(u"IncludeHiddenFiles", &T::FRules, &TContentRules::IncludeHiddenFiles).Default();
  c.Published(u"BootImage", &T::FBootImage);
  c.Published(u"PreserveFileDateTime", &T::FRules, &TContentRules::PreserveFileDateTime).Default();
  c.Hide({u"FileListStr"});
  c.Required(u"Files list", u"No files have been specified",
             [](const T& action) { return action.FUseFileSet || !action.FFileList.IsEmpty(); });
  c.Required(u"FileSet", u"No FileSet has been specified",
             [](const T& action) { return !action.FUseFileSet || !action.FFileSetName.empty(); });
}

void TImageAction::AfterConstruction() {
  TPMCDBurnerBaseAction::AfterConstruction();
  FMaxImageSize = Options<TPMCDOptions>()->DefaultMaxImageSize;
}

// ---- The image ----

// Looks at the size of an image before anything is written.
class TImageWriter : public IDiscImageReceiver {
public:
  TImageWriter(TImageAction& action, const TImageAction::TOpenFile& open) : FAction(action), FOpen(open) {}
  bool HasBegun() const { return FSize > 0; }

  void Begin(int64_t size) override {
    FAction.CheckSize(size);
    FSize = size;
    FFile = FOpen();
  }
  void Write(BytesView blocks) override {
    if (FAction.IsTerminated()) Fail(u"Aborted");
    FFile->WriteAll(blocks);
    FWritten += int64_t(blocks.size());
    const auto percent = int32_t(FWritten * 100 / FSize);
    if (std::exchange(FPercent, percent) != percent) FAction.SendProgress(u"Writing...", percent);
  }

private:
  TImageAction& FAction;
  const TImageAction::TOpenFile& FOpen;
  int64_t FSize = 0, FWritten = 0;
  int32_t FPercent = 0;
  Ref<TStream> FFile;
};

void TImageAction::MakeImage(const TOpenFile& open, const Text& oldImage) {
  const TFileSetFiles files = FUseFileSet ? FilesOfFileSet() : TFileSetFiles();
  if (FUseFileSet ? files.Paths.empty() : FFileList.IsEmpty()) Fail(u"No files found.");
  TImageWriter writer(*this, open);
  try {
    const DiscImageSettings settings = ExpandSettings();
    const auto image = FunctionsOfModule<DiscImageFunctions>("DiscImages").Create(settings);
    TImageContent content(*this, *image, FRules);
    content.LeaveOut(oldImage);
    if (settings.BootImage)
      for (TextView own : {BootFile, BootCatalog}) content.Reserve(own);
    if (FUseFileSet) content.AddFileSet(files.Paths, files.Folder);
    else content.AddSelections(FFileList);
    if (IsTerminated()) Fail();
    image->Write(writer);
  } catch (const EFailAction& failure) {
    if (writer.HasBegun()) throw;
    const Text reason = IsTerminated() ? u"Aborting." : failure.Message();
    if (!reason.empty()) LogError(reason);
    Fail(u"Failed to create ISO.");
  } catch (const Exception& error) {
    Fail(u"Exception while creating ISO file system : ", ReasonOf(error));
  }
}

TImageAction::TFileSetFiles TImageAction::FilesOfFileSet() const {
  if (FFileSetName.empty()) Fail(u"FileSet name not set");
  const TProjectObjectInUse<TPMFileSetObject> files(*this, FFileSetName, cFileSetCategory,
                                                    u"File set object not found: " + FFileSetName);
  return {files->GetPaths(), Path::WithSeparator(files->GetExpandedBaseDirectory())};
}

DiscImageSettings TImageAction::ExpandSettings() {
  DiscImageSettings settings{.VolumeLabel = Expand(u"VolumeLabel", FVolumeLabel).Value,
                             .HasJoliet = FRules.HasJoliet};
  const TExpanded bootImage = Expand(u"BootImage", FBootImage);
  if (bootImage.empty()) return settings;
  LogInfo(u"Opening boot image");
  settings.BootImage = OpenOrFail({}, [&] { return Make<TFileStream>(bootImage.Value, FileMode::Read); });
  LogInfo(u"Assigning boot image");
  return settings;
}

void TImageAction::CheckSize(int64_t size) {
  const Text megaBytes = IntToText(size / MegaByte) + u"MB";
  if (FFailIfBigImage && (size + MegaByte - 1) / MegaByte > FMaxImageSize)
    Fail(u"Image Size is too big : ", megaBytes, u" - Max set at ", IntToText(FMaxImageSize), u"MB");
  LogInfo(u"Image Size is : ", size <= MegaByte ? IntToText(size / KiloByte) + u"KB" : megaBytes);
}

// ---- Burning it ----

void TPMCDBurnCDAction::Describe(ClassBuilder<TPMCDBurnCDAction>& c) {
  c.Base<TImageAction>().Title(u"Burn CD/DVD").HelpPage(2130, u"Plugins\\BurnCD.html");
  DescribeImage(c, u"[Burn CD/DVD]");
  DescribeBurning(c);
  c.Published(u"ImportSession", &TPMCDBurnCDAction::FImportSession).Default();
  c.Captions({u"ImportSession=Import Session"});
  c.Help({u"CDBurner=The alias of the CD/DVD Burner, see the CD/DVD Burner options",
          u"ImportSession=Import the previous session on the disc if it exists"});
}

Text TPMCDBurnCDAction::GetFormattedDescription() const {
  const Text fileSet = FUseFileSet ? Concat({u" - ( FileSet : ", FFileSetName, u" )"}) : Text();
  return Concat({GetActionName(), u" [ ", FCDBurner, fileSet, u" ]"});
}

bool TPMCDBurnCDAction::Execute() {
  const TRecorder burner = FindBurner();
  SendProgress({}, 0);
  const TMedia media = RequireMedia(burner, TMedia::TUse::WriteOnce);
  if (FImportSession && !media.IsBlank)
    Fail(u"The sessions on the disc can't be imported here. Take a blank disc, or turn the import off.");
  if (FUDFFS) LogWarning(u"UDF file systems can't be written here: the disc has ISO 9660 alone.");
  const TTemporaryImage image;
  MakeImage([&] { return Make<TFileStream>(image.Path, FileMode::Write); });
  Burn(burner, media, image.Path);
  return true;
}

// ---- Keeping it ----

void TPMCDCreateISOAction::Describe(ClassBuilder<TPMCDCreateISOAction>& c) {
  c.Base<TImageAction>().Title(u"Create ISO Image", u"ISOFile").HelpPage(2140, u"Plugins\\CreateISO.html");
  DescribeImage(c, u"[Create ISO]");
  c.Published(u"ISOFile", &TPMCDCreateISOAction::FISOFile);
  c.Required(u"ISO File", u"A ISO file has not been selected", &TPMCDCreateISOAction::FISOFile);
  c.Captions({u"ISOFile=ISO Filename"});
  c.Help({u"ISOFile=The filename of the ISO image to burn"});
}

bool TPMCDCreateISOAction::Execute() {
  const TExpanded file = ExpandRequired(u"ISOFile", FISOFile);
  if (FUDFFS) Fail(u"UDF file systems can't be written here. Turn UDF off to get an image with ISO 9660.");
  LogInfo(u"Creating ISO File System");
  std::optional<TPendingFile> image;
  constexpr TextView complaint = u"Unabled to create output ISO file : ";
  const TOpenFile open = [&] {
    LogInfo(u"ISO File System OK.");
    OpenOrFail(Text(complaint), [&] { image.emplace(file.Value); });
    LogInfo(u"Writing to file...");
    return image->GetStream();
  };
  MakeImage(open, file.Value);
  OpenOrFail(Text(complaint), [&] { image->Complete(); });
  LogSuccess(u"ISO file writtten.");
  return true;
}

}  // namespace Orvane::Discs
