#pragma once

#include "Core/Messaging/Forward.h"
#include "Core/Project/Forward.h"
#include "Core/Variables/Forward.h"
#include "Runtime/Object.h"
#include "Runtime/Text.h"

namespace Orvane {

// What a run needs of the host of its project, which lives further up.
class IPMApplicationInstance {
public:
  virtual ~IPMApplicationInstance() = default;
  virtual const Ref<TPMProject>& GetProject() const = 0;
  virtual Text GetProjectFileName() const = 0;
  virtual Ref<IMessageChannel> GetActionMessageChannel() const = 0;  // gets all that a run tells
  virtual Ref<TVariableNamespace> GetVariableNameSpace() const = 0;
  virtual void SetEntryActionListID(const Text& value) = 0;  // the target with which the run has begun
  // Loads another project, which is to run as a part of this one. Any thread of the run may call it.
  virtual Ref<IPMApplicationInstance> IncludeProject(const Text& fileName, bool sharesVariables) = 0;
};

}  // namespace Orvane
