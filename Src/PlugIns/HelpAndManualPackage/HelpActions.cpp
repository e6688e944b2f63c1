#include "PlugIns/HelpAndManualPackage/HelpActions.h"

#include "Core/Actions/ActionProcess.h"
#include "Core/Actions/ActionScript.h"
#include "Core/Actions/Complaints.h"
#include "Core/Actions/FileTurn.h"
#include "Core/Utils/Files/FileReader.h"
#include "Core/Utils/Files/ToolFile.h"
#include "Core/Utils/SecretsInSight.h"
#include "Core/Utils/Strings/StringLines.h"
#include "Core/Utils/Strings/StringQuotes.h"
#include "PlugIns/HelpAndManualPackage/HelpOptions.h"
#include "PlugIns/HelpAndManualPackage/OutputStatistics.h"
#include "Runtime/CommandLine.h"
#include "Runtime/Numbers.h"
#include "Runtime/Path.h"
#include "Runtime/Process.h"

#include <algorithm>

namespace Orvane::HelpAndManual {

using enum THelpAndManualVersion;

// ---- What both have ----

void TCustomHMAction::Describe(ClassBuilder<TCustomHMAction>& c) {
  using T = TCustomHMAction;
  c.Base<TPMAction>().Title({}, u"ProjectFile").HelpPage(1010, u"Plugins\\HelpAndManual.html");
  c.Published(u"HMVersion", &T::FHMVersion).Default();
  c.Published(u"ProjectFile", &T::FProjectFile);
  for (size_t i = 0; i < HelpFormatCount; i++) {
    c.Published(HelpFormats[i].Compile, &T::FOutputs, i, &TOutput::IsWanted).Default();
    c.Published(HelpFormats[i].File, &T::FOutputs, i, &TOutput::File);
  }
  c.Published(u"SkinFileName", &T::FSkinFileName);
  c.Published(u"PDFTemplateFile", &T::FPDFTemplateFile);
  c.Published(u"DocxTemplateFile", &T::FDocxTemplateFile);
  c.Published(u"DontClose", &T::FDontClose).Default();
  c.Published(u"ErrorLogFile", &T::FErrorLogFile);
  c.Published(u"VariablesFile", &T::FVariablesFile);
  c.Published(u"KeepTemp", &T::FKeepTemp).Default();
  c.Published(u"FailOnWarnings", &T::FFailOnWarnings).Default();
  c.Published(u"ExitCode", &T::GetExitCode);
  c.Event(u"OnGenerateParametersFile", {{u"Settings"}});
  c.Required(u"Help & Manual Options", u"Path to HelpMan.exe not defined",
             [](const T& t) { return !Options<TPMHM3Options>()->LocationOf(t.FHMVersion).empty(); },
             u"Help and Manual");
  c.Required(u"Project File", u"Project file has not been set", &T::FProjectFile);
  c.Captions({u"[Project]",
              u"ProjectFile=Project File",
              u"DontClose=Dont Close",
              u"ErrorLogFile=Error LogFile",
              u"VariablesFile=Variables File",
              u"[WinHelp]",
              u"CompileWinHelp=Compile WinHelp",
              u"WinHelpFile=WinHelp File",
              u"[HTMLHelp]",
              u"CompileHTMLHelp=Compile HTMLHelp",
              u"HTMLHelpFile=HTMLHelp File",
              u"[BrowserHelp]",
              u"CompileBrowserhlp=Compile BrowserHelp",
              u"BrowserHelpFile=BrowserHelp Dir",
              u"[MSHelp2]",
              u"CompileMSHelp2=Compile MSHelp2",
              u"MSHelp2File=MSHelp2 File",
              u"[PDF]",
              u"CompilePDF=Compile PDF",
              u"PDFFile=PDF File",
              u"PDFTemplateFile=Template File",
              u"[RTF]",
              u"CompileRTF=Compile RTF",
              u"RTFFile=RTF File",
              u"[MM Help]",
              u"CompileMMH=Compile MMH",
              u"MMHFile=MMH File",
              u"[ePub]",
              u"CompileEPub=Compile ePub",
              u"EPubFile=ePub File"});
  c.Help({u"ProjectFile=Project File",
          u"CompileWinHelp=Output a Windows Help(.hlp) File",
          u"CompileHTMLHelp=Output an HTMLHelp (.chm) File",
          u"CompileMSHelp2=Output an MSHelp2 File (not available yet)",
          u"CompileBrowserhlp=Output Browser based (.html) Help",
          u"CompilePDF=Output Adobe Acrobat(.pdf) File",
          u"CompileRTF=Output Manual (.rtf)",
          u"CompileMMH=Output Multi-Media Help (.exe)",
          u"CompileEPub=Output ePub Help (.epub)",
          u"WinHelpFile=The WinHelp output file.",
          u"HTMLHelpFile=The HTMLHelp output file.",
          u"MSHelp2File=The MSHelp2 output file",
          u"BrowserHelpFile=The BrowserHelp output directory",
          u"PDFFile=The PDF output file.",
          u"RTFFile=The RTF output file.",
          u"MMHFile=The Multi-Media Help output file",
          u"EPubFile=The ePub output file.",
          u"DontClose=Don't close Help && Manual after compiling completes",
          u"ErrorLogFile=Location of the output Error Log File",
          u"PDFTemplateFile=The template file(.mnl) for the pdf file",
          u"VariablesFile=Variables File"});
}

void TCustomHMAction::AfterConstruction() {
  TPMAction::AfterConstruction();
  SetCanTerminate(true);
}

// ---- The run ----

bool TCustomHMAction::Execute() {
  FExitCode = 0;
  const Text compiler = FindCompiler();
  const auto expand = [this](TextView setting, const Text& value) {
    return TryOrExplain(*this, Concat({u"Error expanding ", setting}), [&] { return ExpandText(value); });
  };
  const TExpanded project = expand(u"ProjectFile", FProjectFile);
  if (!FileSystem::FileExists(project.Value))
    Fail(u"Project File : ", project, u" - does not exist", ButThereIs(project), u"!");
  const Text errorLog(Trim(expand(u"ErrorLogFile", FErrorLogFile).Value));

  const TExpanded parameters = project.Changed([](const Text& path) {
    return Path::ChangeExtension(path, {}) + u"PM.ini";
  });
  const TFileTurn turn(*this, parameters);  // other formats of the help may be made at once
  WriteParameters(parameters, errorLog);
  Text output;
  TryOrFail(u"Unable to run the help compiler : ",
            [&] { RunCompiler(compiler, project.Value, parameters.Value, output); });
  const bool succeeded = ExplainExitCode();
  if (CapturesOutput()) return ProcessOutput(output) && succeeded;
  return EvaluateLogFile(errorLog, succeeded);
}

Text TCustomHMAction::FindCompiler() const {
  const auto options = Options<TPMHM3Options>();
  const TExpanded location = Expand(u"HM Location", options->LocationOf(FHMVersion));
  const Text compiler = FindProgramFile(location.Value), place = options->WhereToSet(options->NameOf(FHMVersion));
  if (location.empty()) Fail(u"HM location not set, please check options: ", place);
  if (!FileSystem::FileExists(compiler)) Fail(u"There is no compiler at ", location, u", as told by ", place);
  return compiler;
}

// The file stays beside the project, where people can look what the compiler was told.
void TCustomHMAction::WriteParameters(const TExpanded& file, const Text& errorLog) {
  const Text variables(Trim(Expand(u"VariablesFile", FVariablesFile).Value));
  auto lines = Make<TStrings>();
  for (size_t i = 0; i < HelpFormatCount; i++)
    if (IsWanted(THelpFormat(i)) && !Makes(THelpFormat(i)))
      LogWarning(HelpFormats[i].Compile, u" does nothing with this version of the compiler");
  GenerateHMIni(*lines, variables.empty() ? Text() : u"V=" + PathForProgram(variables));
  if (TScriptCall call(*this, u"OnGenerateParametersFile"); call) {
    call[u"Settings"] = lines;
    TryOrFail(u"OnGenerateParametersFile: ", [&] { call.Run(); });
  }
  if (std::ranges::all_of(*lines, [](auto& line) { return line.String.starts_with(u'/'); }))
    LogWarning(u"No help is made: no format is chosen");
  if (!errorLog.empty()) lines->Add(u"L=" + PathForProgram(errorLog));
  const Text text = lines->GetText();
  WarnOfLostCharacters(*this, TEncoding::Ansi(), text, file);
  SaveToolFile(file.Value, TEncoding::Ansi().GetBytes(text), TSecretsInSight::AreIn(text));
}

// What the compiler prints before 5.3 is passed over; it writes a log file if it is told to.
void TCustomHMAction::RunCompiler(const Text& compiler, const Text& project, const Text& parameters,
                                  Text& output) {
  auto process = Make<TPMProcess>();
  process->SetExecutable(compiler);
  process->SetParams(
      Concat({QuoteArgument(PathForProgram(project)), u" ", QuoteArgument(PathForProgram(parameters))}));
  process->SetRedirectStdOut(CapturesOutput());
  process->SetRedirectStdErr(CapturesOutput());
  FExitCode = RunForAction(*this, *process, [&](const Text& line, bool isError) {
    SendMessage(line, isError ? TStatusTag::Error : TStatusTag::Information);
    output.append(line).append(u"\n");
  });
}

bool TCustomHMAction::ExplainExitCode() {
  switch (FExitCode) {
    case 0: break;
    case 1: LogError(u"An error occurred, compilation could not be finished."); break;
    case 2:
      LogWarning(
          u"A serious warning occurred, compilation might be finished but the result is not ok (this concerns, "
          u"for instance, dead links, missing images, etc.)");
      break;
    case 3:
      LogWarning(
          u"An error occurred, compilation could be completed but the resulting help file might not work (missing "
          u"child projects, failed image conversion, incomplete full-text index, etc.)");
      break;
    default: LogError(u"An unknown error occured, compiled exit code : ", IntToText(FExitCode));
  }
  if (FExitCode == 2 || FExitCode == 3) LogError(u"The compiler returned : ", IntToText(FExitCode));
  return FExitCode == 0;
}

bool TCustomHMAction::EvaluateLogFile(const Text& errorLog, bool succeeded) {
  if (errorLog.empty() || !FileSystem::FileExists(errorLog)) return succeeded;
  const Text log = TFileReader::LoadFromFile(errorLog);
  succeeded = ProcessOutput(log) && succeeded;
  SendMessage(log, succeeded ? TStatusTag::Information : TStatusTag::Error);
  return succeeded;
}

bool TCustomHMAction::ProcessOutput(const Text& output) {
  for (auto& [name, value] : StatisticsIn(output)) SendMetricInt(u"Help_Compilers", name, value, false);
  const int32_t warnings = CountWarnings(output);
  SendMetricInt(u"Help_Compilers", u"Warnings", warnings, false);
  if (FFailOnWarnings && warnings > 0) LogError(u"Warnings found - failing");
  return !FFailOnWarnings || warnings == 0;
}

// ---- The parameters ----

void TCustomHMAction::AddOutput(TStrings& lines, TextView key, THelpFormat format) const {
  const Text file = Expand(NamesOf(format).File, FOutputs[size_t(format)].File).Value;
  lines.Add(file.empty() ? Text(key) : Concat({key, u"=", PathForProgram(file)}));
}

void TCustomHMAction::AddTemplate(TStrings& lines, const Text& file) const {
  const Text path = Expand(u"Template File", file).Value;
  if (!path.empty()) lines.Add(u"Template=" + PathForProgram(path));
}

void THM3Action::Describe(ClassBuilder<THM3Action>& c) {
  c.Base<TCustomHMAction>().StoredAs(u"action.helpandmanual.3").Title(u"Help and Manual 3", u"ProjectFile");
  for (size_t i = 0; i < OldHelpFormatCount; i++) {
    c.Published(HelpFormats[i].Options, &THM3Action::FOptions, i).Default();
    c.Hide({HelpFormats[i].Options});
  }
  for (size_t i = OldHelpFormatCount; i < HelpFormatCount; i++)
    for (TextView name : {HelpFormats[i].Compile, HelpFormats[i].File})
      c.Help({Concat({name, u"=Does nothing here"})});
}

void THM3Action::GenerateHMIni(TStrings& lines, const Text& variablesLine) const {
  constexpr TextView keys[OldHelpFormatCount] = {u"hlp", u"chm", u"hxs", u"htm", u"pdf", u"rtf", u"mmh"};
  for (size_t i = 0; i < OldHelpFormatCount; i++) {
    const THelpFormat format = THelpFormat(i);
    if (!IsWanted(format)) continue;
    AddOutput(lines, keys[i], format);
    if (format == THelpFormat::PDF) AddTemplate(lines, FPDFTemplateFile);
    if (FOptions[i] > 0) lines.Add(u"I=" + IntToText(FOptions[i]));
    if (!variablesLine.empty()) lines.Add(variablesLine);
  }
  if (FKeepTemp) lines.Add(u"/keeptemp");
  if (FDontClose) lines.Add(u"/dontclose");
}

struct TPMHM4Action::TBlock {
  THelpFormat Format;
  TextView Key;
  THelpAndManualVersion First = hm3, Last = hm10;  // the versions that make it
  const Text TPMHM4Action::*Template = nullptr;
  const Text TPMHM4Action::*Skins = nullptr;
  bool NamesParts = false;  // of the skin, which the compiler wants as codes
};
const TPMHM4Action::TBlock TPMHM4Action::Blocks[] = {
    {.Format = THelpFormat::WinHelp, .Key = u"HLP", .Last = hm6},
    {.Format = THelpFormat::Mobi, .Key = u"MOBI", .First = hm7},
    {.Format = THelpFormat::Docx, .Key = u"DOCX", .First = hm7, .Template = &TPMHM4Action::FDocxTemplateFile},
    {.Format = THelpFormat::HTMLHelp, .Key = u"CHM", .Skins = &TPMHM4Action::FSkinFileName, .NamesParts = true},
    {.Format = THelpFormat::MSHelp2, .Key = u"HXS", .Skins = &TPMHM4Action::FVSSkinFileName, .NamesParts = true},
    {.Format = THelpFormat::BrowserHelp,
     .Key = u"HTML",
     .Skins = &TPMHM4Action::FWebSkinFileName,
     .NamesParts = true},
    {.Format = THelpFormat::PDF, .Key = u"PDF", .Template = &TPMHM4Action::FPDFTemplateFile},
    {.Format = THelpFormat::RTF, .Key = u"RTF", .Last = hm6},
    {.Format = THelpFormat::MMHelp, .Key = u"EBOOK", .Skins = &TPMHM4Action::FMMSkinFileName},
    {.Format = THelpFormat::EPub, .Key = u"EPUB"},
};

void TPMHM4Action::Describe(ClassBuilder<TPMHM4Action>& c) {
  using T = TPMHM4Action;
  c.Base<TCustomHMAction>().StoredAs(u"action.helpandmanual.4").Title(u"Help and Manual 4+", u"ProjectFile");
  for (size_t i = 0; i < HelpFormatCount; i++) {
    c.Published(HelpFormats[i].Options, &T::FOptions, i);
    c.Hide({HelpFormats[i].Options});
  }
  c.Published(u"WebSkinFileName", &T::FWebSkinFileName);
  c.Published(u"VSSkinFileName", &T::FVSSkinFileName);
  c.Published(u"MMSkinFileName", &T::FMMSkinFileName);
  c.Help({u"CompileWinHelp=Output a Windows Help(.hlp) File. Does nothing from version 7 on",
          u"CompileRTF=Output Manual (.rtf). Does nothing from version 7 on",
          u"CompileMobiHelp=Output an e-book for Kindle (.mobi). Does nothing before version 7",
          u"CompileDocxHelp=Output a Word document (.docx). Does nothing before version 7"});
}

void TPMHM4Action::AfterConstruction() {
  TCustomHMAction::AfterConstruction();
  FHMVersion = hm4;
}

namespace {

// The first of each name is replaced.
Text WithCodesOfParts(Text options) {
  constexpr std::pair<TextView, TextView> codes[] = {
      {u"3-frame layout", u"OPT_3FRAME"},      {u"Breadcrumb trail", u"OPT_BREADTRAIL"},
      {u"Feedback button", u"OPT_FB"},         {u"Print button", u"OPT_PRINT"},
      {u"Toggle toggles button", u"OPT_TOGGLE"}, {u"WebHelp subtitle", u"OPT_SUBTITLE"},
      {u"URL link display", u"OPT_URL"},       {u"Auto-TOC", u"OPT_ATOC"},
      {u"Sortable tables", u"OPT_SORTABLE"},   {u"Show/Hide Navigation Pane button", u"OPT_TOGTOC"}};
  for (auto& [name, code] : codes)
    if (const size_t position = PosText(name, options)) options.replace(position - 1, name.size(), code);
  return options;
}

}  // namespace

bool TPMHM4Action::Makes(THelpFormat format) const {
  const auto block = std::ranges::find(Blocks, format, &TBlock::Format);
  return FHMVersion >= block->First && FHMVersion <= block->Last;
}

void TPMHM4Action::GenerateHMIni(TStrings& lines, const Text& variablesLine) const {
  for (const TBlock& block : Blocks) {
    if (!IsWanted(block.Format) || !Makes(block.Format)) continue;
    AddOutput(lines, block.Key, block.Format);
    if (block.Template) AddTemplate(lines, this->*block.Template);
    const Text& options = FOptions[size_t(block.Format)];
    if (!options.empty()) lines.Add(u"I=" + (block.NamesParts ? WithCodesOfParts(options) : options));
    if (!variablesLine.empty()) lines.Add(variablesLine);
    if (block.Skins) AddSkins(lines, this->*block.Skins);
  }
  if (FKeepTemp) lines.Add(u"/keeptemp");
  if (FDontClose && FHMVersion != hm7) lines.Add(u"/dontclose");
}

void TPMHM4Action::AddSkins(TStrings& lines, const Text& skins) const {
  const Text files = PathForProgram(ListInOneLine(Expand(u"Skin File", skins).Value));
  if (files.find(u';') == Text::npos) lines.Add(u"O=" + files);
  else
    for (const Text& file : Split(StripQuotes(files), u';')) lines.Add(u"O=" + DoubleQuoteString(file, true));
}

}  // namespace Orvane::HelpAndManual
