#pragma once

#include "Runtime/FileStream.h"
#include "Runtime/FileSystem.h"

#include <algorithm>
#include <limits>
#include <memory>

namespace Orvane {

inline constexpr size_t LongestJolietName = 64;

struct DiscImageSettings {
  Text VolumeLabel;
  bool HasJoliet = true;       // long names for Windows; those for Unix are always there
  Ref<TFileStream> BootImage;  // that machines start from; null: none
};
// The files of an image beside those that are added: the boot image, and the catalog that leads to it.
inline constexpr TextView BootFile = u"eltorito.img", BootCatalog = u"eltorito.cat";
// Machines load the boot image as a whole, in sectors of 512 bytes, and start it as it is.
inline int64_t SectorsToBoot(int64_t size) { return std::clamp<int64_t>((size + 511) / 512, 1, 0xFFFF); }

// Gets an image from its first block to its last.
class IDiscImageReceiver {
public:
  virtual ~IDiscImageReceiver() = default;
  virtual void Begin(int64_t size) = 0;
  virtual void Write(BytesView blocks) = 0;
};

// All readers show names and files whole within these limits. Some cut off longer names and larger files.
struct DiscImageLimits {
  size_t NameLength = TextView::npos;
  int64_t FileSize = std::numeric_limits<int64_t>::max();
};

// The image of a disc. Paths in it are relative, with "/" between their names; a folder comes before what is in
// it, and nothing comes twice. What fails raises Exception, and the image is of no more use.
class IDiscImage {
public:
  virtual ~IDiscImage() = default;
  virtual DiscImageLimits GetLimits() const = 0;
  virtual void AddFolder(TextView path) = 0;
  // An exception of `progress` ends the copy.
  virtual void AddFile(TextView path, TFileStream& source, bool keepsTimes, const TCopyProgress& progress) = 0;
  virtual void Write(IDiscImageReceiver& receiver) = 0;  // once, when all is added
};

// The module `Orvane.DiscImages`, whose function "DiscImages" gives this. It makes images with the file
// system ISO 9660, and is loaded only when there is one to make.
struct DiscImageFunctions {
  std::unique_ptr<IDiscImage> (*Create)(const DiscImageSettings& settings);
};

}  // namespace Orvane
