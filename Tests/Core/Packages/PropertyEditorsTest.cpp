#include "Core/Actions/Design/PropertyEditors.h"

#include "Core/VarLens/StringExpand.h"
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
  void GetVariablesList(TStrings& list, bool, TVariableScopes, bool, TVariableTypes) override {
    for (TextView name : {u"Output", u"Version"}) list.Add(Text(name));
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
}

}  // namespace
}  // namespace Orvane
