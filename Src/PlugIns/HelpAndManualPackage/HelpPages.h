/*
 * Declares the page builders, with templates that fix format and action generation at compile
 * time, so that each page becomes a plain function that can be registered.
 */
#pragma once

#include "PlugIns/HelpAndManualPackage/HelpFormats.h"

namespace Orvane {
class PageBuilder;
}

namespace Orvane::HelpAndManual {

void HelpSettingsPage(PageBuilder& p);
void BuildOutputPage(PageBuilder& p, THelpFormat format, bool isOld);
// Of version 3, and of later ones.
template <THelpFormat Format> void OldOutputPage(PageBuilder& p) { BuildOutputPage(p, Format, true); }
template <THelpFormat Format> void OutputPage(PageBuilder& p) { BuildOutputPage(p, Format, false); }

void RegisterHelpEditors();

}  // namespace Orvane::HelpAndManual
