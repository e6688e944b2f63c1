/*
 * Builds the page with the switches of the Delphi compiler. CompilerPage calls the helpers in the
 * order in which the controls are added, and each control is tied by name to a property of the
 * object that PropertiesOf last selected. Rules and handlers look up the shown target when they
 * run, so the page adapts to the chosen version.
 */
#include "PlugIns/DelphiPackage/Pages/CompilerPages.h"
#include "PlugIns/DelphiPackage/Pages/SettingsSource.h"
#include "PlugIns/DelphiPackage/Pages/ShownValues.h"
#include "PlugIns/DelphiPackage/Pages/WarningsDialog.h"

namespace Orvane::Delphi {

using enum TCompilerVersion;

namespace {

// The earliest versions align fields or they don't.
void AddRecordAlignment(PageBuilder& p) {
  // Only the size is bound to a property. The check box is another view of it for the versions
  // that know just on and off, where 1 means not aligned and each other size means aligned.
  TControl& size = p.Choice(u"RecordFieldAlign", {u"1", u"2", u"4", u"8", u"16"}, u"Record field &alignment");
  TControl& aligns = p.Add(TControlKind::Check, u"&Aligned record fields");
  p.Rule([&, &page = p.Page()] {
    const TCompilerVersion version = ShownTarget(page).Version;
    aligns.IsVisible = version <= Delphi5 || (version >= BCB3 && version <= BCB5);
    size.IsVisible = !aligns.IsVisible;
    aligns.SetChecked(size.GetText() != u"1");
  });
  p.WhenChanged(aligns, [&] {
    // Writes only when the two disagree. A size of 4 ticks the box through the rule and stays 4;
    // without this test it would turn into 8. Clearing the box gives 1, and ticking it again gives
    // 8.
    if (aligns.GetChecked() != (size.GetText() != u"1")) size.SetText(aligns.GetChecked() ? u"8" : u"1");
  });
}

void AddCodeGeneration(PageBuilder& p) {
  p.Section(u" Code generation ");
  p.Check(u"Optimisation", u"&Optimization");
  AddRecordAlignment(p);
  p.Choice(u"Inlining", {u"On", u"Off", u"Auto"}, u"Code inlining :");
  p.Check(u"StackFrames", u"Stac&k frames");
  p.Check(u"SafeDivide", u"Pentiu&m-safe FDIV");
  p.Check(u"StringChecks", u"String checks");

  p.Section(u" Syntax options ");
  p.Check(u"VarStringChecks", u"Strict &var-strings");
  p.Check(u"BoolEval", u"Complete &boolean eval");
  p.Check(u"ExtendedSyntax", u"E&xtended syntax");
  p.Check(u"TypedPointers", u"&Typed @ operator");
  p.Check(u"OpenStrings", u"Open &parameters");
  p.Check(u"HugeStrings", u"Huge &strings");
  p.Check(u"AssignableConst", u"Assignabl&e typed constants");
}

void AddDebugging(PageBuilder& p) {
  p.Section(u" Runtime errors ");
  p.Check(u"RangeChecking", u"&Range checking");
  p.Check(u"IOChecking", u"&I/O checking");
  p.Check(u"OverflowChecking", u"Overflow checking (&Q)");

  p.Section(u" Debugging ");
  p.Check(u"DebugInfo", u"&Debug information");
  p.Check(u"LocalSymbols", u"&Local symbols");
  const TControl& references = p.Check(u"ReferenceInfo", u"Reference info (&Y)");
  p.EnabledWhile(p.Check(u"DefinitionsOnly", u"De&finitions only"), references);
  p.Check(u"Assertions", u"Assertions (&C)");
  p.Check(u"UseDebugDCU", u"&Use debug DCUs");
}

// The button holds the list as its text.
void AddWarnings(PageBuilder& p) {
  TControl& warnings = p.Add(TControlKind::Button, u"Warnings");
  // The first function shows the list of the options on the button, the second stores it from
  // there. An edit in the dialog changes only the button's text until the page is stored.
  p.Bind<TDelphiCompilerOptions>(
      u"CompilerWarnings", warnings,
      [&](TDelphiCompilerOptions& options) { warnings.SetText(options.CompilerWarnings.GetText()); },
      [&](TDelphiCompilerOptions& options) { options.CompilerWarnings.SetText(warnings.GetText()); });
  warnings.ButtonClick = [&, &page = p.Page()] {
    warnings.SetText(EditCompilerWarnings(ShownTarget(page).Version, warnings.GetText()));
  };
  p.Rule([&, &page = p.Page()] {
    const TCompilerVersion version = ShownTarget(page).Version;
    // For other versions the button is merely disabled; its text, and so the stored list, is kept.
    warnings.IsEnabled = version == Delphi7 || version >= Delphi2005;
  });
}

void AddMessages(PageBuilder& p) {
  p.Section(u" Messages ");
  p.Check(u"ShowHints", u"Show hi&nts");
  p.Check(u"ShowWarnings", u"Show &warnings");
  AddWarnings(p);
  // The selection holds for all calls that follow, so the next three properties are not looked up
  // through CompilerOptionsOf. CompilerPage selects it again before it adds GenerateDocumentation.
  p.PropertiesOf(nullptr);
  p.Check(u"HintsAsError", u"Treat hints as errors");
  p.Check(u"WarningsAsError", u"Treat warnings as errors");
  p.Check(u"AllowImplicitImport", u"Allow implicit unit import");
}

}  // namespace

void CompilerPage(PageBuilder& p) {
  p.Name(u"Compiler");
  const TSettingsOfProject settings(p, TPMUseProjectSetting::usCompiler);
  p.PropertiesOf(CompilerOptionsOf);
  AddCodeGeneration(p);
  AddDebugging(p);
  AddMessages(p);
  p.Section({});
  p.Check(u"KeepCFG", u"&Keep generated .cfg File");
  p.PropertiesOf(CompilerOptionsOf);
  p.Check(u"GenerateDocumentation", u"Generate documentation");
}

}  // namespace Orvane::Delphi
