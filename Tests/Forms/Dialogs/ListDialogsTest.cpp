/*
 * Tests the dialogs that edit lists: search paths, settings with check boxes, file lists and the
 * choice of a file or folder. Each test hands its clicks to WhenShown and then calls the dialog
 * function, which runs them. What the caller's variable holds afterwards is compared, for
 * confirmed and for cancelled dialogs.
 */
#include "DialogTest.h"

#include "Forms/CheckListDialog.h"
#include "Forms/EditPath.h"
#include "Forms/FileDialogs.h"

using namespace Orvane;

namespace {

class ListDialogs : public TDialogTest {
protected:
  Text Edited(Text path, std::function<void()> work, bool confirms = true) {
    WhenShown(std::move(work), confirms);
    EXPECT_EQ(EditPath(nullptr, path, {.Caption = u"Search path", .Title = u"Paths"}), confirms);
    return path;
  }
};

}  // namespace

// Projects keep no lone line feed at the end of a text.
TEST(Controls, TextsOfSeveralLinesHaveTheLineBreaksOfProjects) {
  const auto memo = Make<TControl>(TControlKind::Memo, Text(), 0);
  // Lone line feeds become CR LF, and the existing pair is not doubled.
  memo->SetText(u"a\nb\r\n\n");
  EXPECT_EQ(memo->GetText(), u"a\r\nb\r\n\r\n");
}

TEST_F(ListDialogs, PathsComeBackAsTheyWere) {
  // An empty entry is lost at either end but kept in the middle. Blanks and entries that differ
  // only in case survive if nothing is edited.
  for (auto& [path, expected] : std::map<Text, Text>{
           {u"", u""}, {u"a;;b", u"a;;b"}, {u";a", u"a"}, {u"a;", u"a"}, {u" a ;a;A", u" a ;a;A"}})
    EXPECT_EQ(Edited(path, [] {}), expected);
}

TEST_F(ListDialogs, PathsAreAddedMovedAndDeleted) {
  const auto work = [this] {
    TControl& entry = First(TControlKind::Edit);
    TControl& list = Find(u"Paths");
    // Differs from /lib only in case, so it is refused as a duplicate with a message, and the list
    // stays at two rows.
    entry.SetText(u"/LIB");
    Click(u"Add");
    entry.SetText(u"/new");
    Click(u"Add");
    EXPECT_EQ(entry.GetText(), u"");
    // Rows are now /lib, /src, /new. Selecting one copies it to the entry, and two moves up bring
    // /new to the top.
    list.SetSelectedRow(2);
    EXPECT_EQ(entry.GetText(), u"/new");
    EXPECT_FALSE(Find(u"Move Down").IsEnabled);
    Click(u"Move Up");
    Click(u"Move Up");
    EXPECT_EQ(list.GetSelectedRow(), 0);
    EXPECT_FALSE(Find(u"Move Up").IsEnabled);
    list.SetSelectedRow(2);
    Click(u"Delete");
    // Row 2 was /src. The selection falls back to the new last row, /lib, while the entry still
    // shows the deleted text; Replace then turns /lib into /other.
    EXPECT_EQ(list.GetSelectedRow(), 1);
    EXPECT_EQ(entry.GetText(), u"/src");
    entry.SetText(u"/other");
    Click(u"Replace");
  };
  EXPECT_EQ(Edited(u"/lib;/src", work), u"/new;/other");
  // Checked before the second run, which adds the same message again.
  EXPECT_EQ(FTold, std::vector<Text>{u"You can't add duplicate items"});
  EXPECT_EQ(Edited(u"/lib;/src", work, false), u"/lib;/src");
}

TEST_F(ListDialogs, OfSettingsOnlyThoseThatDifferAreTold) {
  // A default is the name, its caption and 0 or 1. Of the changes, W1 equals its default and Gone
  // has none, so both drop out. The values true and maybe both count as on, and w3 takes the
  // spelling of the defaults.
  const TStrings defaults{u"W1=Unused|1", u"W2=Shadowing|0", u"W3=Casts|0"};
  TStrings changes{u"w3=maybe", u"W1=1", u"Gone=1", u"W2=true"};
  const auto show = [&](std::function<void()> work) {
    WhenShown(std::move(work));
    EXPECT_TRUE(DisplayCheckListForm(u"Warnings", 0, defaults, changes));
    return changes.GetCommaText();
  };
  EXPECT_EQ(show([] {}), u"W2=1,W3=1");
  // The call starts from the changes the last one left, so W2 and W3 remain.
  EXPECT_EQ(show([this] { First(TControlKind::CheckList).SetItemChecked(0, false); }), u"W1=0,W2=1,W3=1");
  EXPECT_EQ(show([this] { Click(u"&Defaults"); }), u"");
}

TEST_F(ListDialogs, FilesAreCollected) {
  AssignSelectFilesMethod([](const TPathDialog&) { return std::vector<Text>{u"/a, b", u"/c"}; });
  WhenShown([this] {
    TControl& entry = First(TControlKind::Edit);
    // The first button fills the entry with the chosen files and the second adds them to the list.
    // The comma in "/a, b" must not split it, nor the blank in the path typed next.
    entry.ButtonClick();
    entry.SecondButtonClick();
    entry.SetText(u"/with blank");
    entry.SecondButtonClick();
  });
  std::vector<Text> files{u"/old"};
  EXPECT_TRUE(EditFileList(u"", files));
  EXPECT_EQ(files, (std::vector<Text>{u"/old", u"/a, b", u"/c", u"/with blank"}));
}

TEST_F(ListDialogs, AFileOrAFolderIsChosen) {
  const TemporaryFolder folder;
  folder.File(u"a.txt", "");
  folder.File(u"b.png", "");
  WhenShown([this] {
    // The mask hides b.png, although it is the initial selection.
    EXPECT_EQ(First(TControlKind::Grid).GetRows().size(), 1u);
    First(TControlKind::Grid).SetSelectedRow(0);
  });
  Text selection = folder.File(u"b.png");
  EXPECT_TRUE(SelectFileOrDirectory(u"", selection, u"*.txt"));
  EXPECT_EQ(selection, folder.File(u"a.txt"));
  // Even when cancelled, the dialog stores the folder it was in, so the caller must look at the
  // result before using the selection.
  WhenShown([&] { First(TControlKind::FolderTree).SetText(folder.Path()); }, false);
  EXPECT_FALSE(SelectFileOrDirectory(u"", selection, u"*.txt"));
  EXPECT_EQ(selection, folder.Path());
}
