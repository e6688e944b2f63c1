/*
 * Builds disc images by copying files into a temporary folder and running a command-line tool over
 * it. AddFolder and AddFile fill the folder while the tool's arguments gather in a list; Write
 * completes that list, runs the tool and passes the finished image on in pieces. The UDF variant
 * puts checks of names before the copying, and the session variant differs just in its tool and
 * first arguments. Folder, copies and image last as long as the image object.
 */
#include "PlugIns/CDBurner2/StagedImage.h"

#include "Core/Utils/Files/PathUtils.h"
#include "Runtime/Exceptions.h"
#include "Runtime/NativePath.h"
#include "Runtime/Numbers.h"
#include "Runtime/Path.h"

#include <algorithm>
#include <cstdlib>
#include <ftw.h>

namespace Orvane::Discs {
namespace {

// Owns a new folder and deletes it with all that it holds. It can't be copied, as two owners would
// delete the same folder.
class TTemporaryFolder {
public:
  TTemporaryFolder() {
    // mkdtemp writes the final name over the X's, so the path must be a buffer of its own that can
    // be changed.
    Bytes path = ToNativePath(Path::Join(TPathUtils::GetTemporaryPath(), u"disc-XXXXXX"));
    if (!mkdtemp(path.data())) RaiseLastOSError(u"Cannot create a temporary folder");
    FPath = FromUtf8(path);
  }
  TTemporaryFolder(const TTemporaryFolder&) = delete;
  ~TTemporaryFolder() {
    constexpr int openFolders = 16;
    // FTW_DEPTH visits the contents before their folder, since remove takes only empty folders.
    // FTW_PHYS doesn't follow links, so their targets stay. The callback returns 0 to go on even
    // after a file that couldn't be removed.
    nftw(
        ToNativePath(FPath).c_str(),
        [](const char* path, const struct stat*, int, FTW*) { return remove(path), 0; }, openFolders,
        FTW_DEPTH | FTW_PHYS);
  }
  Text File(TextView name) const { return Path::Join(FPath, name); }

private:
  Text FPath;
};

// An image that a tool makes of a folder. All files are copied into the folder first, so that the tool finds
// them with the right names and times, and none can go missing meanwhile.
class TStagedImage : public IDiscImage {
public:
  TStagedImage(TDiscTool tool, std::vector<Text> arguments, const DiscImageSettings& settings)
      : FTool(std::move(tool)), FArguments(std::move(arguments)), FHasJoliet(settings.HasJoliet) {
    AddArguments({u"-r", u"-iso-level", u"3", u"-input-charset", u"utf-8"});
    if (!settings.VolumeLabel.empty()) AddArguments({u"-V", settings.VolumeLabel});
    // The folder has to exist before the boot image, or any other file, is copied into it.
    FileSystem::CreateDirectories(FFiles);
    if (settings.BootImage) AddBootImage(*settings.BootImage);
  }

  DiscImageLimits GetLimits() const override {
    return FHasJoliet ? DiscImageLimits{.NameLength = LongestJolietName} : DiscImageLimits{};
  }

  void AddFolder(TextView path) override { FileSystem::CreateDirectories(Path::Join(FFiles, path)); }

  void AddFile(TextView path, TFileStream& source, bool keepsTimes, const TCopyProgress& progress) override {
    const Text copy = Path::Join(FFiles, path);
    // Copies by the name of the source, so the position of the stream doesn't matter.
    FileSystem::Copy(source.GetFileName(), copy, TExistingFile::IsReplaced, progress);
    if (!keepsTimes) FileSystem::SetTimes(copy, FNow, FNow, TReadOnlyFiles::Yield);
  }

