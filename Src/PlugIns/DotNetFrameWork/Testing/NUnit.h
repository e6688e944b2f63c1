/*
 * Declares the NUnit action, its options and the builders of their pages. The action fills in the
 * hooks of TPMExecuteAbstractAction: some describe the program, folder and command line, the
 * others prepare the results and judge them. Its settings last, while the three fields at the end
 * belong to a single run and carry the result file from one hook to the next.
 */
#pragma once

#include "Core/Actions/ExecuteAction.h"
#include "Core/Actions/UnitTestReport.h"
#include "Core/Options/OptionsService.h"
#include "Forms/PropertyPage.h"

// Runs unit tests by the console runner of NUnit, and tells how they went.
namespace Orvane::DotNet {

struct TPMNUnitOptions : TPMOptionsObject {
  static void Describe(ClassBuilder<TPMNUnitOptions>& c);
  void LoadOptions(TPMOptionsStore& reader) override;
  // One path for each version; an empty NUnitLocation is filled by a search when the options load.
  Text NUnitLocation, NUnit30Location;
};
void NUnitOptionsPage(PageBuilder& p);

// The order matters: the page compares the index of its choice list with these values, and
// Describe lists the names in the same order.
enum class TNUnitVersion { Version26, Version30 };
inline void Describe(EnumBuilder<TNUnitVersion>& e) { e.Members(u"Version26 Version30"); }
enum class TNUnitCategoryMaskType { None, Include, Exclude };
inline void Describe(EnumBuilder<TNUnitCategoryMaskType>& e) { e.Members(u"None Include Exclude"); }

class TPMNUnitAction : public TPMExecuteAbstractAction {
public:
  static void Describe(ClassBuilder<TPMNUnitAction>& c);
  Text GetFormattedDescription() const override;

protected:
  void AfterConstruction() override;
  bool GetCommandLine(TCommandLine& line) override;
  Text GetExecutable() override;
  TExpanded GetStartingDir(const TExpanded& executable) override;
  void BeforeExecute(TCommandLine& line) override;
  bool InterpretResult(uint32_t exitCode) override;
  void AfterRun() override;

private:
  bool IsVersion3() const { return FNUnitVersion == TNUnitVersion::Version30; }
  void ChooseResultFile();
  void AddTests(TCommandLine& line);
  void AddFramework(TCommandLine& line, TextView option) const;
  void AddVersion2Options(TCommandLine& line) const;
  void AddVersion3Options(TCommandLine& line) const;
  void OfferResultsToServer();

  bool FUseProjectFile = true;
  Text FProjectFile;
  // One assembly a line. The first also decides the folder in which the runner starts.
  TStrings FAssemblies;
  Text FFixture, FXMLOutputFile, FTransformFile, FProjectConfig;
  bool FNoLogo = false, FXMLToConsole = false, FFailIfNoTests = false, FNoThread = false, FNoShadow = false;
  bool FSetFrameworkVer = false;
  Text FFrameworkVer;
  TNUnitVersion FNUnitVersion = TNUnitVersion::Version26;
  // FWhereExpression is used with version 3.0 only, FCategoryMask with 2.6 only.
  Text FWhereExpression, FCategoryMask;
  TNUnitCategoryMaskType FCategoryMaskType = TNUnitCategoryMaskType::None;
  THalyardTestImport FImport;

  // While it runs.
  TExpanded FResultFile;
  // True when XMLOutputFile expands to nothing. The file is then deleted after the run and not
  // offered to the server.
  bool FIsResultFileTemporary = false;
  TDateTime FStartTime;
};
void NUnitFilesPage(PageBuilder& p);
void NUnitActionOptionsPage(PageBuilder& p);

}  // namespace Orvane::DotNet
