#include "Core/Actions/Design/PropertyEditors.h"

#include "Core/Scripting/UIFunctions.h"
#include "Support.h"

#include <gtest/gtest.h>

namespace Orvane {
namespace {

class TReport : public TObject, public IStringExpand {
public:
  static void Describe(ClassBuilder<TReport>& c) {
    c.Published(u"File", &TReport::File);
    c.Published(u"Variable", &TReport::Variable);
    c.Published(u"Lines", &TReport::Lines);
  }
  Text ExpandString(const Text& s, bool) override { return s; }
  Text ExpandStringWithDefaultValues(const Text& s, bool) override { return s; }
  void GetVariablesList(TStrings& list, bool, TVariableScopes scopes, bool, TVariableTypes) override {
    for (TextView name : {u"Output", u"Version"}) list.Add(Text(name));
    if (scopes.IsEmpty()) list.Add(u"PATH");  // of the environment
  }
  void GetVariablesNameDefaultValuePairs(TStrings&) override {}

  Text File = u"/old.txt", Variable;
  TStrings Lines{u"a line"};
};

class TDetailedReport : public TReport {
public:
  static void Describe(ClassBuilder<TDetailedReport>& c) { c.Base<TReport>(); }
};

TEST(PropertyEditors, AreChosenByClassAndProperty) {
  RegisterFileEditor<TReport>(u"file");
  RegisterPropertyEditor<Text, TReport, TVariablesListPropertyEditor>(u"Variable");
  ClassInfo::Of<TDetailedReport>();
  auto report = Make<TDetailedReport>();
  auto editorOf = [&](TextView name) {
    return NewPropertyEditor(report, report->GetClass().PropertyNamed(name));
  };
  const auto lines = editorOf(u"Lines");
  EXPECT_EQ(lines->GetValue(), u"");
  lines->SetValue(lines->GetValue());  // confirmed as it is shown
  EXPECT_EQ(report->Lines.GetText(), u"a line\r\n");

  auto file = editorOf(u"File");
  file->Edit();  // there is nobody who could be asked
  EXPECT_EQ(report->File, u"/old.txt");
  Text opensAt;
  AssignSelectPathMethod([&](const TPathDialog& dialog) { return opensAt = dialog.Path, Text(u"/new.txt"); });
  file->Edit();
  AssignSelectPathMethod(nullptr);
  EXPECT_EQ(opensAt, u"/old.txt");
  EXPECT_EQ(report->File, u"/new.txt");

  auto variable = editorOf(u"Variable");
  variable->SetValue(u"version");
  EXPECT_EQ(report->Variable, u"version");
  variable->SetValue(u"unknown");
  EXPECT_EQ(report->Variable, u"Output");
  EXPECT_EQ(variable->GetValues().size(), 2u);
  variable->SetValue(u"PATH");  // it was chosen elsewhere
  EXPECT_EQ(report->Variable, u"PATH");
  EXPECT_EQ(variable->GetValues().size(), 3u);
}

TEST(PathDialogs, AddTheEndingOfTheFilterToNewNamesAlone) {
  const TemporaryFolder folder;
  folder.File(u"Makefile", "");
  const struct {
    TextView Filter, Typed, Chosen;
    int32_t Index = 1;
  } cases[] = {{u"Text|*.txt;*.log|All|*.*", u"Makefile", u"Makefile"},
               {u"Text|*.txt;*.log|All|*.*", u"new", u"new.txt"},
               {u"Text|*.txt;*.log|All|*.*", u"new.c", u"new.c"},
               {u"Text|*.txt;*.log|All|*.*", u"README", u"README", 2},
               {u"Makefiles|Makefile*", u"new", u"new"},
               {u"", u"new", u"new.ini"}};
  for (const auto& [filter, typed, chosen, index] : cases) {
    AssignSelectPathMethod([&](const TPathDialog& dialog) {
      dialog.FilterChanged(index);
      return folder.File(typed);
    });
    const TPathDialog dialog{.Ask = TPathDialog::Kind::OpenFile, .DefaultExtension = u"ini", .Filter = Text(filter)};
    EXPECT_EQ(SelectPath(dialog), folder.File(chosen)) << ToUtf8(filter);
  }
  AssignSelectPathMethod(nullptr);
}

// A script that names an extension wants files of that kind, also where the filter shows others.
TEST(PathDialogs, OfScriptsAddTheExtensionThatTheScriptGives) {
  const TemporaryFolder folder;
  AssignSelectPathMethod([&](const TPathDialog&) { return folder.File(u"new"); });
  const auto browse = [&](TextView extension) {
    return TUIFunctions::BrowseForFile(nullptr, {}, u"Text|*.txt|All|*.*", {}, Text(extension));
  };
  EXPECT_EQ(browse(u"log"), folder.File(u"new.log"));
  EXPECT_EQ(browse(u""), folder.File(u"new.txt"));
  AssignSelectPathMethod(nullptr);
}

TEST(PathDialogs, BeginWhereThePathLeads) {
  struct TRoot : TReport {
    Text ExpandString(const Text& s, bool) override {
      if (s.find(u"%Unknown%") != Text::npos) throw Exception(u"?");
      return ReplaceAll(s, u"%Root%", u"/projects");
    }
  };
  TRoot expander;
  EXPECT_EQ(StartOfBrowsing(&expander, u"%Root%/a/b.txt"), u"/projects/a/b.txt");
  EXPECT_EQ(StartOfBrowsing(&expander, u"%Root%/a/%Unknown%/b.txt"), u"/projects/a/");
  EXPECT_EQ(StartOfBrowsing(&expander, u"%Unknown%"), u"");
}

}  // namespace
}  // namespace Orvane
