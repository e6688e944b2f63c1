#pragma once

#include "Core/Actions/Action.h"

namespace Orvane {

// The node that the actions of a target hang under; it isn't shown. They find their variables through it. It never
// runs itself, and so its settings and scripts do nothing.
class TRootAction : public TPMAction {
public:
  static void Describe(ClassBuilder<TRootAction>& c) { c.Base<TPMAction>().StoredAs(u"trootaction"); }

  // Held weakly. Without one, or when it is gone, the variables of the project count.
  void SetVariableNameSpace(const Ref<TVariableNamespace>& value);
  Ref<TVariableNamespace> GetVariableNameSpace() const override;
  void TellMistakes(const TTellMistake& tell) const override;

private:
  WeakRef<TVariableNamespace> FVariableNameSpace;
};

}  // namespace Orvane
