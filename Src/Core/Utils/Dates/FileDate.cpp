#include "Core/Utils/Dates/FileDate.h"

#include "Runtime/Exceptions.h"
#include "Runtime/FileSystem.h"

namespace Orvane {
namespace {

bool TrySetTimes(TextView fileName, std::optional<TDateTime> modified, std::optional<TDateTime> accessed) {
  try {
    FileSystem::SetTimes(fileName, modified, accessed);
    return true;
  } catch (const EOSError&) {
    return false;
  }
}

}  // namespace

std::optional<TFileStamps> GetFileTimes(TextView fileName) {
  auto entry = FileSystem::Find(fileName);
  if (!entry) return std::nullopt;
  return TFileStamps{entry->Created, entry->Modified, entry->Accessed};
}

std::optional<TDateTime> GetFileTimes(TextView fileName, TFileTimes which) {
  static constexpr TDateTime TFileStamps::*fields[] = {&TFileStamps::Created, &TFileStamps::Modified,
                                                       &TFileStamps::Accessed};
  auto times = GetFileTimes(fileName);
  return times ? std::optional((*times).*fields[int(which)]) : std::nullopt;
}

bool SetFileTimes(TextView fileName, const TFileStamps& times) {
  return TrySetTimes(fileName, times.Modified, times.Accessed);
}

bool SetFileTimes(TextView fileName, TFileTimes which, TDateTime time) {
  switch (which) {
    case TFileTimes::ftModified: return TrySetTimes(fileName, time, std::nullopt);
    case TFileTimes::ftAccessed: return TrySetTimes(fileName, std::nullopt, time);
    default: return false;
  }
}

TDateTime ToFileDate(TDateTime time) {
  DateParts parts = DecodeDateTime(time);
  parts.Second -= parts.Second % 2;
  parts.Millisecond = 0;
  return EncodeDateTime(parts);
}

}  // namespace Orvane
