/*
 * Lays out the property pages of the disc actions. The helpers at the top build sections that
 * several pages share, and controls are tied to the actions by the names of published properties,
 * so a name here must match the one in the action's Describe. The file list is the exception: its
 * page keeps the selections in an object of its own and converts them when the action is read or
 * written.
 */
#include "PlugIns/CDBurner2/DiscPages.h"

#include "Forms/FileSelectionEditor.h"
#include "Forms/PropertyPage.h"
#include "PlugIns/CDBurner2/DiscOptions.h"
#include "Runtime/Numbers.h"

namespace Orvane::Discs {
namespace {

constexpr TextView Images = u"ISO Image Files (*.iso)|*.ISO|All Files (*.*)|*.*";

// Reads the options on each call, so it gives the aliases as they are defined at that moment.
std::vector<Text> NamesOfBurners(TPMAction&) {
  return Options<TPMCDOptions>()->BurnerAliases.Texts();
}

// An alias that this machine lacks stays: the project may run on another.
TControl& AddBurner(PageBuilder& p, TextView note = u"Set up burner aliases in Tools->Options menu") {
  p.Section(u"Burner");
  TControl& burner = p.NameList(u"CDBurner", {}, &NamesOfBurners);
  burner.Hint = u"CD Burner Alias";
  p.Note(note);
  return burner;
}

void AddBurning(PageBuilder& p) {
  p.Check(u"CloseDisc", u"Close disc (finalize)");
  p.Check(u"TestWrite", u"Test write");
  p.Check(u"EjectAfter", u"Eject after write");
}

void AddVerification(PageBuilder& p) {
  p.Section(u"Burn verification level");
  // The texts follow the order of the levels, beginning with None.
  p.Choice(u"BurnVerificationLevel", {u"None", u"Quick", u"Full"});
}

// Shared by the pages that build an image from files; they differ only in the heading above the
// options.
void AddVolume(PageBuilder& p, TextView options) {
  p.Section(u"Volume label");
  p.Edit(u"VolumeLabel");
  p.Section(options);
  p.Check(u"JolietFS", u"Joliet file system");
  p.Check(u"UDFFS", u"UDF file system");
  p.Check(u"FailIfBigImage", u"Fail if image size greater than:");
  p.Spin(u"MaxImageSize", 1, 10000);
  p.Note(u"MB");
  p.Check(u"PreserveFileDateTime", u"Preserve file creation && modification DateTimes");
  p.Section(u"Bootable image file");
  p.FileEdit(u"BootImage", u"Bootable Image File", u"All Files(*.*)|*.*");
}

}  // namespace

void BurnCDPage(PageBuilder& p) {
  p.Name(u"Burn CD/DVD");
  AddBurner(p, u"Set up burner aliases in Tools | Options menu");
  AddVolume(p, u"Burn options");
  p.Section(u"Burn to CD/DVD");
  AddBurning(p);
  p.Section(u"Session import");
  // Both buttons belong to one property, each standing for one of its values.
  p.Radio(u"ImportSession", u"True", u"Import last session");
  p.Radio(u"ImportSession", u"False", u"Do not import last session");
  AddVerification(p);
}

void CreateISOPage(PageBuilder& p) {
  p.Name(u"Create ISO Image");
  p.Section(u"ISO file");
  p.SavedFileEdit(u"ISOFile", {}, Images, u".iso");
  AddVolume(p, u"ISO options");
}

void DiscFilesPage(PageBuilder& p) {
  p.Name(u"Files");
  p.Section(u"Files");
  p.Radio(u"UseFileSet", u"False", u"Specify Files");
  p.Radio(u"UseFileSet", u"True", u"Use FileSet");
  TControl& list = p.Add(TControlKind::List, {});
  // Shared ownership keeps the selections alive for the functions below, which run after this one
  // has returned and must see the same list.
  const auto selections = std::make_shared<TFileSelectionList>();
  // The lines are for display only. Saving uses the selections themselves, so a shown line never
  // has to be split again.
  const auto show = [&list, selections] {
    std::vector<Text> lines;
    for (const TFileSelection& each : *selections)
      lines.push_back(Concat({each.GetSelection(), u" -> ", each.Destination}));
    list.SetItems(std::move(lines));
  };
  p.Bind(
      u"FileListStr", list,
      [selections, show](TPMAction& action) {
        *selections = TFileSelectionList();
        for (const Text& line : LinesOf(action, u"FileListStr")) selections->AddSelection(TFileSelection(line));
        show();
      },
      [selections](TPMAction& action) {
        std::vector<Text> lines;
        for (const TFileSelection& each : *selections) lines.push_back(each.AsString());
        SetLines(action, u"FileListStr", lines);
      });
  TControl& edit = p.Add(TControlKind::Button, u"Edit List");
  p.FileSetList(u"FileSetName");
  p.Section(u"File Options");
  p.Check(u"FailIfFilesMissing", u"Fail if files or folders don't exist");
  p.Check(u"ReportFilesAdded", u"Report each file or folder added");
  TControl& includesHidden = p.Check(u"IncludeHiddenFiles", u"Include Hidden Files and Directories");
  // Set only here because it needs the check box, which is created after the button to stand lower
  // on the page.
  edit.ButtonClick = [selections, show, &includesHidden] {
    // The editor gets a copy of the setting that it can change. The box takes it over only when
    // the editor is confirmed.
    bool showsHidden = includesHidden.GetChecked();
    if (!EditFileSelections(*selections, showsHidden)) return;
    includesHidden.SetChecked(showsHidden);
    show();
  };
}

void BurnISOPage(PageBuilder& p) {
  p.Name(u"Burn ISO Image");
  AddBurner(p);
  p.Section(u"ISO file");
  TControl& file = p.FileEdit(u"ISOFile", u"Select File", Images);
  file.Caption = u"Filename";
  file.Hint = u"Select an ISO file to be burnt to CDR/RW";
  p.Section(u"Burn to CD/DVD");
  AddBurning(p);
  AddVerification(p);
}

void CheckDiscPage(PageBuilder& p) {
  p.Name(u"Check Disc");
  TControl& burner = AddBurner(p);
  p.AfterReading([&burner] {
    // With the items "" and "Office" the size is 2, and item 1 is the first real alias. It is
    // preselected only when the action has none yet, so a chosen alias stays even if it is unknown
    // here.
    const bool hasAliases = burner.GetItems().size() > 1;  // the empty name is at the top
    if (burner.GetText().empty() && hasAliases) burner.SetItemIndex(1);
  });
  p.Section(u"Eject/Load/Check ready");
  // The limit equals StepCount of TPMCDCheckReadyAction, and the nine texts stand in the order of
  // TCheckDiscActionType. A change to either has to be made here too.
  for (int number = 1; number <= 8; number++)
    p.Choice(u"Action" + IntToText(number),
             {u"Nothing", u"Eject disc", u"Load disc", u"Pause 5 seconds", u"Pause 10 seconds",
              u"Pause 30 seconds", u"Pause 60 seconds", u"Check disc ready (10 sec timeout) - fail if not ready",
              u"Check disc ready (10 sec timeout) - continue if not ready"},
             u"Action " + IntToText(number));
}

void EraseDiscPage(PageBuilder& p) {
  p.Name(u"Erase CD-RW");
  p.Section(u"Erase CD/DVD RW");
  p.Check(u"QuickErase", u"Quick erase");
  // The drive stands below the erase options here, unlike on the other pages that have one.
  AddBurner(p);
}

}  // namespace Orvane::Discs
