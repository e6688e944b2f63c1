#pragma once

#include "Runtime/Enumeration.h"

namespace Orvane {

// How the files of a set are written as one text.
enum class TFileSetSepType {
  spCRLF, spCR, spLF, spComma, spSpace, spTab, spColon, spSemiColon,
  spOther,  // given with the call
  spNone
};
inline void Describe(EnumBuilder<TFileSetSepType>& e) {
  e.Members(u"spCRLF spCR spLF spComma spSpace spTab spColon spSemiColon spOther spNone");
}

enum class TFileSetQuoteType { qtDouble, qtSingle, qtNone };
inline void Describe(EnumBuilder<TFileSetQuoteType>& e) { e.Members(u"qtDouble qtSingle qtNone"); }

enum class TFileSetSorting { fsNone, fsNameNatural, fsNameASCII, fsSize, fsDate };
inline void Describe(EnumBuilder<TFileSetSorting>& e) {
  e.Members(u"fsNone fsNameNatural fsNameASCII fsSize fsDate");
}

enum class TIncludedAttributes { FilesOnly, DirectoriesOnly, FilesAndDirectories };
inline void Describe(EnumBuilder<TIncludedAttributes>& e) {
  e.Members(u"FilesOnly DirectoriesOnly FilesAndDirectories");
}
inline constexpr TextView cIncludedAttributesTexts[] = {u"Files only", u"Directories only", u"Files & directories"};

// What filters compare with.
enum class TFilterWhen { swBefore, swAfter, swEqual };
inline void Describe(EnumBuilder<TFilterWhen>& e) { e.Members(u"swBefore swAfter swEqual"); }

enum class TFileDateAttrib { daCreated, daModified, daAccessed };
inline void Describe(EnumBuilder<TFileDateAttrib>& e) { e.Members(u"daCreated daModified daAccessed"); }

enum class TSizeCompare { scLess, scMore, scEqual };
inline void Describe(EnumBuilder<TSizeCompare>& e) { e.Members(u"scLess scMore scEqual"); }

enum class TFileSizeUnits { fsuBytes, fsuKBs, fsuMBs, fsuGBs };
inline void Describe(EnumBuilder<TFileSizeUnits>& e) { e.Members(u"fsuBytes fsuKBs fsuMBs fsuGBs"); }

}  // namespace Orvane
