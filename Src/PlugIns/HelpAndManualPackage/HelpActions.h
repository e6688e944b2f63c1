#pragma once

#include "Core/Actions/Action.h"
#include "PlugIns/HelpAndManualPackage/HelpFormats.h"

#include <array>

// Actions that compile a Help & Manual project. What is to be made stands in a file beside the project, which the
// compiler is given.
namespace Orvane::HelpAndManual {

class TCustomHMAction : public TPMAction {
public:
  static void Describe(ClassBuilder<TCustomHMAction>& c);
  bool Execute() override;
  int32_t GetExitCode() const { return FExitCode; }  // of the latest run

protected:
  // The lines that say what to make. Each format has the line with the variables, if there is one.
  virtual void GenerateHMIni(TStrings& lines, const Text& variablesLine) const = 0;
  virtual bool Makes(THelpFormat format) const = 0;  // with the version that is set

  bool IsWanted(THelpFormat format) const { return FOutputs[size_t(format)].IsWanted; }
  void AddOutput(TStrings& lines, TextView key, THelpFormat format) const;
  void AddTemplate(TStrings& lines, const Text& file) const;

  void AfterConstruction() override;

  THelpAndManualVersion FHMVersion = THelpAndManualVersion::hm3;
  Text FSkinFileName, FPDFTemplateFile, FDocxTemplateFile;
  bool FDontClose = false, FKeepTemp = false;

private:
  struct TOutput {
    bool IsWanted = false;
    Text File;
  };
  bool CapturesOutput() const { return FHMVersion >= THelpAndManualVersion::hm53; }
  Text FindCompiler() const;
  void WriteParameters(const TExpanded& file, const Text& errorLog);
  void RunCompiler(const Text& compiler, const Text& project, const Text& parameters, Text& output);
  bool ExplainExitCode();
  bool EvaluateLogFile(const Text& errorLog, bool succeeded);
  bool ProcessOutput(const Text& output);

  std::array<TOutput, HelpFormatCount> FOutputs;
  Text FProjectFile, FErrorLogFile, FVariablesFile;
  bool FFailOnWarnings = false;
  int32_t FExitCode = 0;
};

class THM3Action : public TCustomHMAction {
public:
  static void Describe(ClassBuilder<THM3Action>& c);

protected:
  void GenerateHMIni(TStrings& lines, const Text& variablesLine) const override;
  bool Makes(THelpFormat format) const override { return size_t(format) < OldHelpFormatCount; }

private:
  std::array<int32_t, OldHelpFormatCount> FOptions{8, 4, 2, 16, 64, 32, 128};  // bits for what a format includes
};

class TPMHM4Action : public TCustomHMAction {
public:
  static void Describe(ClassBuilder<TPMHM4Action>& c);

protected:
  void AfterConstruction() override;
  void GenerateHMIni(TStrings& lines, const Text& variablesLine) const override;
  bool Makes(THelpFormat format) const override;

private:
  struct TBlock;
  static const TBlock Blocks[];
  void AddSkins(TStrings& lines, const Text& skins) const;

  // The builds that a format includes, between commas.
  std::array<Text, HelpFormatCount> FOptions{u"HLP", u"CHM",   u"HXS",  u"HTML",  u"PDF",
                                             u"RTF", u"EBOOK", u"EPUB", u"EBOOK", u"DOCX"};
  Text FWebSkinFileName, FVSSkinFileName, FMMSkinFileName;
};

}  // namespace Orvane::HelpAndManual
