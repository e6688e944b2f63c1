/*
 * Translates the number of a return code into its name in capitals.
 */
#include "Core/ReturnCodes.h"

namespace Orvane {

// The cast is defined for every int32_t, since the enum has a fixed underlying type. A number
// without an enumerator matches no case and reaches the text at the end: 3 gives FILENOTFOUND, 18
// gives Unknown Error Code.
Text ReturnCodeToText(int32_t code) {
  // There is no default case, so a compiler that warns about unhandled enumerators can point to a
  // code that was added without a text here.
  switch (TReturnCode(code)) {
    case TReturnCode::OK: return u"OK";
    case TReturnCode::RunFailed: return u"RUNFAILED";
    case TReturnCode::InvalidArgs: return u"INVALIDARGS";
    case TReturnCode::FileNotFound: return u"FILENOTFOUND";
    case TReturnCode::ExpectedLogFile: return u"EXPECTEDLOGFILE";
    case TReturnCode::LogFileProblem: return u"LOGFILEPROBLEM";
    case TReturnCode::InvalidProject: return u"INVALIDPROJECT";
    case TReturnCode::ProjThreadException: return u"PROJTHREADEXCEPTION";
    case TReturnCode::RunAborted: return u"RUNABORTED";
    case TReturnCode::ProjectLoadError: return u"PROJECTLOADERROR";
    case TReturnCode::InitError: return u"INITERROR";
    case TReturnCode::ValidationError: return u"VALIDATIONERROR";
    case TReturnCode::PackageError: return u"PACKAGEERROR";
    case TReturnCode::RequiredPackageNotLoaded: return u"REQUIREDPACKAGENOTLOADED";
    case TReturnCode::ErrorSettingVariable: return u"ERRORSETTINGVARIABLE";
    case TReturnCode::UnhandledException: return u"UNHANDLEDEXCEPTION";
    case TReturnCode::ParamFileMissing: return u"PARAMFILEMISSING";
    case TReturnCode::ParamFileError: return u"PARAMFILEERROR";
    case TReturnCode::ProjectInfoReadOnly: return u"PROJECTINFOREADONLY";
    case TReturnCode::EmptyMainActionList: return u"EMPTYMAINACTIONLIST";
    case TReturnCode::NoMSXML: return u"NOMSXML";
    case TReturnCode::Terminated: return u"TERMINATED";
  }
  return u"Unknown Error Code";
}

}  // namespace Orvane
