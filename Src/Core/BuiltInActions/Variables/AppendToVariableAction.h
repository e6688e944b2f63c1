#pragma once

#include "Core/Actions/Action.h"

namespace Orvane {

enum class TAppendSeparator { sepNone, sepCRLF, sepTab };
inline void Describe(EnumBuilder<TAppendSeparator>& e) { e.Members(u"sepNone sepCRLF sepTab"); }

class TAppendToVariableAction : public TPMAction {
public:
  static void Describe(ClassBuilder<TAppendToVariableAction>& c);
  Text GetFormattedDescription() const override {
    return Concat({GetActionName(), u"[", FVariableName, u"]"});
  }
  Text GetObjectLockID() const override { return u"Variable " + LowerAscii(FVariableName); }  // as Set Variable
  bool Execute() override;
  void Loaded() override;

private:
  TVariableName FVariableName;
  Text FNewValue;
  TAppendSeparator FSeparator = TAppendSeparator::sepNone;
  bool FExpandVariables = true;
  bool FSeparateWithCRLF = false, FSeparateWithTAB = false;  // in old files
};

}  // namespace Orvane
