#pragma once

#include "Forms/PropertyPage.h"

// What the pages of several tools have.
namespace Orvane::DotNet {

inline constexpr TextView KeyFiles = u"Key File (*.snk)|*.snk";
inline constexpr TextView AssemblyFiles = u"Assembly (*.dll, *.exe)|*.dll;*.exe";
inline constexpr TextView AllFiles = u"All Files|*.*";

TControl& AddFileEdit(PageBuilder& p, TextView property, TextView filter, TextView caption = {});
// A text box with a file on each line, and a button that adds one.
TControl& AddFileLines(PageBuilder& p, TextView property, TextView title, TextView filter);
// Two check boxes of which at most one is ticked.
void ExcludeEachOther(PageBuilder& p, TControl& one, TControl& other);

}  // namespace Orvane::DotNet
