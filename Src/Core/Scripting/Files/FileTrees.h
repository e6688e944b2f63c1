#pragma once

#include "Core/Scripting/Files/TextStream.h"
#include "Runtime/FileSystem.h"

namespace Orvane {

// What scripts do with whole files and folders. All of it ends with the script that is stopped.
namespace FileTrees {
// What is in a folder. The log tells of names that nobody can use.
std::vector<TFileEntry> List(const Text& folder);
int64_t SizeOf(const Text& folder);
// One file, or those that "*" and "?" in the last part of the path find. Raises when there is none.
std::vector<Text> FindFiles(const Text& path);
std::vector<Text> FindFolders(const Text& path);

// Where something arrives that is copied or moved: in the target where that ends with a separator.
Text PlaceOf(const Text& path, const Text& target);
Text PlaceOfFile(const Text& path, const Text& target);  // also in a folder that is there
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
