#pragma once

#include "Runtime/DateTime.h"
#include "Runtime/Enumeration.h"

namespace Orvane {

enum class TFileTimes { ftCreated, ftModified, ftAccessed };
inline void Describe(EnumBuilder<TFileTimes>& e) { e.Members(u"ftCreated ftModified ftAccessed"); }

// A file's times, in local time and to the millisecond. Nothing here raises: what can't be had or done is
// told by the result.
struct TFileStamps {
  TDateTime Created, Modified, Accessed;
};
std::optional<TFileStamps> GetFileTimes(TextView fileName);
std::optional<TDateTime> GetFileTimes(TextView fileName, TFileTimes which);

// No file system lets the time of creation be set: it is passed over among all three, and false when asked
// for alone.
bool SetFileTimes(TextView fileName, const TFileStamps& times);
bool SetFileTimes(TextView fileName, TFileTimes which, TDateTime time);

// To two seconds: so old files and archives keep the times of files.
TDateTime ToFileDate(TDateTime time);

}  // namespace Orvane
