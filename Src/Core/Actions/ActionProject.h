#pragma once

#include "Core/Variables/Forward.h"
#include "Runtime/Object.h"
#include "Runtime/Text.h"

namespace Orvane {

// What actions need of the project that they belong to.
class IActionProject {
public:
  virtual ~IActionProject() = default;
  virtual Ref<TVariableNamespace> GetVariables() const = 0;
  virtual Text GetFileName() const = 0;
  virtual Text GetGlobalScriptText(TextView language) = 0;  // what all scripts of that language can use

  // Values that actions keep between runs, in a file beside the project. A value that isn't there is an empty
  // text. What an action keeps for each of many things, such as the files of a loop, has "ID/THING" in place of the ID,
  // and is forgotten a year after its LastRunUTC.
  virtual void ProjectInfoActionPersistValue(const Text& actionID, const Text& name, const Text& value) = 0;
  virtual Text ProjectInfoActionRetrieveValue(const Text& actionID, const Text& name) const = 0;
  virtual void ProjectInfoActionClearPersistValues(const Text& actionID) = 0;
  // Of a project that is included in a branch: tells its run from those that other branches may do with other values,
  // such as for Debug and for Release. Otherwise empty.
  virtual Text GetConfiguration() const { return {}; }
};

}  // namespace Orvane
