#include "PlugIns/FileAndMiscPackage/Images/Orientation.h"

#include <algorithm>

namespace Orvane::Files {

static constexpr BytesView NotesBegin("Exif\0\0", 6);

TOrientation::TOrientation(Bytes& data) : FData(data) {
  const auto hasNotes = [&](size_t at) {
    return data.compare(std::min(at, data.size()), NotesBegin.size(), NotesBegin) == 0;
  };
  // A JPEG file is a row of segments, each with its length; the picture comes last.
  constexpr uint32_t notes = 0xFFE1, picture = 0xFFDA;
  size_t at = 2;
  while (Read(at, 2) > 0xFF00 && Read(at, 2) != picture && !(Read(at, 2) == notes && hasNotes(at + 4)))
    at += 2 + Read(at + 2, 2);
  if (hasNotes(0)) FindIn(0);
  else if (hasNotes(at + 4)) FindIn(at + 4);
}

// The notes are a table as in TIFF files: entries of twelve bytes, with a tag, a type, a count and a value.
void TOrientation::FindIn(size_t notes) {
  constexpr uint32_t orientation = 0x0112;
  const size_t start = notes + NotesBegin.size();
  FIsBigEndian = BytesView(FData).substr(start).starts_with("MM");
  const size_t table = start + Read(start + 4, 4);
  const size_t count = Read(table, 2);
  for (size_t entry = table + 2; entry < table + 2 + count * 12; entry += 12)
    if (Read(entry, 2) == orientation && entry + 10 <= FData.size()) FPlace = entry + 8;
}

uint32_t TOrientation::Read(size_t at, size_t size) const {
  if (at + size > FData.size()) return 0;
  uint32_t value = 0;
  for (size_t i = 0; i < size; i++) value = value << 8 | uint8_t(FData[at + (FIsBigEndian ? i : size - 1 - i)]);
  return value;
}

int TOrientation::Get() const { return FPlace == 0 ? 0 : int(Read(FPlace, 2)); }

void TOrientation::Reset() {
  if (FPlace == 0) return;
  FData[FPlace] = FIsBigEndian ? 0 : 1;
  FData[FPlace + 1] = FIsBigEndian ? 1 : 0;
}

}  // namespace Orvane::Files
