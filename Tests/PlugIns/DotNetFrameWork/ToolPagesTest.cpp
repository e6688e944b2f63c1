#include "DotNetTest.h"

#include "Forms/Dialog.h"
#include "Forms/PropertyPage.h"

using namespace Orvane;

namespace {

class ToolPages : public TDotNetTest {
protected:
  void Open(TextView name, const Settings& settings, size_t page = 0) {
    FAction = New(name, settings);
    FPage = Cast<TPropertyPage>(PageOf(FAction, page));
  }
  TControl& At(TextView captionOrProperty) const { return FPage->Find(captionOrProperty); }
  Text Written(TextView property) const {
    FPage->WriteActionData(FAction);
    return ValueOf(FAction, property);
  }
  static void Choose(TControl& control, const Text& path) {
    AssignSelectPathMethod([path](const TPathDialog&) { return path; });
    control.ButtonClick();
    AssignSelectPathMethod({});
  }

  Ref<TPMAction> FAction;
  Ref<TPropertyPage> FPage;
};

}  // namespace

TEST_F(ToolPages, ModesOfAssemblyRegistration) {
  Open(u"Register Assembly in COM [REGASM]", {{u"RegAsmMode", u"asmGenerateRegFile"}});
  At(u"Generate and register type library (/tlb):").SetChecked(true);
  EXPECT_FALSE(At(u"Generate reg file (/reg):").GetChecked());
  EXPECT_EQ(Written(u"RegAsmMode"), u"asmGenAndRegTLB");
  At(u"Unregister assembly").SetChecked(true);
  EXPECT_FALSE(At(u"GenRegFile").IsEnabled);
  At(u"Unregister type library (/tlb):").SetChecked(false);
  EXPECT_EQ(Written(u"RegAsmMode"), u"asmUnregister");
  EXPECT_EQ(Written(u"UnregisterTlb"), u"False");
}

TEST_F(ToolPages, ATypeLibraryBesideTheAssemblyIsStoredWithoutItsFolder) {
  Open(u"Serviced Components Installation Tool  [REGSVCS]", {{u"AssemblyFile", u"/a/b.dll"}});
  const std::pair<Text, Text> cases[] = {{u"/a/sub/b.tlb", u"sub/b.tlb"}, {u"/A/b.tlb", u"/A/b.tlb"}};
  for (auto& [chosen, stored] : cases) {
    Choose(At(u"TlbFileName"), chosen);
    EXPECT_EQ(Written(u"TlbFileName"), stored);
  }
}

TEST_F(ToolPages, PathsOfAWebApplicationDependOnHowItIsNamed) {
  Open(u"Precompile ASP.NET 2.0 Application", {{u"UsePathSpecifier", u"apVirtualPhysical"}});
  EXPECT_TRUE(At(u"PhysicalDirPath").IsEnabled);
  At(u"Full IIS metabase path: (-m)").SetChecked(true);
  EXPECT_FALSE(At(u"PhysicalDirPath").IsEnabled);
  EXPECT_FALSE(At(u"VirtualDirPath").IsEnabled);
  EXPECT_TRUE(At(u"FullMetabasePath").IsEnabled);
  EXPECT_EQ(Written(u"UsePathSpecifier"), u"apMetabase");
  At(u"IIS virtual path: (-v)").SetChecked(true);
  EXPECT_EQ(Written(u"UsePathSpecifier"), u"apVirtualPhysical");
}

TEST_F(ToolPages, OptionsOfNativeImages) {
  Open(u"NGen 2.0 Install Native Image", {{u"UseExecConfig", u"True"}}, 1);
  EXPECT_EQ(At(u"QueuePriority").GetText(), u"3 (lowest)");
  At(u"QueuePriority").SetItemIndex(0);
  EXPECT_EQ(Written(u"QueuePriority"), u"1");
  Choose(At(u"AppBasePath"), u"/base");
  EXPECT_EQ(Written(u"UseAppBase"), u"True");
  EXPECT_EQ(Written(u"UseExecConfig"), u"False");
}

TEST_F(ToolPages, SourcesAreAddedOnLinesOfTheirOwn) {
  Open(u"MSIL Assembler [ILASM]", {});
  for (TextView file : {u"a.il", u"b.il"}) Choose(At(u"Add file..."), Text(file));
  EXPECT_EQ(Written(u"SourceFile"), u"a.il\r\nb.il");
}

TEST_F(ToolPages, WhatTheAssemblyCacheNeedsIsAskedFor) {
  Open(u"GAC Uninstall", {{u"UseAssemblyPath", u"True"}, {u"AssemblyPath", u"a"}});
  Text complaint;
  AssignShowMessageMethod([&](TextView, TextView text, bool) { return complaint = text, TAnswer::Cancel; });
  EXPECT_TRUE(FPage->Validate());
  At(u"Assembly name").SetChecked(true);
  EXPECT_FALSE(FPage->Validate());
  EXPECT_EQ(complaint, u"Assembly Name is required.");
  At(u"AssemblyName").SetText(u"a");
  At(u"ReferenceCount").SetChecked(true);
  EXPECT_FALSE(FPage->Validate());
  EXPECT_EQ(complaint, u"Scheme, ID, and Description are all required for reference counting.");
  AssignShowMessageMethod({});
}
