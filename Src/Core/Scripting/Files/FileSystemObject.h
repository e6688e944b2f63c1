#pragma once

namespace Orvane {

// `CreateObject("Scripting.FileSystemObject")` with the files, folders and text streams that it leads to, and
// the file reader of `CreateFileReader()`.
void RegisterFileComponents();

}  // namespace Orvane
