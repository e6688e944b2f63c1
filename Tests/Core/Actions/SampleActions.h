#pragma once

#include "Core/Actions/Action.h"
#include "Core/Actions/RegisterActionTypes.h"
#include "Core/Actions/ValidateErrorList.h"
#include "Core/Serialization/SerializationRegistry.h"
#include "Core/Variables/VariableNamespace.h"
#include "Runtime/Exceptions.h"

#include <mutex>

// Small actions like those of the packages.
namespace SampleActions {

using namespace Orvane;

class TNoteAction : public TPMAction {
public:
  static void Describe(ClassBuilder<TNoteAction>& c) {
    c.Base<TPMAction>().StoredAs(u"action.note").Title(u"Note").HelpPage(1580, u"Note.html");
    c.Hide({u"PauseInterval"});
  }
  TPMActionType GetActionType() const override { return TPMActionType::atCommentAction; }
  bool GetCanIgnoreFailure() const override { return false; }
  bool Execute() override { return true; }
};

// Its fields say where the walk through the tree goes next. It has variables of its own.
class TBlockAction : public TPMAction, public IOwnsVariableNamespace {
public:
  static void Describe(ClassBuilder<TBlockAction>& c) {
    c.Base<TPMAction>().StoredAs(u"action.block").Title(u"Block");
  }
  bool Execute() override { return true; }
  void HandleParentChanged() override { ParentChanges++; }
  void UpdateNamespaceParent() override { NamespaceUpdates++; }

  int ParentChanges = 0, NamespaceUpdates = 0;
  TPMNextAction Before = TPMNextAction::naFirstChild;
  int Passes = 1;

protected:
  TPMNextAction GetNextActionSource(TPMNextActionSourceState state, TPMNextAction proposed) override {
    if (state == TPMNextActionSourceState::nsBeforeChildren) return Before;
    return --Passes > 0 ? TPMNextAction::naSelf : proposed;
  }
};

enum class TPackMode { pmAdd, pmReplace, pmFreshen };
inline void Describe(EnumBuilder<TPackMode>& e) { e.Members(u"pmAdd pmReplace pmFreshen"); }

class TPackAction : public TPMAction {
public:
  static void Describe(ClassBuilder<TPackAction>& c) {
    c.Base<TPMAction>().StoredAs(u"action.pack").Title(u"Pack Files").Keywords(u"zip archive");
    c.Published(u"ArchiveName", &TPackAction::FArchiveName);
    c.Published(u"BaseFolder", &TPackAction::FBaseFolder);
    c.Published(u"FileMask", &TPackAction::FFileMask);
    c.Published(u"FileSet", &TPackAction::FFileSet);
    c.Published(u"Comment", &TPackAction::FComment);
    c.Published(u"ArchivePassword", &TPackAction::FArchivePassword).Encrypted();
    c.Published(u"CountVariable", &TPackAction::FCountVariable);
    c.Published(u"Files", &TPackAction::FFiles);
    c.Published(u"Exclude", &TPackAction::FExclude);
    c.Published(u"Mode", &TPackAction::FMode).Default();
    c.Published(u"Level", &TPackAction::FLevel).Default();
    c.Published(u"SplitSize", &TPackAction::FSplitSize).Default();
    c.Published(u"Ratio", &TPackAction::FRatio);
    c.Published(u"Recurse", &TPackAction::FRecurse).Default();
    c.Published(u"HiddenFiles", &TPackAction::FHiddenFiles).Default();
    c.Published(u"StorePaths", &TPackAction::FStorePaths).Default();
    c.Published(u"Verify", &TPackAction::FVerify).Default();
    c.Published(u"DeleteSources", &TPackAction::FDeleteSources).Default();
    c.Published(u"SkipEmpty", &TPackAction::FSkipEmpty).Default();
    c.Published(u"FailIfNone", &TPackAction::FFailIfNone).Default();
    c.Captions({u"[Archive]", u"ArchiveName=Archive Name"}).Help({u"ArchiveName=The file to pack into"});
    c.NotSearched({u"ArchivePassword"});
  }

  Text GetFormattedDescription() const override { return u"Pack " + FFileMask; }
  bool Validate(TPMActionValidationError& error) override {
    if (FArchiveName == u"?") throw Exception(u"Unreadable");
    if (FArchiveName.empty()) error.AddError(u"ArchiveName", u"There is no archive name");
    return !FArchiveName.empty();
  }

  Text FArchiveName, FBaseFolder, FFileMask = u"*.*", FFileSet, FComment, FArchivePassword;
  TVariableName FCountVariable;
  TStrings FFiles, FExclude;
  TPackMode FMode = TPackMode::pmReplace;
  int32_t FLevel = 6;
  uint64_t FSplitSize = 0;
  double FRatio = 0;
  bool FRecurse = true, FHiddenFiles = false, FStorePaths = true, FVerify = false, FDeleteSources = false;
  bool FSkipEmpty = false, FFailIfNone = true;
};

inline void RegisterSampleActions() {
  static std::once_flag once;
  std::call_once(once, [] {
    RegisterActionTypes();
    TSerializationRegistry::RegisterClasses<TNoteAction, TBlockAction, TPackAction>();
  });
}

}  // namespace SampleActions
