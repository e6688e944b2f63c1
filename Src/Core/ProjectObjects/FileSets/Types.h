#pragma once

#include "Core/Utils/Types.h"

namespace Orvane {

enum class TFileSetSorting { fsNone, fsNameNatural, fsNameASCII, fsSize, fsDate };
inline void Describe(EnumBuilder<TFileSetSorting>& e) {
  e.Members(u"fsNone fsNameNatural fsNameASCII fsSize fsDate");
}

enum class TIncludedAttributes { FilesOnly, DirectoriesOnly, FilesAndDirectories };
inline void Describe(EnumBuilder<TIncludedAttributes>& e) {
  e.Members(u"FilesOnly DirectoriesOnly FilesAndDirectories");
}
inline constexpr TextView cIncludedAttributesTexts[] = {u"Files only", u"Directories only",
                                                        u"Files & directories"};

// How the date of a file must lie to that of the filter.
enum class TFilterWhen { swBefore, swAfter, swEqual };
inline void Describe(EnumBuilder<TFilterWhen>& e) { e.Members(u"swBefore swAfter swEqual"); }

enum class TFileDateAttrib { daCreated, daModified, daAccessed };
inline void Describe(EnumBuilder<TFileDateAttrib>& e) { e.Members(u"daCreated daModified daAccessed"); }

enum class TSizeCompare { scLess, scMore, scEqual };
inline void Describe(EnumBuilder<TSizeCompare>& e) { e.Members(u"scLess scMore scEqual"); }

enum class TFileSizeUnits { fsuBytes, fsuKBs, fsuMBs, fsuGBs };
inline void Describe(EnumBuilder<TFileSizeUnits>& e) { e.Members(u"fsuBytes fsuKBs fsuMBs fsuGBs"); }

}  // namespace Orvane
