#pragma once

#include "Core/BuildLog/LogExport.h"
#include "Core/Messaging/Forward.h"
#include "Core/Project/Forward.h"
#include "Core/Variables/Forward.h"
#include "Runtime/Exceptions.h"
#include "Runtime/Object.h"
#include "Runtime/Text.h"

namespace Orvane {

// What a run needs of the host of its project, which is in a higher layer.
class IPMApplicationInstance {
public:
  virtual ~IPMApplicationInstance() = default;
  virtual Text GetProjectFileName() const = 0;
  virtual Ref<IMessageChannel> GetActionMessageChannel() const = 0;  // gets all that a run tells
  virtual Ref<TVariableNamespace> GetVariableNameSpace() const = 0;
  virtual void SetEntryActionListID(const Text& value) = 0;  // the target with which the run has begun

  // ---- For actions that deal with the project as a whole. Who only runs one needn't have these. ----

  virtual Ref<TPMProject> GetProject() const { return nullptr; }
  virtual void SaveProjectInfo() {}
  // Writes what the runs have told by now into a file: of the latest build, when no other is named.
  virtual void ExportLog(TPMLogExport /*what*/) { throw Exception(u"Unable to open current log."); }
  // Loads another project, as a part of this one's run: it tells all that it does on the same channel. With shared
  // variables, it has the same environment too.
  virtual Ref<IPMApplicationInstance> IncludeProject(const Text& fileName, bool /*sharesVariables*/) {
    throw Exception(u"Failed to load project: " + fileName);
  }
  virtual Ref<IPMApplicationInstance> GetParent() const { return nullptr; }  // of an included project
};

}  // namespace Orvane
