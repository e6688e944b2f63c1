#pragma once

#include "Runtime/DateTime.h"
#include "Runtime/Enumeration.h"
#include "Runtime/Text.h"

namespace Orvane {

enum class TFileAttribute { faReadOnly, faHidden, faSystem, faArchive, faDirectory, faLink };
using TFileAttributes = TSet<TFileAttribute>;

struct TFileEntry {
  Text Name;  // without its folder
  TFileAttributes Attributes;
  int64_t Size = 0;
  TDateTime Created, Modified, Accessed;  // local time
  // False for a name that no path of ours can say (one with a "\", or not in UTF-8): it is to be reported, never used.
  bool IsReachable = true;
  bool IsDirectory() const { return Attributes.Contains(TFileAttribute::faDirectory); }
  bool IsLink() const { return Attributes.Contains(TFileAttribute::faLink); }
};

struct TFileName {
  Text Name;
  bool IsDirectory = false, IsLink = false, IsReachable = true;  // as above
};

// The one way to files and folders. Read-only files are neither changed nor deleted, for root as for anybody. What
// fails raises EOSError.
namespace FileSystem {
bool FileExists(TextView path);  // a folder is no file
bool DirectoryExists(TextView path);
// Of a link, what it leads to. The stored attributes (hidden, system and archive) cost as much as all the rest.
std::optional<TFileEntry> Find(TextView path, bool withStoredAttributes = true);
// What is in a folder, sorted ignoring case, without "." and "..". A mask knows "*" and "?" and ignores case; "*.*" is
// every name. Links are told as such and as what they lead to: never walk into a folder that is one.
std::vector<TFileEntry> List(TextView folder, TextView mask = u"*");
// The same by name alone, and many times quicker: nothing is asked about the files.
std::vector<TFileName> ListNames(TextView folder);
bool MatchesMask(TextView name, TextView mask);

void CreateDirectories(TextView path);  // with all that is missing above it
void DeleteFile(TextView path);
void DeleteDirectory(TextView path);  // an empty one
void Rename(TextView from, TextView to);  // takes the place of a file that is there
// Content, mode, times and attributes. A failure leaves the file that was there.
void Copy(TextView from, TextView to);
TFileAttributes GetAttributes(TextView path);
void SetAttributes(TextView path, TFileAttributes attributes);  // what can't be changed is passed over
// In local time; what isn't given stays. No system call sets the time of creation.
void SetTimes(TextView path, std::optional<TDateTime> modified, std::optional<TDateTime> accessed);
Bytes ReadFile(TextView path);
bool CreateNew(TextView path);  // empty, for its owner alone; false when there is something of that name

// The file's own name behind all links, absolute and without detours, whether it exists or not.
Text Canonical(TextView path);

// Replaces a file's content as a whole: others see the old one or the new one, and a failure at any point leaves the
// old one. Links are followed; owner and mode stay. Takes the file's lock meanwhile. A new file that holds secrets is
// for its owner alone. What may be written but not replaced, such as a single file mounted into a container, is
// written in place.
enum class SaveFor { Everyone, Owner };
void Save(TextView path, BytesView content, SaveFor who = SaveFor::Everyone);
// Whether the rights for that are there, also for a file and folders that are still to be made.
bool CanSave(TextView path);
}  // namespace FileSystem

}  // namespace Orvane
