#pragma once

namespace Orvane::Delphi {

// How a designer shows and changes single properties of the compiler action.
void RegisterCompilerEditors();

}  // namespace Orvane::Delphi
