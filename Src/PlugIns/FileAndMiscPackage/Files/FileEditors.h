#pragma once

namespace Orvane::Files {

void RegisterFileEditors();  // how designers edit single properties of the actions on files

}  // namespace Orvane::Files
