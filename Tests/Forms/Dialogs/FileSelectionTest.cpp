/*
 * Tests file selections at three levels: the text line of one selection, the search through a
 * folder, and the editor dialog. The editor tests pass their clicks to Edited, which shows the
 * dialog on FSelections and returns the list as text. FSelections lives as long as the test, so a
 * later call to Edited goes on from what the earlier one left.
 */
#include "DialogTest.h"

#include "Forms/FileSelection.h"
#include "Forms/FileSelectionEditor.h"
#include "Runtime/Strings.h"

#include <unistd.h>

using namespace Orvane;

TEST(FileSelection, LinesAreReadAndWritten) {
  // Each pair is a line and how it is written back. Missing fields get defaults, such as *.* for
  // the mask of a folder. An entry with a size is a file whatever its first field says, so the
  // third loses its mask. Quotes within a field are doubled.
  const std::pair<TextView, TextView> lines[] = {
      {u"", uR"("FILE","","","","NO","\","NO")"},
      {uR"("FOLDER","","C:\Data","","yes","\Docs","NO")",
       uR"("FOLDER","","C:\Data","*.*","YES","\Docs","NO")"},
      {uR"("folder","3KB","C:\a, b.txt","*.c","NO","\","NO")",
       uR"("FILE","3KB","C:\a, b.txt","","NO","\","NO")"},
      {uR"("FILE","","/a ""b"".txt","","NO","\","NO")", uR"("FILE","","/a ""b"".txt","","NO","\","NO")"}};
  for (auto& [line, expected] : lines) EXPECT_EQ(TFileSelection(line).AsString(), expected);
  EXPECT_EQ(ErrorOf([] { TFileSelection(u"a,b"); }), u"Invalid data, expecting 7 strings: \"a,b\"");
}

TEST(FileSelection, FindsWhatIsThereNow) {
  const TemporaryFolder folder;
  FileSystem::CreateDirectories(folder.File(u"sub"));
  for (TextView name : {u"A.TXT", u"b.c", u".hidden.txt", u"sub/c.txt"}) folder.File(name, "");
  // A link to its own folder: following it would list the files again under loop, or never end.
  ASSERT_EQ(symlink(".", ToUtf8(folder.File(u"loop")).c_str()), 0);
  const auto found = [&](const TFileSelection::TSearch& search) {
    TStrings files;
    TFileSelection::ProcessFolder(files, folder.Path(), search);
    return ReplaceAll(files.GetCommaText(), folder.Path() + u"/", u"");
  };
  // The flag after the mask takes in subfolders; the other two together bring in hidden files and
  // patterns that are regular expressions. A.TXT shows that case is ignored.
  EXPECT_EQ(found({u"\\.txt$", true, true, true}), u".hidden.txt,A.TXT,sub/c.txt");
  EXPECT_EQ(found({u"*.txt", true, false, false}), u"A.TXT,sub/c.txt");
  EXPECT_EQ(found({u"*.*", false, false, false}), u"A.TXT,b.c");
  TStrings files;
  // A missing folder gives no files and no exception.
  TFileSelection::ProcessFolder(files, folder.File(u"missing"), {u"*"});
  EXPECT_TRUE(files.IsEmpty());
}

namespace {

class FileSelectionEditor : public TDialogTest {
protected:
  // Shows the editor once and checks that it returns confirms. Each selection gives a line such as
  // "/one <*.*> > \", with the destination last.
  Text Edited(std::function<void()> work, bool confirms = true) {
    WhenShown(std::move(work), confirms);
    EXPECT_EQ(EditFileSelections(FSelections, FShowsHidden), confirms);
    Text lines;
    for (auto& each : FSelections) lines += Concat({each.GetSelection(), u" > ", each.Destination, u"\n"});
    return lines;
  }
  void EnterFolder(const Text& path, const Text& destination) {
    First(TControlKind::FolderTree).SetText(path);
    Find(u"Destination:").SetText(destination);
  }
  // Found by position, so this index must follow if the dialog's controls are added in another
  // order.
  TControl& Selections() const { return *FDialog->Controls[8]; }

  TFileSelectionList FSelections;
  bool FShowsHidden = true;
  const TemporaryFolder FFolder;
};

}  // namespace

