#pragma once

#include "Core/Actions/Action.h"

namespace Orvane {

// A text among the actions. It never runs.
class TCommentAction : public TPMAction {
public:
  static void Describe(ClassBuilder<TCommentAction>& c) {
    c.Base<TPMAction>().StoredAs(u"action.comment").Title(u"Comment").HelpPage(1580, u"Comment.html");
    c.Hide({u"IgnoreFailure", u"PauseInterval", u"Enabled"});
  }
  void AfterConstruction() override {
    TPMAction::AfterConstruction();
    constexpr uint32_t teal = 0x808000;
    SetActionTextColor(teal);
  }

  TPMActionType GetActionType() const override { return TPMActionType::atCommentAction; }
  bool GetCanIgnoreFailure() const override { return false; }
  bool GetCanHaveScripts() const override { return false; }
  bool Execute() override { return true; }
};

}  // namespace Orvane
