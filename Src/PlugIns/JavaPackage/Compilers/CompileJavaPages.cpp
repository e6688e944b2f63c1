/*
 * Builds the two property pages of the Java compiler action: the general options, and the settings
 * that only certain compilers have. The second page follows the first: it reads the JDK from the
 * control there, finds the compiler, and shows the controls whose settings class belongs to it. On
 * storing, the JDK has to reach the action first, then AdaptSettings makes the fitting settings
 * object, and only then can the controls write into it.
 */
#include "Forms/EditPath.h"
#include "PlugIns/JavaPackage/Compilers/CompileJava.h"
#include "PlugIns/JavaPackage/Compilers/JDKOptions.h"
#include "Runtime/Numbers.h"

namespace Orvane::Java {
namespace {

std::vector<Text> NamesOfJDKs(TPMAction&) {
  std::vector<Text> names;
  for (auto& jdk : JDKOptions()->GetJDKs()) names.push_back(jdk->Name);
  return names;
}

Text CompilerOf(const Text& jdkName) {
  const auto jdk = JDKOptions()->GetJDKInfoByName(jdkName);
  // An unknown name gives an empty text, on which ChosenCompiler relies to fall back on the
  // action.
  return jdk ? jdk->CompilerType : Text();
}

void AddFolder(PageBuilder& p, TextView property, TextView caption, TextView title) {
  p.FolderEdit(property, title).Caption = caption;
}

void AddPathList(PageBuilder& p, TextView property, TextView caption, TextView window, TextView fileFilter) {
  AddPathEdit(p, property, caption,
              {.Caption = Text(window), .Title = u"Selected directories", .FileFilter = Text(fileFilter)});
}

void AddJDK(PageBuilder& p) {
  const TControl& jdk = p.NameList(u"JDK", u"JDK/Compiler :", NamesOfJDKs);
  TControl& compiler = p.Note(u"Compiler : ");
  // A rule and not a fixed text, so the note follows the name while the user changes it, before
  // anything is stored.
  p.Rule([&] { compiler.Caption = u"Compiler : " + CompilerOf(jdk.GetText()); });
}

void AddDebugOptions(PageBuilder& p) {
  // Static, so the lambda below can use it without a capture even after this function has
  // returned.
  static constexpr TextView name = u"DebugOptions";
  const auto property = [](const TPMAction& action) { return &action.GetClass().PropertyNamed(name); };
  TControl& isWanted = p.Add(TControlKind::Check, u"Generate debug info");
  // Together with do these make the member names of TJavaDebugOption, such as doSource, so they
  // must be spelled like those.
  for (TextView option : {u"Source", u"Lines", u"Vars"})
    p.EnabledWhile(p.SetCheck(name, Concat({u"do", option}), option), isWanted);
  // The check for debug info has no property of its own. It is ticked on loading when the set has
  // at least one member, so Vars alone is enough. Unticked, it stores 0, the empty set; ticked, it
  // stores nothing and leaves the set to the three checks.
  p.Bind(
      name, isWanted,
      [&isWanted, property](TPMAction& action) {
        isWanted.SetChecked(property(action)->GetValue(action).ToInt() != 0);
      },
      [&isWanted, property](TPMAction& action) {
        if (!isWanted.GetChecked()) property(action)->SetValue(action, 0);
      });
}

}  // namespace

void JavaCompilerPage(PageBuilder& p) {
  p.Name(u"Options");
  p.Section(u"Java compiler options");
  AddFolder(p, u"BaseDirectory", u"Base directory :", u"Select Base Project Directory");
  AddPathList(p, u"SourcePath", u"Source path :", u"Source Path", u"*.java;*.jar");
  AddFolder(p, u"DestDirectory", u"Destination  directory :", u"Select Destination Directory");
  AddJDK(p);
  p.Edit(u"Encoding", u"Encoding :");
  // The place of an item is the number of its TJavaTarget: 1.4 has index 4. The rule for the
  // assertions compares the two, so the order must not change.
  const TControl& target = p.Choice(
      u"Target", {u"Default", u"1.1", u"1.2", u"1.3", u"1.4", u"1.5", u"1.6", u"1.7", u"1.8"}, u"Target :");
  AddPathList(p, u"ClassPath", u"Class path :", u"Class Path", u"*.jar");
  AddPathList(p, u"BootClassPath", u"Boot class path :", u"Boot Class Path", u"*.jar");
  p.Edit(u"ExtDirs", u"Extension directories :");
  p.Edit(u"JVMOptions", u"JVM options :");
  p.Edit(u"AdditionalArgs", u"Additional arguments :");
  p.Edit(u"SourceFiles", u"Source files :");
  p.Check(u"DisableWarnings", u"Disable warning messages");
  p.Check(u"Deprecation", u"Deprecation");
  p.Check(u"Verbose", u"Verbose");
  TControl& assertions = p.Check(u"Assertions", u"Assertions");
  p.Rule([&] {
    assertions.IsEnabled = target.GetItemIndex() >= int32_t(TJavaTarget::jt14);
    // Clears the tick as well, since SetAssertions in the action would refuse it for such a
    // target. Going back to a newer target enables the check but doesn't tick it again.
    if (!assertions.IsEnabled) assertions.SetChecked(false);
  });
  AddDebugOptions(p);
}

// ---- What only one compiler has ----

namespace {

// The cast to a reference throws std::bad_cast for an action of another class, so these pages fit
// this action only.
TPMJavaCompilerAction& CompilerAction(TPMAction& action) { return dynamic_cast<TPMJavaCompilerAction&>(action); }

// The compiler of the JDK that is chosen on the other page; the action may not have it yet.
Text ChosenCompiler(const TPropertyPage& page) {
  if (!page.GetAction()) return {};
  const auto& action = CompilerAction(*page.GetAction());
  // What stands in the control comes before the action's own JDK, which is older until the pages
  // are stored.
  const TControl* jdk = page.FindOnOtherPage(u"JDK");
  const Text compiler = CompilerOf(jdk ? jdk->GetText() : action.GetJDK());
  // With a JDK that this machine doesn't know, the type stored in the action still brings up the
  // right settings.
  return compiler.empty() ? action.GetCompilerType() : compiler;
}

// Settings of one class. Their controls are seen while a compiler is chosen that has such settings.
class TSettingsBuilder {
public:
  TSettingsBuilder(PageBuilder& p, const ClassInfo& type, TextView heading) : FPage(p), FType(type) {
    ShowWhileChosen(p.Add(TControlKind::Section, heading));
  }

