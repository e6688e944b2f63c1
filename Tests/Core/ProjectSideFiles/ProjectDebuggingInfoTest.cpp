#include "Core/Actions/BreakPoint.h"
#include "Core/Project/ProjectDebuggingInfo.h"
#include "Support.h"

#include <gmock/gmock.h>

using namespace Orvane;

TEST(ProjectDebuggingInfo, BreakpointsStayWithTheProject) {
  TemporaryFolder folder;
  Text project = folder.File(u"Build.pmp8");
  auto list = Make<TActionBreakPointList>();
  auto breakPoint = list->AddNewBreakPoint();
  breakPoint->SetActionID(u"{1}");
  breakPoint->SetCondition(u"a < 1 and\r\n  b");
  breakPoint->SetConditionLang(u"VBScript");
  breakPoint->SetPassCount(3);
  list->AddNewBreakPoint()->SetEnabled(false);
  auto info = Make<TProjectDebuggingInfo>(project);
  info->SetBreakpoints(*list);
  info->SetBreakpoints(*info->GetBreakpoints());
  EXPECT_TRUE(info->GetModified());
  info->Save();
  EXPECT_FALSE(info->GetModified());
  Text written = FromUtf8(FileSystem::ReadFile(folder.File(u"Build.pmpbrk")));
  EXPECT_EQ(ToUtf8(ReplaceAll(written, CrLf, u"\n")), R"(<?xml version="1.0" encoding="UTF-8"?>
<project>
  <breakpoints>
    <breakpoint>
      <actionid>{1}</actionid>
      <enabled>-1</enabled>
      <condition>a &amp;lt; 1 and&#13;
  b</condition>
      <language>VBScript</language>
      <passcount>3</passcount>
    </breakpoint>
    <breakpoint>
      <actionid/>
      <enabled>0</enabled>
      <condition/>
      <language>JavaScript</language>
      <passcount>0</passcount>
    </breakpoint>
  </breakpoints>
</project>
)");

  auto loaded = Make<TProjectDebuggingInfo>(project);
  loaded->Load();
  ASSERT_EQ(loaded->GetBreakpoints()->GetCount(), 2);
  auto first = loaded->GetBreakpoints()->GetByIndex(0);
  EXPECT_EQ(first->GetCondition(), u"a < 1 and\r\n  b");
  EXPECT_EQ(first->GetPassCount(), 3u);
  EXPECT_TRUE(first->GetEnabled());
  EXPECT_FALSE(loaded->GetBreakpoints()->GetByIndex(1)->GetEnabled());

  folder.File(u"Build.pmpbrk", "<project><breakpoints><breakpoint/></breakpoints></project>");
  loaded->Load();
  ASSERT_EQ(loaded->GetBreakpoints()->GetCount(), 1);
  EXPECT_TRUE(loaded->GetBreakpoints()->GetByIndex(0)->GetEnabled());

  folder.File(u"Build.pmpbrk", "");
  EXPECT_EQ(ErrorOf([&] { loaded->Load(); }),
            Concat({u"Error loading project debugging information file (", folder.File(u"Build.pmpbrk"),
                    u"): Document is empty"}));
}
