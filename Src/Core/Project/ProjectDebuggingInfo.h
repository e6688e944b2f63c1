#pragma once

#include "Core/Actions/Forward.h"
#include "Runtime/Object.h"
#include "Runtime/Text.h"

namespace Orvane {

// The breakpoints of a project, in a file beside the project's.
class TProjectDebuggingInfo : public TObject {
public:
  explicit TProjectDebuggingInfo(TextView projectFileName);

  void SetProjectFilename(TextView fileName);  // an empty one changes nothing
  void Load();
  void Save();
  bool GetModified() const { return FModified; }  // since the last load or save

  void SetBreakpoints(const TActionBreakPointList& breakPoints);
  const Ref<TActionBreakPointList>& GetBreakpoints() const { return FBreakPoints; }

private:
  Text FFileName;
  const Ref<TActionBreakPointList> FBreakPoints;
  bool FModified = false;
};

}  // namespace Orvane
