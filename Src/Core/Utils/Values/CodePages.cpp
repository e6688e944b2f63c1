#include "Core/Utils/Values/CodePages.h"

#include "Runtime/Encoding.h"

#include <algorithm>

namespace Orvane {
namespace {

struct CodePageName {
  int CodePage;
  TextView Name;
};

constexpr CodePageName CodePageNames[] = {
    {437, u"OEM - United States"},
    {720, u"Arabic - Transparent ASMO"},
    {737, u"OEM - Greek 437G"},
    {775, u"OEM - Baltic"},
    {850, u"OEM - Multilingual Latin I"},
    {852, u"OEM - Latin II"},
    {855, u"OEM - Cyrillic"},
    {857, u"OEM - Turkish"},
    {858, u"OEM - Multilingual Latin I + Euro"},
    {860, u"OEM - Portuguese"},
    {861, u"OEM - Icelandic"},
    {862, u"OEM - Hebrew"},
    {863, u"OEM - Canadian French"},
    {864, u"OEM - Arabic"},
    {865, u"OEM - Nordic"},
    {866, u"OEM - Russian"},
    {869, u"OEM - Modern Greek"},
    {874, u"ANSI/OEM - Thai"},
    {932, u"ANSI/OEM - Japanese Shift-JIS"},
    {936, u"ANSI/OEM - Simplified Chinese GBK"},
    {949, u"ANSI/OEM - Korean"},
    {950, u"ANSI/OEM - Traditional Chinese Big5"},
    {1200, u"Unicode"},
    {1201, u"Unicode - Big-Endian"},
    {1250, u"ANSI - Central Europe"},
    {1251, u"ANSI - Cyrillic"},
    {1252, u"ANSI - Latin I"},
    {1253, u"ANSI - Greek"},
    {1254, u"ANSI - Turkish"},
    {1255, u"ANSI - Hebrew"},
    {1256, u"ANSI - Arabic"},
    {1257, u"ANSI - Baltic"},
    {1258, u"ANSI/OEM - Viet Nam"},
    {20127, u"US-ASCII"},
    {20866, u"Russian - KOI8"},
    {21866, u"Ukrainian - KOI8-U"},
    {28591, u"ISO 8859-1 Latin I"},
    {28592, u"ISO 8859-2 Central Europe"},
    {28595, u"ISO 8859-5 Cyrillic"},
    {28597, u"ISO 8859-7 Greek"},
    {28605, u"ISO 8859-15 Latin 9"},
    {54936, u"GB18030 Simplified Chinese"},
    {65000, u"UTF-7"},
    {65001, u"UTF-8"},
};

}  // namespace

Text TUnicodeUtils::CodePageToString(int codePage) {
  if (codePage == 0) codePage = TEncoding::Ansi().CodePage();
  auto found = std::ranges::find(CodePageNames, codePage, &CodePageName::CodePage);
  return Text(found == std::end(CodePageNames) ? u"unknown" : found->Name);
}

std::vector<int> TUnicodeUtils::GetCodePages() {
  std::vector<int> codePages;
  for (const CodePageName& each : CodePageNames) codePages.push_back(each.CodePage);
  return codePages;
}

}  // namespace Orvane
