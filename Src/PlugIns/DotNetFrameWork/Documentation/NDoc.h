#pragma once

#include "Core/Actions/ExecuteAction.h"
#include "Core/Options/OptionsService.h"
#include "Forms/PropertyPage.h"

#include <span>

// Reference documentation of assemblies by the tool NDoc.
namespace Orvane::DotNet {

enum class TNDocVersion { NDoc12, NDoc13 };
inline void Describe(EnumBuilder<TNDocVersion>& e) { e.Members(u"NDoc12 NDoc13"); }

enum class TNDocMode { ndocUseProjectFile, ndocAssemblies, ndocFindAssemblies };
inline void Describe(EnumBuilder<TNDocMode>& e) {
  e.Members(u"ndocUseProjectFile ndocAssemblies ndocFindAssemblies");
}

// What writes the documentation, each in a form of its own.
enum class TDocumenter {
  docDefault, docHtmlHelp2, docJavaDoc, docLaTeX, docLinearHtml, docMSDN, docMSDN2003, docXML, docVSDotNet2003
};
inline void Describe(EnumBuilder<TDocumenter>& e) {
  e.Members(u"docDefault docHtmlHelp2 docJavaDoc docLaTeX docLinearHtml docMSDN docMSDN2003 docXML "
            u"docVSDotNet2003");
}

struct TPMNDocOptions : TPMOptionsObject {
  static void Describe(ClassBuilder<TPMNDocOptions>& c);
  Text NDocLocation, NDoc13Location;
  TNDocVersion DefaultNDocVer = TNDocVersion::NDoc12;
};

class TPMNDocAction : public TPMExecuteAbstractAction {
public:
  static void Describe(ClassBuilder<TPMNDocAction>& c);
  Text GetFormattedDescription() const override;
  void Loaded() override;

  struct TDocumenterType {
    TextView Name;      // as the tool calls it
    TextView Property;  // with its settings, a line for each
    TStrings TPMNDocAction::*Settings;
    std::vector<TextView> SettingNames;  // with blanks between them
  };
  static std::span<const TDocumenterType> Documenters();  // by TDocumenter, without docDefault

protected:
  void AfterConstruction() override;
  Text GetExecutable() override;
  TExpanded GetStartingDir(const TExpanded& executable) override;
  bool GetCommandLine(TCommandLine& line) override;

private:
  Text GetLocation() const;  // of the version that it uses
  void AddMissingSettings();
  void AddAssemblies(TCommandLine& line) const;
  void AddSearch(TCommandLine& line) const;
  void AddDocumenterSettings(TCommandLine& line) const;
  const TDocumenterType* ChosenDocumenter() const;  // null: the tool chooses

  TNDocMode FNDocMode = TNDocMode::ndocUseProjectFile;
  TStrings FHtmlHelp2Props, FJavaDocProps, FLaTeXProps, FLinearHtmlProps, FMSDNProps, FMSDN2003Props, FXMLProps;
  TStrings FVSDotNet2003Props;
  TDocumenter FDocumenter = TDocumenter::docDefault;
  Text FProjectFile, FFindDirectory, FMaximumDepth, FNamespaceSummFile;
  bool FVerbose = false;
  TStrings FAssemblies;  // "a.dll=a.xml", or without the documentation file
  TNDocVersion FNDocVersion = TNDocVersion::NDoc12;
};

void NDocPage(PageBuilder& p);
void NDocDocumenterPage(PageBuilder& p);
void NDocOptionsPage(PageBuilder& p);

}  // namespace Orvane::DotNet