TEST_F(FileSelectionEditor, WhatIsTypedIsAddedChangedAndRemoved) {
  // The first two attempts are refused because of their destinations, one without a leading
  // backslash and one with a colon, and add nothing. An empty destination then becomes a single
  // backslash.
  EXPECT_EQ(Edited([this] {
              EnterFolder(u"/one", u"Docs");
              Click(u"Add Selected File(s)");
              Find(u"Destination:").SetText(u"\\a:b");
              Click(u"Add Selected File(s)");
              for (TextView path : {u"/one", u"/two", u"/three"}) {
                EnterFolder(Text(path), u"");
                Click(u"Add Selected File(s)");
                // What has just been added cannot be added again until something is changed.
                EXPECT_FALSE(Find(u"Add Selected File(s)").IsEnabled);
              }
              // The last selection added is the one being edited, so the new mask goes to /three
              // alone.
              Find(u"File spec:").SetText(u"*.c");
              Click(u"Update File/Folder");
              EXPECT_FALSE(Find(u"Update File/Folder").IsEnabled);
            }),
            u"/one <*.*> > \\\n/two <*.*> > \\\n/three <*.c> > \\\n");
  ASSERT_EQ(FTold.size(), 2u);
  EXPECT_EQ(FTold[0], u"Unable to add/modify selection: \r\n\r\nThe destination must start with a \"\\\"");
  const auto removeTwo = [this] {
    Selections().SetSelectedRows({0, 2});
    Click(u"Remove Selected File(s)");
  };
  // The same removal is first cancelled, which must leave the list as it was, and then confirmed,
  // which leaves the middle row.
  EXPECT_EQ(Edited(removeTwo, false), u"/one <*.*> > \\\n/two <*.*> > \\\n/three <*.c> > \\\n");
  EXPECT_EQ(Edited(removeTwo), u"/two <*.*> > \\\n");
}

TEST_F(FileSelectionEditor, FoldersCanBeAddedFileByFile) {
  FileSystem::CreateDirectories(FFolder.File(u"sub/deep"));
  // 12800 / 1024 = 12.5, which is shown as 12KB.
  FFolder.File(u"sub/a", Bytes(12800, 'a'));
  FFolder.File(u"sub/deep/b", "");
  // Destinations are written with backslashes, whatever the separator on disc.
  const Text disc = ReplaceAll(FFolder.Path(), u"/", u"\\");
  Edited([&] {
    First(TControlKind::FolderTree).SetText(FFolder.Path());
    TControl& files = First(TControlKind::Grid);
    files.SetSelectedRow(0);
    // With the focus on the grid its selected row, the folder sub, is added and not the folder in
    // the tree.
    FDialog->SetFocus(&files);
    Click(u"Add Selected File(s)");
    // With Ctrl held the folder is added as its files, also those further down. That makes three
    // lines: the folder, a and deep/b. The last keeps its own folder as destination, not the one
    // typed.
    FDialog->IsCtrlDown = true;
    First(TControlKind::FolderTree).SetText(FFolder.Path());
    files.SetSelectedRow(0);
    Find(u"Destination:").SetText(u"\\elsewhere");
    Click(u"Add Selected File(s)");
  });
  TStrings lines;
  FSelections.SaveSelections(lines);
  ASSERT_EQ(lines.GetCount(), 3);
  EXPECT_EQ(FSelections.GetSelectionAtIndex(0).Destination, disc + u"\\sub");
  EXPECT_EQ(FSelections.GetSelectionAtIndex(1).Size, u"12KB");
  EXPECT_EQ(FSelections.GetSelectionAtIndex(2).Destination, disc + u"\\sub\\deep\\");
}

TEST_F(FileSelectionEditor, SelectionsAreSavedAndLoaded) {
  FSelections.AddSelection(TFileSelection(uR"("FILE","","/é ""b""","","NO","\","NO")"));
  AssignSelectPathMethod([this](const TPathDialog&) { return std::optional(FFolder.File(u"list.txt")); });
  // Saving writes the file at once, so it holds even though the dialog is cancelled.
  Edited([this] { Click(u"Save Selection to File"); }, false);
  // Emptied so that what appears next can only come from the file.
  FSelections = {};
  EXPECT_EQ(Edited([this] { Click(u"Load Selection from File"); }), u"/é \"b\" > \\\n");
  // A file with a malformed line is reported, and the selections already in the list stay.
  FFolder.File(u"list.txt", "a,b\r\n");
  EXPECT_EQ(Edited([this] { Click(u"Load Selection from File"); }), u"/é \"b\" > \\\n");
  EXPECT_EQ(FTold.back(), u"Error loading selections: Invalid data, expecting 7 strings: \"a,b\"");
}
