#pragma once

#include "Core/Utils/Types.h"
#include "Runtime/Object.h"

#include <optional>

// What references ask of the objects that they can name. The classes of these objects are in higher layers.
namespace Orvane {

class IReferablePropertySet {
public:
  virtual ~IReferablePropertySet() = default;
  virtual Text ToString() const = 0;
  virtual std::vector<Text> GetMemberNames() const = 0;
  virtual std::optional<Text> TryGetProperty(TextView name) const = 0;
};

class IReferableFileSet {
public:
  virtual ~IReferableFileSet() = default;
  virtual int GetCount() const = 0;
  virtual Text GetFileName(int index) const = 0;  // empty when there is none
  virtual TFileSetQuoteType GetOutputQuoting() const = 0;
  virtual TFileSetSepType GetOutputSeparator() const = 0;
  virtual Text GetFileListAsString(TFileSetQuoteType quoting, TFileSetSepType separator) const = 0;
};

struct TReferableTriggerFile {
  Text FileName, UserName, Action, Comment;
};

// The files whose change has started the build.
class IReferableTriggerFiles {
public:
  virtual ~IReferableTriggerFiles() = default;
  virtual int GetCount() const = 0;
  virtual TReferableTriggerFile GetFile(int index) const = 0;  // of those that there are
  virtual Text GetFileName() const = 0;                        // of the list itself
};

class IReferableProject {
public:
  virtual ~IReferableProject() = default;
  virtual Text GetName() const = 0;  // its path
  // The first set of that name, ignoring case, or nothing.
  virtual Ref<IReferablePropertySet> FindPropertySet(TextView name) const = 0;
  virtual Ref<IReferableFileSet> FindFileSet(TextView name) const = 0;
  virtual std::vector<Text> GetReferableNames() const = 0;          // of all these sets
  virtual Ref<IReferableTriggerFiles> GetTriggerFiles() const = 0;  // those of the process
};

}  // namespace Orvane
