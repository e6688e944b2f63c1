/*
 * Fixes the numbers by which a host tells its caller how it ended.
 */
#pragma once

#include "Runtime/Text.h"

namespace Orvane {

// What the process of a host returns.
enum class TReturnCode : int32_t {
  OK = 0,
  RunFailed = 1,
  InvalidArgs = 2,
  FileNotFound = 3,
  ExpectedLogFile = 4,
  LogFileProblem = 5,
  InvalidProject = 6,
  ProjThreadException = 7,
  RunAborted = 8,
  ProjectLoadError = 9,
  InitError = 10,
  ValidationError = 11,
  PackageError = 12,
  RequiredPackageNotLoaded = 13,
  ErrorSettingVariable = 14,
  UnhandledException = 15,
  ParamFileMissing = 16,
  ParamFileError = 17,
  // From here on the numbers have gaps: 18 to 20, 22 and 24 belong to no enumerator.
  ProjectInfoReadOnly = 21,
  EmptyMainActionList = 23,
  NoMSXML = 25,
  Terminated = 9999
};

Text ReturnCodeToText(int32_t code);

}  // namespace Orvane