  void Check(TextView property, TextView caption) {
    TControl& control = FPage.Add(TControlKind::Check, caption);
    // Values pass as text in both directions, so one Bind serves checks and edits alike.
    Bind(
        property, control, [&control](const Text& value) { control.SetChecked(value == u"True"); },
        [&control] { return BoolToText(control.GetChecked()); });
  }
  void Edit(TextView property, TextView caption) {
    TControl& control = FPage.Add(TControlKind::Edit, caption);
    Bind(
        property, control, [&control](const Text& value) { control.SetText(value); },
        [&control] { return control.GetText(); });
  }

private:
  void Bind(TextView name, TControl& control, std::function<void(const Text&)> show, std::function<Text()> get) {
    const Property& property = FType.PropertyNamed(name);
    // Gives null if the action has no settings or those of another class. The lambda takes the
    // ClassInfo and not this, because the builder is a local object that is gone when the page
    // calls it.
    const auto settingsOf = [&type = FType](TPMAction& action) -> TObject* {
      const auto& settings = CompilerAction(action).GetSettings();
      return settings && &settings->GetClass() == &type ? settings.Get() : nullptr;
    };
    FPage.Bind(
        name, control,
        [=, &property, &type = FType](TPMAction& action) {
          const TObject* settings = settingsOf(action);
          // Without settings of this class the control shows the default, read from a fresh object
          // that lives just to the end of this statement.
          show(property.GetText(settings ? *settings : *type.Fresh()));
        },
        [=, &property](TPMAction& action) {
          // Controls of a compiler that isn't chosen are hidden but still bound; for them this is
          // null and nothing is written.
          if (TObject* settings = settingsOf(action)) property.SetText(*settings, get());
        });
    ShowWhileChosen(control);
  }
  void ShowWhileChosen(TControl& control) {
    FPage.Rule([&control, &page = FPage.Page(), &type = FType] {
      const auto settings = NewJavaCompilerSettings(ChosenCompiler(page));
      // The classes must be the same, not merely related. With a Jikes compiler chosen, the Jikes
      // section is seen and the Borland one is not.
      control.IsVisible = settings && &settings->GetClass() == &type;
    });
  }

  PageBuilder& FPage;
  const ClassInfo& FType;
};

void AddJikesSettings(PageBuilder& p) {
  TSettingsBuilder s(p, ClassInfo::Of<TPMJikesCompilerSettings>(), u"Jikes custom compiler settings");
  // The properties are looked up by these names, so spellings such as FullDependancyNoZip have to
  // stay as the settings class publishes them.
  s.Check(u"IncrementalMode", u"Incremental compile");
  s.Check(u"NoByteCodeCompiler", u"Do not invoke bytecode compiler");
  s.Check(u"EmacErrorReporting", u"Report errors immediately");
  s.Check(u"ListErrorsInEmacsFormat", u"List errors in emacs form");
  s.Check(u"FullDependancyNoZip", u"Full dependence check, except zip/jars");
  s.Check(u"GenerateMakeFileDependancies", u"Generate makefile dependencies");
  s.Check(u"Pedantic", u"Pedantic compilation");
  s.Check(u"FullDependancyInclZip", u"Full dependence check, including zip/jars");
  s.Check(u"CautionsAsErrors", u"Treat cautions as errors");
  s.Check(u"DoNotDiscardComments", u"Do not discard comments from lexer output");
  s.Check(u"NoLineNumberTable", u"Do not write LineNumber table");
  s.Edit(u"DependancyReportFile", u"Dependency report file :");
  s.Edit(u"KeyWordMap", u"Map name to type keyword");
}

void AddBorlandSettings(PageBuilder& p) {
  TSettingsBuilder s(p, ClassInfo::Of<TPMBorlandJavaCompilerSettings>(), u"Borland custom compiler settings");
  s.Check(u"Quiet", u"Quiet");
  s.Check(u"Obfuscate", u"Obfuscate");
  s.Edit(u"Exclude", u"Exclude :");
}

}  // namespace

void JavaCustomSettingsPage(PageBuilder& p) {
  p.Name(u"Custom Settings");
  TControl& none = p.Note(u"This Compiler does not have any Custom Options");
  p.Rule([&none, &page = p.Page()] { none.IsVisible = !NewJavaCompilerSettings(ChosenCompiler(page)); });
  // The page before has written the JDK.
  p.Bind(
      {}, none, [](TPMAction&) {}, [](TPMAction& action) { CompilerAction(action).AdaptSettings(); });
  AddJikesSettings(p);
  AddBorlandSettings(p);
}

}  // namespace Orvane::Java
