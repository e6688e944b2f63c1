/*
 * Lets tests drive modal dialogs without a window. WhenShown stores the work to be done; it runs
 * when the code under test shows a dialog, and its confirms value is returned as the outcome.
 * Find, First and Click act on that dialog, so they belong inside the work. Messages are collected
 * in FTold and answered with Cancel.
 */
#pragma once

#include "Forms/Dialog.h"
#include "Support.h"

#include <gtest/gtest.h>

namespace Orvane {

// Works in dialogs as a user does: clicks only what is enabled, and reads what is told.
class TDialogTest : public testing::Test {
protected:
  void WhenShown(std::function<void()> work, bool confirms = true) {
    AssignShowDialogMethod([this, work = std::move(work), confirms](TDialog& dialog) {
      FDialog = &dialog;
      work();
      return confirms;
    });
  }
  TControl& Find(TextView caption) const {
    for (auto& control : FDialog->Controls)
      if (control->Caption == caption) return *control;
    throw EArgumentException(Concat({u"There is no control ", caption}));
  }
  TControl& First(TControlKind kind) const {
    for (auto& control : FDialog->Controls)
      if (control->Kind == kind) return *control;
    throw EArgumentException(u"There is no such control");
  }
  void Click(TextView caption) const {
    if (!Find(caption).IsEnabled) throw EArgumentException(Concat({caption, u" is disabled"}));
    Find(caption).ButtonClick();
  }
  // The handlers are global and may capture this, so they must not outlive the test.
  void TearDown() override {
    AssignShowDialogMethod(nullptr);
    AssignSelectPathMethod(nullptr);
    AssignSelectFilesMethod(nullptr);
    AssignShowMessageMethod(nullptr);
  }
  void SetUp() override {
    AssignShowMessageMethod([this](TextView, TextView text, bool) {
      FTold.emplace_back(text);
      return TAnswer::Cancel;
    });
  }

  // Set on showing and not cleared afterwards, so use it only while the work runs.
  TDialog* FDialog = nullptr;
  std::vector<Text> FTold;
};

}  // namespace Orvane
