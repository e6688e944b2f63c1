#pragma once

#include "Forms/PropertyPage.h"

// The pages of the robocopy actions. Each action has some of them.
namespace Orvane::Files {

void RobocopyPage(PageBuilder& p);
void RobocopyCopyOptionsPage(PageBuilder& p);
void RobocopyMoveOptionsPage(PageBuilder& p);
void RobocopyMirrorOptionsPage(PageBuilder& p);
void RobocopyIncludePage(PageBuilder& p);
void RobocopyExcludePage(PageBuilder& p);
void RobocopyJobFilesPage(PageBuilder& p);
void RobocopyIncludeFilesPage(PageBuilder& p);
void RobocopyExcludeFilesPage(PageBuilder& p);
void RobocopyExcludeFoldersPage(PageBuilder& p);
void RobocopyLogPage(PageBuilder& p);
void RobocopyOptionsPage(PageBuilder& p);

}  // namespace Orvane::Files
