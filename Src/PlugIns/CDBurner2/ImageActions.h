#pragma once

#include "PlugIns/CDBurner2/BurnerAction.h"
#include "PlugIns/CDBurner2/ImageContent.h"

namespace Orvane::Discs {

// What is put on a disc: selected files, or those of a file set.
class TImageAction : public TPMCDBurnerBaseAction {
public:
  static void Describe(ClassBuilder<TImageAction>& c);

protected:
  void AfterConstruction() override;

  // What editors call the settings, below the heading of the action.
  template <class T> static void DescribeImage(ClassBuilder<T>& c, TextView heading) {
    c.Captions({heading, u"VolumeLabel=Volume Label", u"JolietFS=Joliet Filesystem",
                u"FailIfFilesMissing=Fail if files missing", u"ReportFilesAdded=Report Files Added",
                u"FailIfBigImage=Fail if Image too Large", u"MaxImageSize=Max Image Size"});
    c.Help({u"VolumeLabel=Volume label of the disc.",
            u"JolietFS=Joliet Filesystem enables long file names. Joliet filenames can be up to 64 characters "
            u"long including the extension.  If Joliet is off then ISO9660 filenames and volume label will be "
            u"used.",
            u"FailIfFilesMissing=Fail the action if any files in the file list are missing",
            u"ReportFilesAdded=Reports each file or folder which is added to the image/cd",
            u"MaxImageSize=Specifies the maximum size of the image in MegaBytes (MB)",
            u"FailIfBigImage=Fail the build if the image is greater than a certain size.  See Max Image Size"});
  }

  std::unique_ptr<IDiscImage> NewImage(const DiscImageSettings& settings) const;
  // The image goes into the file that `open` gives once it is known how large it is. It may take the place of an
  // older one.
  using TNewImage = std::function<std::unique_ptr<IDiscImage>(const DiscImageSettings& settings)>;
  using TOpenFile = std::function<Ref<TStream>()>;
  void MakeImage(const TNewImage& newImage, const TOpenFile& open, const Text& oldImage = {});

  bool FUDFFS = false, FUseFileSet = false;
  Text FFileSetName;

private:
  friend class TImageWriter;
  struct TFileSetFiles {
    std::vector<Text> Paths;
    Text Folder;  // they lie below it
  };
  TFileSetFiles FilesOfFileSet() const;
  Text GetLabel();
  DiscImageSettings ExpandSettings();
  [[noreturn]] void FailToCreate(const Text& reason);
  void CheckSize(int64_t size);

  TStrings FFileList;
  TContentRules FRules;
  Text FVolumeLabel, FBootImage;
  bool FJolietFS = true, FFailIfBigImage = false;
  int64_t FMaxImageSize = 0;  // in megabytes
};

class TPMCDBurnCDAction : public TImageAction {
public:
  static void Describe(ClassBuilder<TPMCDBurnCDAction>& c);
  Text GetFormattedDescription() const override;
  bool Execute() override;

private:
  TSessions FindSessions(const TRecorder& burner, const TMedia& media);  // to which the new one is added

  bool FImportSession = false;
};

class TPMCDCreateISOAction : public TImageAction {
public:
  static void Describe(ClassBuilder<TPMCDCreateISOAction>& c);
  bool Execute() override;

private:
  Text FISOFile;
};

}  // namespace Orvane::Discs
