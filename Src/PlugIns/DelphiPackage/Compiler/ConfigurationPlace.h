#pragma once

#include "Runtime/Text.h"

// The compiler takes its configuration file from the folder of the project, where the user may have one as
// well. The user's file is kept as ".cfb" while the compiler runs.
namespace Orvane::Delphi {

// What fails raises, and leaves the user's file where it was.
void PlaceConfiguration(const Text& file, const Text& content);
// Gives the user's file its place back. What the compiler was given may stay, as ".used".
void RemoveConfiguration(const Text& file, bool keepsCopy);

}  // namespace Orvane::Delphi
