#include "PackageTest.h"

#include "Forms/PropertyPage.h"

using namespace Orvane;

namespace {

class FilePages : public TPackageTest {
protected:
  void Open(TextView actionName, const Settings& settings = {}) {
    FAction = New(actionName, settings);
    FPage = PageOf(FAction);
  }
  TControl& Control(TextView name) { return dynamic_cast<TPropertyPage&>(*FPage).Find(name); }
  // The ticks of these, as "x-x".
  std::string Ticks(std::initializer_list<TextView> names) {
    std::string ticks;
    for (TextView name : names) ticks += Control(name).GetChecked() ? 'x' : '-';
    return ticks;
  }

  Ref<TPMAction> FAction;
  Ref<IPropertyPage> FPage;
};

}  // namespace

TEST_F(FilePages, OfWaysToTellAFileOneIsChosen) {
  Open(u"File/Fileset Iterator");
  auto ticks = [&] { return Ticks({u"Recurse", u"IncludeFilePath", u"IncludeRelativePath"}); };
  Control(u"IncludeFilePath").SetChecked(false);
  Control(u"Recurse").SetChecked(true);
  EXPECT_EQ(ticks(), "xx-");
  Control(u"IncludeRelativePath").SetChecked(true);
  EXPECT_EQ(ticks(), "--x");
  Control(u"IncludeFilePath").SetChecked(true);
  EXPECT_EQ(ticks(), "-x-");
  Control(u"Iterate FileSet").SetChecked(true);
  EXPECT_TRUE(Control(u"FileSetName").IsEnabled && !Control(u"FileSpec").IsEnabled);
}

TEST_F(FilePages, TheTimeToTouchWithComesFromOnePlace) {
  FProject->Define(u"When", u"");
  Open(u"Touch File(s)", {{u"VariableName", u"When"}, {u"DateTimeAsString", u"2026-03-07 10:00:01"}});
  EXPECT_EQ(Control(u"DateTime").GetText(), u"2026-03-07 10:00:01");
  Control(u"UseNow").SetChecked(true);
  EXPECT_EQ(Control(u"VariableName").GetText(), u"");
  Control(u"VariableName").SetText(u"When");
  EXPECT_FALSE(Control(u"UseNow").GetChecked());
}

TEST_F(FilePages, AFolderToMeasureEndsInASeparator) {
  Open(u"Get File Size");
  SelectPathMethod = [](const TPathDialog&) { return std::optional<Text>(u"/chosen"); };
  Control(u"FileName").SecondButtonClick();
  EXPECT_EQ(Control(u"FileName").GetText(), u"/chosen/");
  SelectPathMethod = nullptr;
}

TEST_F(FilePages, ADriveThatIsNoLetterBecomesC) {
  Open(u"Get Disk Free Space", {{u"Drive", u"1"}});
  FPage->WriteActionData(FAction);
  EXPECT_EQ(ValueOf(FAction, u"Drive"), u"C");
}
