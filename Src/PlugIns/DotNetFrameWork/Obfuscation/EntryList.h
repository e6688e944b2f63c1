#pragma once

#include "Forms/Dialog.h"
#include "Forms/PropertyPage.h"
#include "Forms/TextRows.h"

namespace Orvane::DotNet {

// A grid whose rows begin with a text that the user is asked for, and that is there once.
struct TEntryList {
  TControl& Grid;
  TextView Caption, Prompt;  // of the question

  void Add(TGridRow proposal) const {
    if (!AskFor(proposal[0])) return;
    std::vector<TGridRow> rows = Grid.GetRows();
    rows.push_back(std::move(proposal));
    Grid.SetRows(rows);
    Grid.SetSelectedRow(int32_t(rows.size()) - 1);
  }

  void Edit() const {
    if (Grid.GetSelectedRow() < 0) return;
    const auto row = size_t(Grid.GetSelectedRow());
    if (Text text = Grid.GetRows()[row][0]; AskFor(text)) Grid.SetCell(row, 0, text);
  }

private:
  bool AskFor(Text& text) const {
    const std::optional<Text> answer = AskForText(Caption, Prompt, text);
    if (!answer || answer->empty()) return false;
    if (IndexOfText(TextsOf(Grid), *answer) >= 0) {
      Tell(Concat({u"\"", *answer, u"\" is already in list"}));
      return false;
    }
    text = *answer;
    return true;
  }
};

}  // namespace Orvane::DotNet
