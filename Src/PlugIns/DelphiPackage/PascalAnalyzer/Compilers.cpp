#include "PlugIns/DelphiPackage/PascalAnalyzer/Compilers.h"

namespace Orvane::Delphi {

void Describe(EnumBuilder<TPALCompilerVersion>& e) {
  e.Members(
      u"cvBP cvD1 cvD2 cvD3 cvD4 cvD5 cvD6 cvD7 cvD8 cvCD9W cvCD9N cvCD10W cvCD10N CD11W CD11N CD12W CD14W CDXEW "
      u"CDXE2W32 CDXE2W64 CDXE2OSX CDXE3W32 CDXE3W64 CXDXE3OSX "
      u"CDXE4W32 CDXE4W64 CDXE4OSX CDXE4IOSDEV CDXE4IOSSIM "
      u"CDXE5W32 CDXE5W64 CDXE5OSX CDXE5IOSDEV CDXE5IOSSIM CDXE5ANDROID "
      u"CDXE6W32 CDXE6W64 CDXE6OSX CDXE6IOSDEV CDXE6IOSSIM CDXE6ANDROID "
      u"CDXE7W32 CDXE7W64 CDXE7OSX CDXE7IOSDEV CDXE7IOSSIM CDXE7ANDROID "
      u"CDXE8W32 CDXE8W64 CDXE8OSX CDXE8IOSDEV CDXE8IOSDEV64 CDXE8IOSSIM CDXE8ANDROID "
      u"CD10W32 CD10W64 CD10OSX CD10IOSDEV CD10IOSDEV64 CD10IOSSIM CD10ANDROID "
      u"CD101W32 CD101W64 CD101OSX CD101IOSDEV CD101IOSDEV64 CD101IOSSIM CD101ANDROID "
      u"CD102W32 CD102W64 CD102OSX CD102IOSDEV CD102IOSDEV64 CD102IOSSIM CD102ANDROID CD102LINUX64 "
      u"CD103W32 CD103W64 CD103OSX CD103OSX64 CD103IOSDEV CD103IOSDEV64 CD103IOSSIM CD103ANDROID CD103ANDROID64 "
      u"CD103LINUX64 "
      u"CD104W32 CD104W64 CD104OSX CD104OSX64 CD104IOSDEV CD104IOSDEV64 CD104IOSSIM CD104ANDROID CD104ANDROID64 "
      u"CD104LINUX64 "
      u"CD11W32 CD11W64 CD11OSX CD11OSX64 CD11IOSDEV CD11IOSDEV64 CD11IOSSIM CD11ANDROID CD11ANDROID64 "
      u"CD11LINUX64 CD11OSXARM64");
}

namespace {

constexpr TextView NamesBeforeXE2[] = {
    u"Borland Pascal 7 (or earlier)",
    u"Delphi 1",
    u"Delphi 2",
    u"Delphi 3",
    u"Delphi 4",
    u"Delphi 5",
    u"Delphi 6",
    u"Delphi 7",
    u"Delphi 8 for .NET",
    u"Delphi 2005 for Win32",
    u"Delphi 2005 for .NET",
    u"Delphi 2006 for Win32 (also Turbo Delphi for Win32)",
    u"Delphi 2006 for .NET   (also Turbo Delphi for .NET)",
    u"Delphi 2007 for Win32",
    u"Delphi 2007 for .NET",
    u"Delphi 2009 for Win32",
    u"Delphi 2010 for Win32",
    u"Delphi XE for Win32",
};

// A target has a second name since there is a 64-bit one beside it.
struct TTarget {
  TextView Suffix, Name, LaterName = {};
  TPALCompilerVersion Since = {};
};
constexpr TTarget Targets[] = {
    {u"W32", u"Win32"},
    {u"W64", u"Win64"},
    {u"OSX", u"OSX", u"OSX 32-bits", TPALCompilerVersion::CD103W32},
    {u"OSX64", u"OSX 64-bits"},
    {u"IOSDEV", u"iOS Device", u"iOS Device 32-bits", TPALCompilerVersion::CDXE8W32},
    {u"IOSDEV64", u"iOS Device 64-bits"},
    {u"IOSSIM", u"iOS Simulator"},
    {u"ANDROID", u"Android", u"Android 32-bits", TPALCompilerVersion::CD103W32},
    {u"ANDROID64", u"Android 64-bits"},
    {u"LINUX64", u"Linux 64-bits"},
    {u"OSXARM64", u"OSX ARM 64-bits"},
};

TextView TargetName(TextView suffix, TPALCompilerVersion compiler) {
  for (auto& target : Targets)
    if (target.Suffix == suffix)
      return target.LaterName.empty() || compiler < target.Since ? target.Name : target.LaterName;
  return {};
}

// "CDXE4W64" is Delphi XE4 for Win64, "CD103OSX" Delphi 10.3 for OSX.
Text NameSinceXE2(TPALCompilerVersion compiler) {
  const Text member = EnumInfo::Of<TPALCompilerVersion>().NameOf(int64_t(compiler));
  const TextView code = TextView(member).substr(member.find(u'D') + 1);
  const bool isXE = code[0] == u'X', hasPoint = !isXE && IsDigit(code[2]);
  const TextView version = code.substr(0, isXE || hasPoint ? 3 : 2);
  return Concat({u"Delphi ", version.substr(0, hasPoint ? 2 : 3), hasPoint ? u"." : u"",
                 hasPoint ? version.substr(2) : TextView(), u" for ",
                 TargetName(code.substr(version.size()), compiler)});
}

}  // namespace

std::vector<Text> PALCompilerNames() {
  std::vector<Text> names(std::begin(NamesBeforeXE2), std::end(NamesBeforeXE2));
  const int count = EnumInfo::Of<TPALCompilerVersion>().Count();
  for (int i = int(names.size()); i < count; i++) names.push_back(NameSinceXE2(TPALCompilerVersion(i)));
  return names;
}

Text PalCompilerToString(TPALCompilerVersion compiler) {
  if (compiler == TPALCompilerVersion::cvD8) compiler = TPALCompilerVersion::cvD7;  // it has no dialect of its own
  const Text member = EnumInfo::Of<TPALCompilerVersion>().NameOf(int64_t(compiler));
  if (!member.starts_with(u"cv")) return member;
  const TextView code = TextView(member).substr(2);
  return Concat({code.starts_with(u'C') ? u"" : u"C", code});
}

}  // namespace Orvane::Delphi
