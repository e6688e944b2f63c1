#pragma once

#include "Core/Targets/Forward.h"
#include "Core/Targets/RootAction.h"
#include "Core/Utils/Types.h"
#include "Runtime/NameMap.h"

namespace Orvane {

// A named list of actions that can be run, with its parameters and the targets that must have run before it.
// Its actions find their variables among the parameters, and from there outward in the project.
//
// While a project runs, only the facts of the run change in it.
class TTarget : public TSerializableObject {
public:
  static void Describe(ClassBuilder<TTarget>& c);

  TTarget();
  // For actions that run as a part of the target with that ID, such as those of a parallel branch.
  TTarget(const Text& targetID, const Ref<TVariableNamespace>& variables);

  // The ID by which others refer to the target; copies share it. The object ID is that of this object alone.
  const Text& GetTargetID() const { return FTargetID; }
  void SetTargetID(const Text& value) { FTargetID = value; }
  void GenerateNewID();  // for both; the collection finds it only after its FixUpIds
  const Text& GetListName() const { return FName; }
  void SetListName(const Text& value);
  bool GetIsMain() const { return FIsMain; }  // a run starts with it unless another one is named
  void SetIsMain(bool value) { FIsMain = value; }
  bool GetIsPseudoActionList() const { return FIsPseudo; }
  bool GetIsIncluded() const { return FIsIncluded; }  // its project runs as a part of another one
  void SetIsIncluded(bool value) { FIsIncluded = value; }

  // The project becomes the root of all that is in the target, and its variables lie around the parameters.
  void SetProject(const Ref<IActionProject>& value);
  const Ref<TTargetParametersCollection>& GetParameters() const { return FParameters; }
  const Ref<TTargetDependencies>& GetDependencies() const { return FDependencies; }

  const Ref<TRootAction>& GetRootAction() const { return FRootAction; }
  int32_t GetActionCount() const;  // at all depths
  bool HasActions() const;         // any that can run
  void Clear();                    // of all actions
  // Each action before those below it; the root first.
  void ForEachAction(const std::function<void(TPMAction&)>& visit) const;
  // The first of them, or null. Letter case counts.
  Ref<TPMAction> FindActionByID(TextView id) const;
  Ref<TPMAction> FindActionByOriginalID(TextView id) const;
  Ref<TPMAction> FindActionByDescription(TextView description) const;

  bool ValidateActionList(const Ref<TObject>& applicationInstance, TPMActionValidateErrorList& errorList);
  void ReloadAllCustomActionsFromPackageDefs();
  void ResetLocalVariablesForDesignTime();
  // Makes dependencies and actions that refer to a target by one of these IDs refer to it by the new one.
  void ChangeTargetReferences(const NameMap<Text>& newIDs);

  // For a run beside that of this target: the same actions with new IDs, and the same parameters within
  // `variables`. The copy holds its root, which is the project unless another one is given, but not these.
  Ref<TTarget> Clone(const Ref<TSerializableObject>& newRoot, const Ref<TVariableNamespace>& variables) const;

  // ---- Its run ----

  TTargetState GetStatus() const { return FStatus; }
  void SetStatus(TTargetState value) { FStatus = value; }
  int32_t GetRunInstance() const { return FRunInstance; }  // starts in this build
  void SetRunInstance(int32_t value) { FRunInstance = value; }
  void IncRunInstance() { FRunInstance++; }
  const Text& GetParentID() const { return FParentID; }  // the action that has called it
  void SetParentID(const Text& value) { FParentID = value; }
  const Text& GetParentInstanceID() const { return FParentInstanceID; }
  void SetParentInstanceID(const Text& value) { FParentInstanceID = value; }
  void Reset();  // before a build

  void GetChildren(const TSerializeChildProc& proc) const override;
  void AddChildObject(const Ref<TSerializableObject>& child) override;
  void Loaded() override;

private:
  friend class TTargetCollection;
  void SetParameters(const Ref<TTargetParametersCollection>& value);
  void SetRootAction(const Ref<TRootAction>& value);
  void TakeActionsOf(const TPMAction& root);

  Text FTargetID = GetObjectID(), FName;
  WeakRef<TTargetCollection> FCollection;  // finds it by name, so it is told of a new one
  Ref<TSerializableObject> FCopyRoot;            // kept alive for a copy
  Ref<TRootAction> FRootAction;
  // Read without a root: in old files the actions are below a plain one, and who writes a file by hand may
  // leave it out.
  TPMAction::TChildren FLooseActions;
  bool FHasReadRoot = false;
  Ref<TTargetParametersCollection> FParameters;
  Ref<TTargetDependencies> FDependencies;
  bool FIsMain = false, FIsPseudo = false, FIsIncluded = false;

  std::atomic<TTargetState> FStatus = TTargetState::asStopped;
  std::atomic<int32_t> FRunInstance = 0;
  Text FParentID, FParentInstanceID;
};

}  // namespace Orvane
