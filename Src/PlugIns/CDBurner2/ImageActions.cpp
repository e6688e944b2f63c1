#include "PlugIns/CDBurner2/ImageActions.h"

#include "Core/Actions/Complaints.h"
#include "Core/Actions/ProjectObjectInUse.h"
#include "Core/ProjectObjects/FileSets/FileSet.h"
#include "PlugIns/CDBurner2/DiscOptions.h"
#include "PlugIns/CDBurner2/StagedImage.h"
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
  c.Published(u"JolietFS", &T::FJolietFS).Default();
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
  c.Help({u"FileListStr=Without UseFileSet: files and folders, one a line",
          u"FileSetName=With UseFileSet"});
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

std::unique_ptr<IDiscImage> TImageAction::NewImage(const DiscImageSettings& settings) const {
  if (FUDFFS) return NewUdfImage(settings, GetTerminateSignal());
  return FunctionsOfModule<DiscImageFunctions>("DiscImages").Create(settings);
}

void TImageAction::MakeImage(const TNewImage& newImage, const TOpenFile& open, const Text& oldImage) {
  const TFileSetFiles files = FUseFileSet ? FilesOfFileSet() : TFileSetFiles();
  if (FUseFileSet ? files.Paths.empty() : FFileList.IsEmpty()) Fail(u"No files found.");
  TImageWriter writer(*this, open);
  try {
    const DiscImageSettings settings = ExpandSettings();
    const auto image = newImage(settings);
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
    FailToCreate(failure.Message());
  } catch (const Exception& error) {
    if (IsTerminated()) FailToCreate({});
    Fail(u"Exception while creating ISO file system : ", TSecretsInSight::Hide(MessageOf(error)));
  }
}

void TImageAction::FailToCreate(const Text& reason) {
  const Text shown = IsTerminated() ? u"Aborting." : reason;
  if (!shown.empty()) LogError(shown);
  Fail(u"Failed to create ISO.");
}

TImageAction::TFileSetFiles TImageAction::FilesOfFileSet() const {
  if (FFileSetName.empty()) Fail(u"FileSet name not set");
  const TProjectObjectInUse<TPMFileSetObject> files(*this, FFileSetName, cFileSetCategory,
                                                    u"File set object not found: " + FFileSetName);
  return {files->GetPaths(), Path::WithSeparator(files->GetExpandedBaseDirectory())};
}

// As far as a disc has room for it.
Text TImageAction::GetLabel() {
  constexpr size_t mostBytes = 32;
  const TExpanded whole = Expand(u"VolumeLabel", FVolumeLabel);
  Text label = whole.Value;
  while (ToUtf8(label).size() > mostBytes) label.pop_back();
  if (label.size() == whole.Value.size()) return label;
  if (IsHighSurrogate(label.back())) label.pop_back();
  LogWarning(u"The label of a disc has no room for more than ", IntToText(mostBytes), u" bytes: ", whole,
             u" becomes ", whole.With(label));
  return label;
}

DiscImageSettings TImageAction::ExpandSettings() {
  DiscImageSettings settings{.VolumeLabel = GetLabel(), .HasJoliet = FJolietFS};
  const TExpanded bootImage = Expand(u"BootImage", FBootImage);
  if (bootImage.empty()) return settings;
  LogInfo(u"Opening boot image");
  settings.BootImage =
      TryOrFail({}, bootImage, [&] { return Make<TFileStream>(bootImage.Value, FileMode::Read); });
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
  const TTemporaryImage file = TryOrFail({}, [] { return TTemporaryImage(); });
  std::optional<TSessions> earlier;
  if (FImportSession && !media.IsBlank) earlier = FindSessions(burner, media);
  const auto newImage = [&](const DiscImageSettings& settings) {
    return earlier ? NewSessionImage(settings, burner, *earlier) : NewImage(settings);
  };
  MakeImage(newImage, [&] { return Make<TFileStream>(file.Path, FileMode::Write); });
  Burn(burner, media, {.Path = file.Path, .Start = earlier ? earlier->Next : 0});
  return true;
}

TSessions TPMCDBurnCDAction::FindSessions(const TRecorder& burner, const TMedia& media) {
  if (!media.IsOpen)
    Fail(u"No session can be added to the disc: it is closed, or has none that can be read.");
  if (FUDFFS) LogWarning(u"A session that is added has ISO 9660 alone, without UDF.");
  LogInfo(u"Importing previous sessions...");
  const TSessions sessions =
      TryOrFail(u"Error checking disc status : ", [&] { return burner.GetSessions(); });
  LogInfo(u"Importing previous sessions...done");
  return sessions;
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
  RefuseLineBreaks(u"ISOFile", FISOFile, file);
  LogInfo(u"Creating ISO File System");
  std::optional<TPendingFile> image;
  constexpr TextView complaint = u"Unabled to create output ISO file : ";
  const TOpenFile open = [&] {
    LogInfo(u"ISO File System OK.");
    TryOrFail(complaint, file, [&] { image.emplace(file.Value); });
    LogInfo(u"Writing to file...");
    return image->GetStream();
  };
  MakeImage([this](auto& settings) { return NewImage(settings); }, open, file.Value);
  TryOrFail(complaint, file, [&] { image->Complete(); });
  LogSuccess(u"ISO file writtten.");
  return true;
}

}  // namespace Orvane::Discs