  // Call this once, after the last file, as it appends to the arguments. Joliet is decided only
  // here because a long name may have ruled it out since the constructor ran.
  void Write(IDiscImageReceiver& receiver) override {
    const Text path = FFolder.File(u"image.iso");
    if (FHasJoliet) AddArguments({u"-J"});
    AddArguments({u"-o", path, FFiles});
    FTool.RunOrRaise(FArguments);
    const auto image = Make<TFileStream>(path, FileMode::Read);
    receiver.Begin(image->GetSize());
    Bytes blocks(1 << 20, '\0');
    while (const size_t count = image->Read(blocks.data(), blocks.size()))
      receiver.Write(BytesView(blocks).substr(0, count));
  }

protected:
  void LeaveOutJoliet() { FHasJoliet = false; }

private:
  void AddArguments(std::initializer_list<Text> arguments) {
    FArguments.insert(FArguments.end(), arguments.begin(), arguments.end());
  }
  void AddBootImage(TFileStream& image) {
    // This runs in the constructor, where a virtual call reaches this class's own AddFile and not
    // that of TUdfImage.
    AddFile(BootFile, image, false, {});
    AddArguments({u"-b", Text(BootFile), u"-c", Text(BootCatalog), u"-no-emul-boot", u"-boot-load-size",
                  IntToText(SectorsToBoot(image.GetSize()))});
  }

  // Members are initialized in this order: FFiles needs FFolder, and the constructor's body needs
  // both, as well as FNow for the boot image.
  const TTemporaryFolder FFolder;
  const Text FFiles = FFolder.File(u"files");
  const TDateTime FNow = Now();
  const TDiscTool FTool;
  std::vector<Text> FArguments;
  bool FHasJoliet;
};

class TUdfImage : public TStagedImage {
public:
  TUdfImage(const DiscImageSettings& settings, std::shared_ptr<StopSignal> stop)
      : TStagedImage(TDiscTool::Genisoimage(std::move(stop)), {u"-udf", u"-D", u"-allow-limited-size"},
                     settings) {}

  // Files may have up to 4 GiB less one byte. The limit for Joliet names is not passed on, since
  // CheckName gives up Joliet instead.
  DiscImageLimits GetLimits() const override { return {.FileSize = 0xFFFFFFFF}; }
  void AddFolder(TextView path) override {
    CheckName(path);
    TStagedImage::AddFolder(path);
  }
  void AddFile(TextView path, TFileStream& source, bool keepsTimes, const TCopyProgress& progress) override {
    CheckName(path);
    TStagedImage::AddFile(path, source, keepsTimes, progress);
  }

private:
  // With Joliet, the tool would cut long names for UDF, too. Readers of UDF need no Joliet.
  void CheckName(TextView path) {
    // One long name is enough to leave Joliet out of the whole image; shorter names later don't
    // bring it back.
    if (Path::Name(path).size() > LongestJolietName) LeaveOutJoliet();
    // In UTF-16 a character beyond U+FFFF is a pair that begins with a high surrogate, so finding
    // that half is enough.
    if (std::ranges::any_of(path, IsHighSurrogate))
      throw Exception(u"With UDF, names can't have characters beyond U+FFFF, such as emoji.");
  }
};

}  // namespace

std::unique_ptr<IDiscImage> NewUdfImage(const DiscImageSettings& settings, std::shared_ptr<StopSignal> stop) {
  return std::make_unique<TUdfImage>(settings, std::move(stop));
}

std::unique_ptr<IDiscImage> NewSessionImage(const DiscImageSettings& settings, const TRecorder& burner,
                                            const TSessions& earlier) {
  // With Last 0 and Next 12345 this gives "0,12345", the form in which GetSessions reads them. The
  // tool needs both: the one to find the earlier files, the other to place the new session.
  const Text sessions = Concat({IntToText(earlier.Last), u",", IntToText(earlier.Next)});
  std::vector<Text> arguments{u"-as", u"mkisofs", u"-quiet", u"-C", sessions, u"-M", burner.GetPath()};
  return std::make_unique<TStagedImage>(burner.GetTool(), std::move(arguments), settings);
}

}  // namespace Orvane::Discs
