#include "PlugIns/DotNetFrameWork/PageParts.h"

namespace Orvane::DotNet {

TControl& AddFileEdit(PageBuilder& p, TextView property, TextView filter, TextView caption) {
  TControl& control = p.FileEdit(property, u"Select File", filter);
  control.Caption = caption;
  return control;
}

TControl& AddFileLines(PageBuilder& p, TextView property, TextView title, TextView filter) {
  TControl& lines = p.Memo(property);
  TPathDialog dialog{.Ask = TPathDialog::Kind::OpenFile, .Title = Text(title), .Filter = Text(filter)};
  p.Add(TControlKind::Button, u"Add file...").ButtonClick = [&lines, dialog]() mutable {
    const auto file = SelectPath(dialog);
    if (!file) return;
    dialog.Path = *file;  // the next one may lie beside it
    const Text& before = lines.GetText();
    const bool needsBreak = !before.empty() && !before.ends_with(u'\n');
    lines.SetText(Concat({before, needsBreak ? CrLf : TextView(), *file}));
  };
  return lines;
}

void ExcludeEachOther(PageBuilder& p, TControl& one, TControl& other) {
  const auto untickBy = [&p](const TControl& ticked, TControl& unticked) {
    p.WhenChanged(ticked, [&] {
      if (ticked.GetChecked()) unticked.SetChecked(false);
    });
  };
  untickBy(one, other);
  untickBy(other, one);
}

}  // namespace Orvane::DotNet
