#include "PlugIns/DelphiPackage/Resources/ResourceFile.h"

#include "Runtime/Encoding.h"
#include "Runtime/Exceptions.h"
#include "Runtime/FileSystem.h"
#include "Runtime/Numbers.h"

#include <algorithm>

namespace Orvane::Delphi {
namespace {

constexpr TextView IconType = u"3", IconGroupType = u"14", ManifestType = u"24";

// Numbers have their lowest byte first.
uint32_t NumberAt(BytesView bytes, size_t at, size_t size) {
  if (at > bytes.size() || bytes.size() - at < size) throw Exception(u"The resources are damaged");
  uint32_t number = 0;
  for (size_t i = size; i-- > 0;) number = number << 8 | uint8_t(bytes[at + i]);
  return number;
}
void AppendNumber(Bytes& bytes, uint32_t number, size_t size) {
  for (size_t i = 0; i < size; i++) bytes += char(number >> 8 * i & 0xFF);
}

class TResourceReader {
public:
  explicit TResourceReader(BytesView file) : FFile(file) {}

  std::vector<TResource> ReadAll() {
    std::vector<TResource> resources;
    while (FPosition < FFile.size()) resources.push_back(ReadOne());
    return resources;
  }

private:
  // A resource begins with the sizes of its data and of its header; then come type, name, fields that aren't
  // needed, and the data.
  TResource ReadOne() {
    const size_t start = FPosition;
    const uint32_t dataSize = ReadNumber(4), headerSize = ReadNumber(4);
    TResource resource;
    resource.Type = ReadName();
    resource.Name = ReadName();
    const size_t data = start + headerSize;
    if (data < FPosition || data > FFile.size() || FFile.size() - data < dataSize)
      throw Exception(u"The resources are damaged");
    resource.Data = FFile.substr(data, dataSize);
    FPosition = (data + dataSize + 3) / 4 * 4;
    return resource;
  }
  uint32_t ReadNumber(size_t size) {
    FPosition += size;
    return NumberAt(FFile, FPosition - size, size);
  }
  Text ReadName() {
    constexpr uint32_t isNumber = 0xFFFF;
    uint32_t unit = ReadNumber(2);
    if (unit == isNumber) return IntToText(ReadNumber(2));
    Text name;
    for (; unit != 0; unit = ReadNumber(2)) name += char16_t(unit);
    return name;
  }

  const BytesView FFile;
  size_t FPosition = 0;
};

const TResource* FindResource(const std::vector<TResource>& resources, TextView type, TextView name) {
  const auto found = std::ranges::find_if(
      resources, [&](const TResource& each) { return each.Type == type && SameText(each.Name, name); });
  return found == resources.end() ? nullptr : &*found;
}

// An icon file begins with a directory of its images. A group of icons has the same directory, but with the
// name of each image in place of its position.
class TIconFile {
public:
  explicit TIconFile(uint32_t count) : FPosition(6 + count * 16) {
    AppendNumber(FDirectory, 0, 2);
    AppendNumber(FDirectory, 1, 2);
    AppendNumber(FDirectory, count, 2);
  }
  void Add(BytesView look, const Bytes& image) {  // 8 bytes: size, colours, planes and depth
    FDirectory += look;
    AppendNumber(FDirectory, uint32_t(image.size()), 4);
    AppendNumber(FDirectory, FPosition, 4);
    FPosition += uint32_t(image.size());
    FImages += image;
  }
  Bytes Content() const { return FDirectory + FImages; }

private:
  Bytes FDirectory, FImages;
  uint32_t FPosition;
};

Bytes IconOfGroup(const std::vector<TResource>& resources, BytesView group) {
  const uint32_t count = NumberAt(group, 4, 2);
  TIconFile file(count);
  for (size_t entry = 6; entry < 6 + count * size_t(14); entry += 14) {
    const Text name = IntToText(NumberAt(group, entry + 12, 2));
    const TResource* image = FindResource(resources, IconType, name);
    if (!image) throw Exception(u"The icon lacks its image " + name);
    file.Add(group.substr(entry, 8), image->Data);
  }
  return file.Content();
}

// The image is a bitmap of twice its height, as the mask lies below it.
Bytes IconOfImage(const Bytes& image) {
  Bytes look;
  AppendNumber(look, NumberAt(image, 4, 4), 1);
  AppendNumber(look, NumberAt(image, 8, 4) / 2, 1);
  AppendNumber(look, 0, 2);
  AppendNumber(look, NumberAt(image, 12, 4), 4);
  TIconFile file(1);
  file.Add(look, image);
  return file.Content();
}

}  // namespace

std::vector<TResource> LoadResourceFile(TextView fileName) {
  return TResourceReader(FileSystem::ReadFile(fileName)).ReadAll();
}

std::optional<Bytes> FindIcon(const std::vector<TResource>& resources, TextView name) {
  if (const TResource* group = FindResource(resources, IconGroupType, name))
    return IconOfGroup(resources, group->Data);
  if (const TResource* image = FindResource(resources, IconType, name)) return IconOfImage(image->Data);
  return std::nullopt;
}

std::optional<Text> FindManifest(const std::vector<TResource>& resources) {
  const TResource* manifest = FindResource(resources, ManifestType, u"1");
  if (!manifest) return std::nullopt;
  BytesView text = manifest->Data;
  const BytesView mark = TEncoding::Utf8().Preamble();
  if (text.starts_with(mark)) text.remove_prefix(mark.size());
  return FromUtf8(text);
}

}  // namespace Orvane::Delphi
