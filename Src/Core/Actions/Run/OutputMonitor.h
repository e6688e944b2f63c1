#pragma once

#include "Core/Actions/ActionTypes.h"
#include "Core/Actions/Forward.h"
#include "Core/Serialization/SerializableObject.h"
#include "Runtime/RegularExpression.h"

#include <optional>

namespace Orvane {

enum class TMonitorMatchMode { mmString, mmWildcard, mmRegex };
inline void Describe(EnumBuilder<TMonitorMatchMode>& e) { e.Members(u"mmString mmWildcard mmRegex"); }

enum class TMonitorBehaviour {
  mbFailIfFound, mbFailIfNotFound, mbSucceedIfFound, mbSucceedIfNotFound, mbSuppress, mbSuppressNonMatching,
  mbTerminateIfFound, mbFirstMatchToVariable, mbLastMatchToVariable, mbAllMatchesToVariable,
  mbMatchCountToVariable
};
inline void Describe(EnumBuilder<TMonitorBehaviour>& e) {
  e.Members(
      u"mbFailIfFound mbFailIfNotFound mbSucceedIfFound mbSucceedIfNotFound mbSuppress mbSuppressNonMatching "
      u"mbTerminateIfFound mbFirstMatchToVariable mbLastMatchToVariable mbAllMatchesToVariable "
      u"mbMatchCountToVariable");
}

// A rule for the messages of an action: what to look for in them, and what happens then.
class TPMActionOutputMonitor : public TSerializableObject {
public:
  static void Describe(ClassBuilder<TPMActionOutputMonitor>& c);

  TMonitorMatchMode GetMatchMode() const { return FMatchMode; }
  void SetMatchMode(TMonitorMatchMode value) { FMatchMode = value; }
  TMonitorBehaviour GetBehaviour() const { return FBehaviour; }
  void SetBehaviour(TMonitorBehaviour value) { FBehaviour = value; }
  const Text& GetMatchString() const { return FMatchString; }
  void SetMatchString(const Text& value) { FMatchString = value; }
  bool GetCaseSensitive() const { return FCaseSensitive; }
  void SetCaseSensitive(bool value) { FCaseSensitive = value; }
  bool GetWholeWords() const { return FWholeWords; }
  void SetWholeWords(bool value) { FWholeWords = value; }
  const TVariableName& GetVariableName() const { return FVariableName; }
  void SetVariableName(const TVariableName& value) { FVariableName = value; }
  bool KeepsText() const;  // of the messages, in its variable

  // ---- While the action runs, one call at a time ----

  void Reset() { FWatch = {}; }  // before each try
  // Sees a message, and may change it. False: it is suppressed. What the message was tagged as before is lost.
  bool MonitorOutput(TPMAction& action, Text& message, TStatusTag& tag);
  // After a try: what has been seen may make another result of it.
  bool GetResult(bool result, TPMAction& action) const;

private:
  void PreparePattern(const TPMAction& action);
  bool MonitorLine(TPMAction& action, TextView line, TStatusTag& tag);
  bool HandleMatch(TPMAction& action, TextView line, const std::vector<TMatch>& matches, TStatusTag& tag);
  void Terminate(TPMAction& action, TextView line);

  struct TWatch {
    int32_t MatchCount = 0;
    Text Captured;
    Text MatchString;  // expanded, as the pattern was made from it
    std::optional<TRegularExpression> Pattern;
    Text Error;  // after one it sees nothing more
    bool HasTerminateFailed = false;
  };
  TWatch FWatch;

  TMonitorMatchMode FMatchMode = TMonitorMatchMode::mmString;
  TMonitorBehaviour FBehaviour = TMonitorBehaviour::mbFailIfFound;
  Text FMatchString;
  bool FCaseSensitive = false, FWholeWords = false;
  TVariableName FVariableName;
};

}  // namespace Orvane
