#pragma once

#include "Core/BuildContext/Forward.h"
#include "Core/VarLens/ReferableObjects.h"
#include "Runtime/ClassInfo.h"
#include "Runtime/DispatchWrapper.h"

namespace Orvane {

// A file whose change has started the build.
class TPMTriggerFileInfo : public TPMInterfacedDispatchWrapper {
public:
  static void Describe(ClassBuilder<TPMTriggerFileInfo>& c);
  TPMTriggerFileInfo(Text fileName, Text version, Text userName, Text action, Text comment);

  const Text& GetFileName() const { return FFileName; }
  const Text& GetVersion() const { return FVersion; }
  const Text& GetUserName() const { return FUserName; }
  const Text& GetAction() const { return FAction; }
  const Text& GetComment() const { return FComment; }
  Text ToString() const;     // "main.c|edit|ann|Mended"
  Text ToXMLString() const;  // as LoadFromFile reads it

private:
  const Text FFileName, FVersion, FUserName, FAction, FComment;
};

// The trigger files, as references, scripts and actions know them. The host fills the list before a build
// runs.
class TPMTriggerFiles : public TPMInterfacedDispatchWrapper, public IReferableTriggerFiles {
public:
  static void Describe(ClassBuilder<TPMTriggerFiles>& c);

  int GetCount() const override { return int(FItems.size()); }
  Ref<TPMTriggerFileInfo> GetItem(int32_t index) const;  // null when there is none
  TReferableTriggerFile GetFile(int index) const override;
  Text GetFileName() const override { return FFileName; }  // that was loaded last
  const Text& GetTriggerName() const { return FTriggerName; }
  Text ToString() const;  // a line for each file

  void Clear() { FItems.clear(); }
  void Add(const Text& fileName, const Text& version, const Text& userName, const Text& action,
           const Text& comment);
  // These replace the list. They return false when the file can't be read, or there is no context.
  bool LoadFromFile(const Text& fileName);
  bool LoadFromHalyardContext(const Ref<TPMHalyardContext>& context);

protected:
  TextView GetDefaultMember() const override { return u"Item"; }

private:
  std::vector<Ref<TPMTriggerFileInfo>> FItems;
  Text FFileName, FTriggerName;
};

Ref<TPMTriggerFiles> TriggerFiles();  // the list of the process
void ShutDownTriggerFiles();          // the next one is new

}  // namespace Orvane
