#include "Forms/PathItems.h"
#include "Forms/TextRows.h"
#include "PlugIns/JavaPackage/Compilers/JavaCompilers.h"
#include "PlugIns/JavaPackage/Compilers/JDKOptions.h"
#include "Runtime/Finally.h"

#include <algorithm>

namespace Orvane::Java {
namespace {

// A list of JDKs, and controls for the selected one. The options get them when the designer stores the page.
class TJDKEditor {
public:
  explicit TJDKEditor(PageBuilder& p);

  void Read(const TPMJDKOptions& options);
  void Write(TPMJDKOptions& options) const { options.SetJDKs(Copied(FJDKs)); }
  TControl& GetList() const { return FList; }

private:
  using TJDKs = TPMJDKOptions::TJDKs;
  static TControl& AddBelow(PageBuilder& p, TextView heading, TControlKind kind, TextView caption = {});
  static TPathItems::TControls AddPathControls(PageBuilder& p);
  static TJDKs Copied(const TJDKs& jdks);

  void BindButtons(PageBuilder& p);
  void BindFields(PageBuilder& p);
  Ref<TJDKInfo> GetSelected() const;
  void ShowList(int32_t selected);
  void ShowSelected();
  void AddJDK();
  void DeleteJDK();
  void SetDefault(TJDKInfo& jdk);
  template <class Edit> void WhenEdited(PageBuilder& p, const TControl& control, Edit edit) {
    p.WhenChanged(control, [this, edit] {
      if (const auto jdk = GetSelected(); jdk && !FIsShowing) edit(*jdk);
    });
  }

