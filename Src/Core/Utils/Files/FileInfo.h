#pragma once

#include "Runtime/DateTime.h"

namespace Orvane {

class TStream;

struct TFileInfo {
  static TDateTime GetFileDateTime(TextView fileName);  // its last change; 0 when there is no such file
  // False for folders and what is missing. Times are local, and to two seconds: so old files and archives
  // keep them.
  static bool GetFileInfo(TextView fileName, TDateTime& created, TDateTime& modified, int64_t& size);

  // New, empty files for the user alone. The first is named after three characters of the prefix and lies in
  // the temporary folder when no other is given.
  static Text GetTemporaryFileName(TextView prefix, TextView folder = {});
  // Prefix and extension, with a number between them when that name is taken. Empty when no file can be made;
  // errno then tells why.
  static Text GetUniqueTempFile(TextView prefix, TextView extension);

  static bool IsFileSameExceptExt(TextView file1, TextView file2);
  static Text GetFileCRC(TextView fileName);  // CRC-32: "$352441C2"
  static Text GetFileCRC(TStream& file);
};

}  // namespace Orvane
