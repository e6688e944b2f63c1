#pragma once

#include "Runtime/Text.h"

namespace Orvane {

// Paths as text; nothing here asks whether they exist. "/" and "\" both separate, and a result is written
// with the separator of its input, "/" when there is none. An absolute path begins with a separator, with
// "C:\" or, on a network, with two backslashes; "//a" is "/a" with a separator too many.
namespace Path {
constexpr bool IsSeparator(char16_t c) { return c == u'/' || c == u'\\'; }
bool IsAbsolute(TextView path);
bool IsNetwork(TextView path);  // \\server\share
// Paths with a drive or on a network do; others are the same only when they are spelled the same.
bool IgnoresCase(TextView path);

// Folder and name make up the path; the extension is the end of the name.
Text Folder(TextView path);     // with its separator: "/a/b.c" has "/a/"
Text Name(TextView path);       // "b.c"
Text Extension(TextView path);  // ".c"
Text Drive(TextView path);      // "C:" or "\\server\share"
Text ChangeExtension(TextView path, TextView extension);  // with its point; an empty one takes the old away

Text WithSeparator(TextView folder);     // one at the end; an empty path stays empty
Text WithoutSeparator(TextView folder);  // a root keeps its own
Text Parent(TextView folder);            // with its separator; a name alone stays as it is

// What lies at `path` below `folder`.
Text Join(TextView folder, TextView path);
// Without ".", doubled separators, and each ".." that has something to take back. A last separator stays.
Text Normalize(TextView path);
// As Absolute, but relative where both are. Enough to ask whether a file is there.
Text SeenFrom(TextView path, TextView folder = {});
// Seen from `folder`, itself seen from the folder of the process: raises if that is needed, and was deleted.
// Normalized; an empty path stays empty.
Text Absolute(TextView path, TextView folder = {});
// The way from `folder` to `path`, with ".." where needed; the path itself when there is none.
Text Relative(TextView path, TextView folder);
// Whether `path` begins with `folder`, and not just with a part of a name.
bool IsWithin(TextView path, TextView folder, bool ignoringCase = false);
}  // namespace Path

}  // namespace Orvane
