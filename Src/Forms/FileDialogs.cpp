#include "Forms/FileDialogs.h"

#include "Forms/FolderView.h"
#include "Runtime/Path.h"
#include "Runtime/Strings.h"

namespace Orvane {
namespace {

// One name is shown as it is, unless its commas would cut it.
Text EntryFor(const std::vector<Text>& files) {
  if (files.size() == 1 && files[0].find(u',') == Text::npos) return files[0];
  TStrings names;
  for (const Text& file : files) names.Add(file);
  return names.GetCommaText();
}

std::vector<Text> NamesIn(const Text& entry) {
  TStrings names;
  if (entry.find(u',') == Text::npos) names.SetText(entry);
  else names.SetCommaText(entry);
  return names.Texts();
}

Text LinesWith(const std::vector<Text>& names) {
  Text lines;
  for (const Text& name : names) lines.append(name).append(CrLf);
  return lines;
}

}  // namespace

bool SelectFileOrDirectory(TextView caption, Text& selection, TextView mask) {
  auto dialog = Make<TDialog>(caption.empty() ? u"Select Directory" : Text(caption));
  TFolderView view(*dialog, mask);
  TControl& shown = dialog->Add(TControlKind::Note, u"Selection : ");
  view.SelectFolder(Path::Folder(selection));
  shown.SetText(selection);
  view.OnFolderChosen = [&] { shown.SetText(view.Tree.GetText()); };
  view.OnItemsChosen = [&] { shown.SetText(view.SelectedItems().front().Path); };
  const bool isConfirmed = ShowDialog(*dialog);
  selection = shown.GetText();
  return isConfirmed;
}

bool EditFileList(TextView caption, std::vector<Text>& files) {
  auto dialog = Make<TDialog>(caption.empty() ? u"File List" : Text(caption));
  TControl& entry = dialog->Add(TControlKind::Edit, {});
  TControl& list = dialog->Add(TControlKind::Memo, {});
  entry.Hint = u"Add File To List";
  list.SetText(LinesWith(files));
  entry.ButtonClick = [&] {
    if (const auto chosen = SelectFiles(u"Select Files", u"All Files (*.*)|*.*"); !chosen.empty())
      entry.SetText(EntryFor(chosen));
  };
  entry.SecondButtonClick = [&] { list.SetText(list.GetText() + LinesWith(NamesIn(entry.GetText()))); };
  if (!ShowDialog(*dialog)) return false;
  const std::vector<TextView> lines = SplitLines(list.GetText());
  files.assign(lines.begin(), lines.end());
  return true;
}

}  // namespace Orvane
