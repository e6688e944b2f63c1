/*
 * Keeps the table that maps burner aliases to drives, and builds the options page on which it is
 * edited. Two parallel lists hold it, with the drive of an alias at the same index; in the store
 * they become numbered pairs. On the page each pair is one line of text, which TAliasEntry joins
 * and splits. The buttons change only those lines, and the lists are rebuilt from them when the
 * page is written back. Actions look up a drive with AliasToBurner.
 */
#include "PlugIns/CDBurner2/DiscOptions.h"

#include "Forms/Dialog.h"
#include "Forms/PropertyPage.h"
#include "PlugIns/CDBurner2/Recorder.h"
#include "Runtime/Numbers.h"

namespace Orvane::Discs {

void TPMCDOptions::Describe(ClassBuilder<TPMCDOptions>& c) {
  using T = TPMCDOptions;
  c.Base<TPMOptionsObject>().Title(u"CD/DVD Burning").StoredAs(u"CDBurning");
  c.Published(u"CaptureAllDebugMsgs", &T::CaptureAllDebugMsgs);
  // The two lists are exempt from the usual storing because LoadOptions and SaveOptions handle
  // them as numbered pairs.
  c.Published(u"BurnerAliases", &T::BurnerAliases).NotStored();
  c.Published(u"BurnerList", &T::BurnerList).NotStored();
  c.Published(u"DefaultMaxImageSize", &T::DefaultMaxImageSize);
  c.Help({u"CaptureAllDebugMsgs=Does nothing",
          u"BurnerAlias0=The name by which projects choose the drive. The next one has BurnerAlias1 and "
          u"Burner1",
          u"Burner0=Its device, a blank, and the name that it gives itself: /dev/sr0 DVDRAM GH22NS50"});
}

void TPMCDOptions::LoadOptions(TPMOptionsStore& reader) {
  TPMOptionsObject::LoadOptions(reader);
  // Cleared first, so that loading again doesn't add the pairs twice.
  BurnerAliases.Clear();
  BurnerList.Clear();
  for (int number = 0;; number++) {
    const Text alias = reader.ReadString(u"BurnerAlias" + IntToText(number), {});
    const Text burner = reader.ReadString(u"Burner" + IntToText(number), {});
    // The count isn't stored. The first number that lacks an alias or a drive ends the list.
    if (alias.empty() || burner.empty()) return;
    BurnerAliases.Add(alias);
    BurnerList.Add(burner);
  }
}

// Reading ends at the first pair that isn't whole, so none is written.
void TPMCDOptions::SaveOptions(TPMOptionsStore& writer) const {
  TPMOptionsObject::SaveOptions(writer);
  // Counts the pairs written, apart from the index, so that skipped ones leave no gap: with the
  // second of three aliases empty, the third is stored as BurnerAlias1 and Burner1.
  int number = 0;
  for (int i = 0; i < BurnerAliases.GetCount() && i < BurnerList.GetCount(); i++) {
    if (BurnerAliases[i].empty() || BurnerList[i].empty()) continue;
    writer.WriteString(u"BurnerAlias" + IntToText(number), BurnerAliases[i]);
    writer.WriteString(u"Burner" + IntToText(number++), BurnerList[i]);
  }
}

void RegisterDiscOptions() {
  OptionsService()->RegisterOption<TPMCDOptions>({.Category = u"Other", .Icon = u"CDOPTIONS"});
}

// Both outcomes are plain text. The caller has to tell a drive from a message by its form, so a
// message must not begin like a path.
Text AliasToBurner(const Text& alias) {
  if (alias.empty()) return u"ERROR! No CD Burner alias selected";
  const auto options = Options<TPMCDOptions>();
  const int index = options->BurnerAliases.IndexOf(alias);
  // The lists are separate properties and may differ in length, so an alias can lack its drive.
  if (index >= 0 && index < options->BurnerList.GetCount()) return options->BurnerList[index];
  return Concat({u"ERROR! CD Burner not found for alias: ", alias, CrLf,
                 u"Please make sure the alias is defined in the CD Burner Options"});
}

// ---- The page ----

namespace {

// As the page lists it: "Office [/dev/sr0 DVDRAM GH22NS50]".
struct TAliasEntry {
  TAliasEntry() = default;
  TAliasEntry(const Text& alias, const Text& burner) : Alias(alias), Burner(burner) {}
  // Takes only lines that AsLine made. In "Office [/dev/sr0 DVDRAM GH22NS50]" the bracket is found
  // at 6, so the alias is the first 6 characters and the drive starts at 8. Of 33 characters, 33 -
  // 6 - 3 = 24 belong to the drive, without the closing bracket.
  explicit TAliasEntry(const Text& line) {
    const size_t bracket = line.find(u" [");
    Alias = line.substr(0, bracket);
    Burner = line.substr(bracket + 2, line.size() - bracket - 3);
  }
  Text AsLine() const { return Concat({Alias, u" [", Burner, u"]"}); }

