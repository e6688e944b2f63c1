/*
 * Gives versions and output formats their numbers, and ties each format to its property names,
 * captions and file filters. The enumerators serve as array indexes in the actions, the options
 * and the pages, so their order is part of the contract between those.
 */
#pragma once

#include "Runtime/Enumeration.h"

// What the compilers make of a project, and what the settings of each format are called.
namespace Orvane::HelpAndManual {

// The order matters: versions are compared with >=, and the version list of the settings page
// stores its item index plus 1, so hm4 has to stay 1.
enum class THelpAndManualVersion { hm3, hm4, hm5, hm53, hm6, hm7, hm8, hm9, hm10 };
inline void Describe(EnumBuilder<THelpAndManualVersion>& e) {
  e.Members(u"hm3 hm4 hm5 hm53 hm6 hm7 hm8 hm9 hm10");
}

// A new format goes at the end, with a row in HelpFormats and a higher count. The first seven have
// to stay those that version 3 makes.
enum class THelpFormat { WinHelp, HTMLHelp, MSHelp2, BrowserHelp, PDF, RTF, MMHelp, EPub, Mobi, Docx };
inline constexpr size_t HelpFormatCount = 10, OldHelpFormatCount = 7;  // version 3 has only the first ones

struct THelpFormatNames {
  TextView Compile, File, Options;  // the names of the properties
  TextView Order;                   // what the settings page says of it
  TextView Page, Extension, Filter;
};
// Rows stand in the order of THelpFormat. The compiler checks only that there aren't too many, so
// a swapped row would quietly tie a page to another format's properties.
inline constexpr THelpFormatNames HelpFormats[HelpFormatCount] = {
    {u"CompileWinHelp", u"WinHelpFile", u"WinHelpOpt", u"Compile WinHelp", u"WinHelp Options", u".hlp",
     u"WinHelp File (*.hlp)|*.hlp"},
    {u"CompileHTMLHelp", u"HTMLHelpFile", u"HTMLHelpOpt", u"Compile HTMLHelp", u"HTMLHelp Options", u".chm",
     u"HTMLHelp File (*.chm)|*.chm"},
    {u"CompileMSHelp2", u"MSHelp2File", u"MSHelp2Opt", u"Compile MS help 2.0", u"MS Help 2.0/3.0 Options", u"",
     u"MS Help 2 File (*.hxs)|*.hxs"},
    {u"CompileBrowserhlp", u"BrowserHelpFile", u"BrowserhlpOpt", u"Compile browser help", u"Browser Help Options",
     u"*.html", u"HTML Files(*.htm;*.html)|*.htm;*.html"},
    {u"CompilePDF", u"PDFFile", u"PDFOpt", u"Create PDF", u"PDF Options", u".pdf", u"PDF Files (*.pdf)|*.pdf"},
    {u"CompileRTF", u"RTFFile", u"RTFOpt", u"Create manual (RTF)", u"RTF Manual Options", u".rtf",
     u"RTF Files(*.rtf)|*.rtf"},
    {u"CompileMMH", u"MMHFile", u"MMHOpt", u"Create MultiMedia help file (exe)", u"eWriter Exe Options", u".exe",
     u"MM Help(.exe)|*.exe"},
    {u"CompileEPub", u"EPubFile", u"EPubOpt", u"Create ePub help", u"eWriter eBook Options", u".epub",
     u"ePub Files (.epub)|*.epub"},
    {u"CompileMobiHelp", u"MobiHelpFile", u"MobiHelpOpt", u"Create Mobi Help", u"Mobi Help Options", u".mobi",
     u"Mobi Files (.mobi)|*.mobi"},
    {u"CompileDocxHelp", u"DocxHelpFile", u"DocxHelpOpt", u"Create Docx Help", u"Docx Help Options", u".docx",
     u"Docx Files (.docx)|*.docx"},
};
constexpr const THelpFormatNames& NamesOf(THelpFormat format) { return HelpFormats[size_t(format)]; }

}  // namespace Orvane::HelpAndManual