  TControl &FList, &FAdd, &FDelete;
  TControl &FName, &FHome, &FCompiler, &FIsDefault;
  const TPathItems::TControls FPathControls;
  TPathItems FPaths;
  TJDKs FJDKs;  // in the order of the list
  bool FIsShowing = false;
};

TControl& TJDKEditor::AddBelow(PageBuilder& p, TextView heading, TControlKind kind, TextView caption) {
  p.Section(heading);
  return p.Add(kind, caption);
}

TPathItems::TControls TJDKEditor::AddPathControls(PageBuilder& p) {
  TControl& list = AddBelow(p, u"Selected JDK class paths", TControlKind::Grid);
  TControl& entry = p.Add(TControlKind::Edit, {});
  TControl& add = p.Add(TControlKind::Button, u"Add");
  return {.List = list,
          .Entry = entry,
          .Replace = p.Add(TControlKind::Button, u"Replace"),
          .Add = add,
          .Delete = p.Add(TControlKind::Button, u"Delete"),
          .MoveUp = p.Add(TControlKind::Button, u"Move Up"),
          .MoveDown = p.Add(TControlKind::Button, u"Move Down")};
}

TJDKEditor::TJDKEditor(PageBuilder& p)
    : FList(AddBelow(p, u"JDK configurations", TControlKind::Grid)),
      FAdd(p.Add(TControlKind::Button, u"Add")),
      FDelete(p.Add(TControlKind::Button, u"Delete")),
      FName(AddBelow(p, u"Selected JDK config", TControlKind::Edit, u"Name :")),
      FHome(p.Add(TControlKind::Edit, u"JDK home path :")),
      FCompiler(p.Add(TControlKind::List, u"Compiler type :")),
      FIsDefault(p.Add(TControlKind::Check, u"Default JDK")),
      FPathControls(AddPathControls(p)),
      FPaths(FPathControls, u';') {
  FList.Columns = {{}};
  std::vector<Text> compilers;
  for (const TJavaCompiler& compiler : JavaCompilers()) compilers.emplace_back(compiler.Name);
  FCompiler.SetItems(std::move(compilers));
  BindButtons(p);
  BindFields(p);
  p.Rule([this] {
    const bool hasJDK = bool(GetSelected());
    for (TControl* control : {&FDelete, &FName, &FHome, &FCompiler, &FIsDefault, &FPathControls.Entry})
      control->IsEnabled = hasJDK;
    FPaths.EnableButtons();
  });
}

void TJDKEditor::BindButtons(PageBuilder& p) {
  const auto browse = [&p](TControl& control, TextView title) {
    control.ButtonClick = p.Browse(control, [title](const Text& path) {
      return TPathDialog{.Ask = TPathDialog::Kind::Folder, .Title = Text(title), .Path = path};
    });
  };
  FAdd.Hint = u"Add JDK";
  FAdd.ButtonClick = [this] { AddJDK(); };
  FDelete.ButtonClick = [this] { DeleteJDK(); };
  browse(FHome, u"Select JDK Home Dir");
  browse(FPathControls.Entry, u"Select Class Directory");
}

void TJDKEditor::BindFields(PageBuilder& p) {
  p.WhenChanged(FList, [this] { ShowSelected(); });
  p.WhenChanged(FPathControls.List, [this] { FPaths.ListChanged(); });
  WhenEdited(p, FName, [this](TJDKInfo& jdk) {
    jdk.Name = FName.GetText();
    FList.SetCell(size_t(FList.GetSelectedRow()), 0, jdk.Name);
  });
  WhenEdited(p, FHome, [this](TJDKInfo& jdk) { jdk.JDKDir = FHome.GetText(); });
  WhenEdited(p, FCompiler, [this](TJDKInfo& jdk) { jdk.CompilerType = FCompiler.GetText(); });
  WhenEdited(p, FIsDefault, [this](TJDKInfo& jdk) { SetDefault(FIsDefault.GetChecked() ? jdk : *FJDKs.front()); });
  WhenEdited(p, FPathControls.List, [this](TJDKInfo& jdk) { jdk.ClassPath = FPaths.GetPath(); });
}

TJDKEditor::TJDKs TJDKEditor::Copied(const TJDKs& jdks) {
  TJDKs copies;
  for (auto& jdk : jdks) copies.push_back(jdk->Clone());
  return copies;
}

void TJDKEditor::Read(const TPMJDKOptions& options) {
  FJDKs = Copied(options.GetJDKs());
  ShowList(0);
  ShowSelected();
}

Ref<TJDKInfo> TJDKEditor::GetSelected() const {
  const int32_t row = FList.GetSelectedRow();
  return row < 0 ? nullptr : FJDKs[size_t(row)];
}

void TJDKEditor::ShowList(int32_t selected) {
  std::vector<Text> names;
  for (auto& jdk : FJDKs) names.push_back(jdk->Name);
  SetTexts(FList, names, FJDKs.empty() ? -1 : selected);
}

void TJDKEditor::ShowSelected() {
  const Finally done([this, before = std::exchange(FIsShowing, true)] { FIsShowing = before; });
  auto jdk = GetSelected();
  if (!jdk) jdk = Make<TJDKInfo>();
  FName.SetText(jdk->Name);
  FHome.SetText(jdk->JDKDir);
  FCompiler.SetText(jdk->CompilerType);
  FIsDefault.SetChecked(jdk->IsDefault);
  FPaths.SetPath(jdk->ClassPath);
}

void TJDKEditor::AddJDK() {
  const auto jdk = FJDKs.emplace_back(Make<TJDKInfo>());
  jdk->Name = u"New JDK Definition";
  jdk->CompilerType = FCompiler.GetText();
  ShowList(int32_t(FJDKs.size()) - 1);
}

void TJDKEditor::DeleteJDK() {
  const int32_t row = FList.GetSelectedRow();
  FJDKs.erase(FJDKs.begin() + row);
  ShowList(std::max(row - 1, 0));
}

void TJDKEditor::SetDefault(TJDKInfo& jdk) {
  for (auto& each : FJDKs) each->IsDefault = false;
  jdk.IsDefault = true;
  ShowSelected();
}

}  // namespace

void JDKOptionsPage(PageBuilder& p) {
  p.Name({});
  const auto editor = std::make_shared<TJDKEditor>(p);
  p.Bind<TPMJDKOptions>(
      {}, editor->GetList(), [editor](TPMJDKOptions& options) { editor->Read(options); },
      [editor](TPMJDKOptions& options) { editor->Write(options); });
}

}  // namespace Orvane::Java
