/*
 * Declares the action that calls a target, which it knows by ID only and looks up anew whenever it
 * needs it. The parameter values can be reached as objects through GetTargetParamValueList or as
 * text through GetParameters and SetParameters, and both work on the same list. What a call leaves
 * behind is the pair of error texts, valid until the next Execute.
 */
#pragma once

#include "Core/Actions/Action.h"
#include "Core/Actions/ActionEditing.h"
#include "Core/Actions/TargetReference.h"
#include "Core/Targets/Forward.h"
#include "Core/Variables/TargetParamValues.h"

namespace Orvane {

// Runs another target of the project, as a subroutine: with values for its parameters, and for variables that
// get the values of parameters when it returns.
class TRunActionListAction : public TPMAction,
                             public ITargetReference,
                             public IActionSearchInternals,
                             public IActionRenameVariableReferences {
public:
  static void Describe(ClassBuilder<TRunActionListAction>& c);
  TPMActionType GetActionType() const override { return TPMActionType::atRunActionListAction; }
  Text GetFormattedDescription() const override;
  bool Execute() override;
  void TellMistakes(const TTellMistake& tell) const override;

  const Text& GetActionListID() const { return FActionListID; }
  void SetActionListID(const Text& value) { FActionListID = value; }
  void SetActionListByName(const Text& name);
  Text GetReferredTargetID() const override { return FActionListID; }
  void SetReferredTargetID(const Text& targetID) override { FActionListID = targetID; }

  // Refers to the field itself. Loading can put another list there, so a copied Ref may be left
  // with the old one.
  const Ref<TTargetParamValueList>& GetTargetParamValueList() const { return FParamValues; }
  Text GetParameters() const;  // "Name=Value", a line for each
  void SetParameters(const Text& value);
  // The names of the parameters, in the order of the list and without removing duplicates.
  std::vector<Text> GetDefinedVariables() const override;

  // The errors of the target, if it has failed.
  Text GetErrors() const override;
  Text GetErrorActionDescription() const override;

  void DoInternalSearch(const TSearchTestStringFunc& test,
                        const TSearchRegisterResultProc& registerResult) const override;
  void DoInternalReplace(TextView propertyPath, const Text& oldValue, const Text& newValue,
                         bool ignoreCase) override;
  void RenameVariableReference(const TStrings& newNames) override;

  void GetChildren(const TSerializeChildProc& proc) const override;
  void AddChildObject(const Ref<TSerializableObject>& child) override;

private:
  Ref<TTarget> FindTarget() const;
  std::vector<Text> GetLines() const;
  // Expects a target that was found and has actions; Execute checks both.
  bool Call(const Ref<TTarget>& target);

  // Empty as long as no target is selected, which makes Execute fail.
  Text FActionListID;
  bool FFailIfActionListEmpty = false, FResetDependencyChain = false;
  // Never null: it is made with the action, and AddChildObject replaces it only with a list that
  // it has got.
  Ref<TTargetParamValueList> FParamValues = Make<TTargetParamValueList>();
  Text FTargetErrors, FTargetErrorActionDescription;
};

}  // namespace Orvane
