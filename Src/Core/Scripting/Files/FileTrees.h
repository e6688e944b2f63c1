#pragma once

#include "Core/Scripting/Files/TextStream.h"
#include "Runtime/FileSystem.h"

namespace Orvane {

// What scripts do with whole files and folders. All of it ends when the script is stopped.
namespace FileTrees {
// The files and folders in a folder. The log tells of names that can't be used.
std::vector<TFileEntry> List(const Text& folder);
int64_t SizeOf(const Text& folder);
// The file at the path, or all files that "*" and "?" in its last part find. Raises when there is none.
std::vector<Text> FindFiles(const Text& path);
std::vector<Text> FindFolders(const Text& path);

// The new path of a file or folder that is copied or moved: in the target, if that ends with a separator,
// else the target itself.
Text PlaceOf(const Text& path, const Text& target);
Text PlaceOfFile(const Text& path, const Text& target);  // in the target, too, if that is an existing folder
void CopyFile(const Text& path, const Text& target, bool replaces);
void CopyFolder(const Text& path, const Text& target, bool replaces);  // adds to a folder that is there
void MoveFile(const Text& path, const Text& target);                   // these two never replace anything
void MoveFolder(const Text& path, const Text& target);
void DeleteFile(const Text& path, bool alsoReadOnly);
void DeleteFolder(const Text& path, bool alsoReadOnly);

Text CreateFolder(const Text& path);  // raises when it is there
Ref<TScriptTextStream> CreateTextFile(const Text& path, std::optional<bool> replaces,
                                      std::optional<bool> isUtf16);
}  // namespace FileTrees

}  // namespace Orvane