  Text Alias, Burner;
};

Text ComplaintAbout(const TControl& burners, const Text& alias) {
  if (burners.GetItems().empty()) return u"No CD Burners were found on this computer.";
  if (burners.GetItemIndex() < 0) return u"Please select a drive.";
  if (alias.empty()) return u"Please define an alias for the selected drive.";
  // An alias with brackets could make TAliasEntry split its line in the wrong place.
  if (alias.find_first_of(u"[]") != Text::npos) return u"Please don't use the characters [ or ]";
  return {};
}

// The entry is both the initial content and the result. It changes only when the dialog is
// confirmed without a complaint; cancelling leaves it as it was.
bool DefineAlias(TAliasEntry& entry) {
  auto dialog = Make<TDialog>(u"Define Alias for CD Burner");
  TControl& burners = dialog->Add(TControlKind::List, u"Available CD/DVD Burners");
  std::vector<Text> descriptions;
  for (const TRecorder& recorder : TRecorder::FindAll()) descriptions.push_back(recorder.GetDescription());
  burners.SetItems(std::move(descriptions));
  burners.SetItemIndex(IndexOfText(burners.GetItems(), entry.Burner));
  TControl& alias = dialog->Add(TControlKind::Edit, u"Alias");
  alias.SetText(entry.Alias);
  // The same dialog is shown again after a complaint, so the user corrects the input instead of
  // starting over.
  while (ShowDialog(*dialog)) {
    const Text complaint = ComplaintAbout(burners, alias.GetText());
    if (complaint.empty()) return entry = {alias.GetText(), burners.GetText()}, true;
    Tell(complaint);
  }
  return false;
}

void AddAliasButtons(PageBuilder& p, TControl& aliases) {
  const auto addButton = [&p](TextView caption, TextView hint, std::function<void()> click) -> TControl& {
    TControl& button = p.Add(TControlKind::Button, caption);
    button.Hint = hint;
    button.ButtonClick = std::move(click);
    return button;
  };
  // The buttons keep copies of this helper because they are clicked long after this function has
  // returned. It refers only to the list control, which therefore has to outlive them.
  const auto change = [&aliases](auto work) {
    std::vector<Text> lines = aliases.GetItems();
    work(lines);
    aliases.SetItemIndex(-1);  // so that the buttons hear of it
    aliases.SetItems(std::move(lines));
  };
  addButton(u"Add", u"Add CD Burner alias", [change] {
    if (TAliasEntry entry; DefineAlias(entry)) change([&](auto& lines) { lines.push_back(entry.AsLine()); });
  });
  TControl& edit = addButton(u"Edit", u"Edit Selected Alias", [&aliases, change] {
    const int32_t selected = aliases.GetItemIndex();
    // The rule below enables this button only while a line is selected, so there is a text to
    // split and an index to replace.
    if (TAliasEntry entry(aliases.GetText()); DefineAlias(entry))
      change([&](auto& lines) { lines[size_t(selected)] = entry.AsLine(); });
  });
  TControl& remove = addButton(u"Delete", u"Delete Alias", [&aliases, change] {
    change([selected = aliases.GetItemIndex()](auto& lines) { lines.erase(lines.begin() + selected); });
  });
  p.Rule([&aliases, &edit, &remove] { edit.IsEnabled = remove.IsEnabled = aliases.GetItemIndex() >= 0; });
}

}  // namespace

void DiscOptionsPage(PageBuilder& p) {
  p.Name(u"CD/DVD Burning");
  p.Section(u"CD/DVD Burning Options");
  p.Check(u"CaptureAllDebugMsgs", u"Capture all debug messages");
  TControl& aliases = p.Add(TControlKind::List, u"Defined CD/DVD Burner Aliases");
  // The first function fills the list from the options, the second writes it back.
  p.Bind<TPMCDOptions>(
      u"BurnerAliases", aliases,
      [&aliases](TPMCDOptions& options) {
        // One index serves both lists here, so they must be equally long, as LoadOptions and the
        // function below leave them.
        std::vector<Text> lines;
        for (int i = 0; i < options.BurnerAliases.GetCount(); i++)
          lines.push_back(TAliasEntry(options.BurnerAliases[i], options.BurnerList[i]).AsLine());
        aliases.SetItems(std::move(lines));
      },
      [&aliases](TPMCDOptions& options) {
        options.BurnerAliases.Clear();
        options.BurnerList.Clear();
        for (const Text& line : aliases.GetItems()) {
          const TAliasEntry entry(line);
          options.BurnerAliases.Add(entry.Alias);
          options.BurnerList.Add(entry.Burner);
        }
      });
  AddAliasButtons(p, aliases);
  p.Spin(u"DefaultMaxImageSize", 1, 10000, u"Default Maximum Image Size");
  p.Note(u"MB");
}

}  // namespace Orvane::Discs
