#include "Forms/PropertyPage.h"

#include "Core/Actions/Design/PropertyEditors.h"
#include "Core/ProjectObjects/FileSets/FileSet.h"
#include "Core/ProjectObjects/ProjectObjectService.h"
#include "Forms/Dialog.h"
#include "Runtime/Finally.h"
#include "Runtime/NameSearch.h"
#include "Runtime/Numbers.h"

#include <algorithm>

namespace Orvane {
namespace {

Text ReadProperty(const TObject& object, TextView name) {
  return object.GetClass().PropertyNamed(name).GetText(object);
}

void WriteProperty(TObject& object, TextView name, TextView value) {
  object.GetClass().PropertyNamed(name).SetText(object, value);
}

// What the control can't show, such as a number beyond its limits, stays until another value is chosen.
void WriteIfChanged(TObject& object, TextView name, const TControl& control) {
  if (control.GetText() != control.Fitted(ReadProperty(object, name)))
    WriteProperty(object, name, control.GetText());
}

bool HoldsTrue(const TObject& object, TextView name) { return SameText(ReadProperty(object, name), u"True"); }

std::vector<Text> NamesOfFileSets(TPMAction& action) {
  std::vector<Text> names;
  for (auto& object : ObjectsOf(action))
    if (Cast<TPMFileSetObject>(object)) names.push_back(object->GetName());
  return names;
}

}  // namespace

std::vector<Text> VariablesOf(TPMAction& action) {
  TStrings names;
  action.GetVariablesList(names, false);
  return names.Texts();
}

std::vector<Ref<TProjectObject>> ObjectsOf(const TPMAction& action) {
  const auto objects = action.GetProjectObjectService();
  return objects ? objects->GetObjectsInSight() : std::vector<Ref<TProjectObject>>();
}

std::vector<Text> Including(std::vector<Text> offered, const std::vector<Text>& stored) {
  for (const Text& name : stored)
    if (!name.empty() && !IsOneOf(name, offered)) offered.push_back(name);
  return offered;
}

std::vector<Text> LinesOf(const TPMAction& action, TextView property) {
  const Text text = ReadProperty(action, property);
  const std::vector<TextView> lines = SplitLines(text);
  return std::vector<Text>(lines.begin(), lines.end());
}

void SetLines(TPMAction& action, TextView property, const std::vector<Text>& lines) {
  Text text;
  for (const Text& line : lines) text.append(line).append(CrLf);
  WriteProperty(action, property, text);
}

// ---- The page ----

TPropertyPage::TPropertyPage(void (*build)(PageBuilder&)) {
  PageBuilder builder(*this);
  build(builder);
}

void TPropertyPage::ReadActionData(const Ref<TPMAction>& action) {
  FAction = action;
  Read(*action);
}

void TPropertyPage::Read(TObject& object) {
  {
    const Finally done([this] { FIsReading = false; });
    FIsReading = true;
    for (const TBinding& binding : FBindings) binding.Read(object);
  }
  ApplyRules();
}

void TPropertyPage::Write(TObject& object) {
  for (auto& control : FControls)
    if (control->EndEditing) control->EndEditing();
  for (const TBinding* binding : InOrderOfWriting()) binding->Write(object);
}

std::vector<const TPropertyPage::TBinding*> TPropertyPage::InOrderOfWriting() const {
  auto placeOf = [this](const TBinding* binding) {
    return std::ranges::find_if(FWriteOrder, [&](auto& name) { return SameText(name, binding->Property); });
  };
  std::vector<const TBinding*> bindings;
  for (const TBinding& binding : FBindings) bindings.push_back(&binding);
  std::ranges::stable_sort(bindings, {}, placeOf);
  return bindings;
}

TControl* TPropertyPage::FindFor(TextView property) const {
  for (auto& binding : FBindings)
    if (SameText(binding.Property, property)) return binding.Control;
  return nullptr;
}

TControl& TPropertyPage::Find(TextView captionOrProperty) const {
  if (TControl* control = FindFor(captionOrProperty)) return *control;
  for (auto& control : FControls)
    if (control->Caption == captionOrProperty) return *control;
  throw EArgumentException(Concat({u"There is no control for ", captionOrProperty}));
}

std::vector<TPropertyPage*> TPropertyPage::GetPages() {
  if (!FOwner) return {this};
  std::vector<TPropertyPage*> pages;
  for (int32_t i = 0; i < FOwner->GetPageCount(); i++)
    if (auto* page = dynamic_cast<TPropertyPage*>(FOwner->GetPage(i).Get())) pages.push_back(page);
  return pages;
}

const TControl* TPropertyPage::FindOnOtherPage(TextView property) const {
  for (int32_t i = 0; FOwner && i < FOwner->GetPageCount(); i++)
    if (const auto* page = dynamic_cast<const TPropertyPage*>(FOwner->GetPage(i).Get()); page && page != this)
      if (const TControl* control = page->FindFor(property)) return control;
  return nullptr;
}

void TPropertyPage::ControlChanged(TControl& control) {
  if (control.Kind == TControlKind::Radio && control.GetChecked())
    for (auto& other : FControls)
      if (other->Kind == TControlKind::Radio && other->Group == control.Group && other != &control)
        other->SetChecked(false);
  if (FIsReading) return;
  for (auto& [watched, react] : FReactions)
    if (watched == &control) react();
  if (!FIsBusy) ApplyRules();
}

bool TPropertyPage::Validate() {
  Text complaints;
  for (auto& check : FChecks)
    if (const Text complaint = check(); !complaint.empty())
      complaints += Concat({complaints.empty() ? TextView() : CrLf, complaint});
  if (!complaints.empty()) Tell(complaints);
  return complaints.empty();
}

// Changes that a rule makes apply the rules again.
void TPropertyPage::ApplyRules() {
  const Finally done([this, before = std::exchange(FIsBusy, true)] { FIsBusy = before; });
  for (auto& apply : FRules) apply();
}

// ---- The builder ----

TControl& PageBuilder::Section(TextView caption) {
  FSection++;
  return Add(TControlKind::Section, caption);
}

TControl& PageBuilder::Note(TextView text) { return Add(TControlKind::Note, text); }

TControl& PageBuilder::Add(TControlKind kind, TextView caption) {
  TControl& control = *FPage.FControls.emplace_back(Make<TControl>(kind, Text(caption), FSection));
  control.OnChange = [&page = FPage, &control] { page.ControlChanged(control); };
  return control;
}

void PageBuilder::BindTo(TextView property, TControl& control, TStep read, TStep write) {
  const auto ofPart = [part = FPart](TStep step) -> TStep {
    if (!part) return step;
    return [part, step = std::move(step)](TObject& action) { step(part(action)); };
  };
  AddBinding(property, control, ofPart(std::move(read)), ofPart(std::move(write)));
}

void PageBuilder::AddBinding(TextView property, TControl& control, TStep read, TStep write) {
  FPage.FBindings.push_back({Text(property), &control, std::move(read), std::move(write)});
}

TControl& PageBuilder::AddText(TControlKind kind, TextView property, TextView caption) {
  TControl& control = Add(kind, caption);
  const Text name(property);
  BindTo(
      property, control, [&control, name](TObject& object) { control.SetText(ReadProperty(object, name)); },
      [&control, name](TObject& object) { WriteIfChanged(object, name, control); });
  return control;
}

TControl& PageBuilder::FileEdit(TextView property, TextView title, TextView filter) {
  TControl& control = Edit(property);
  control.ButtonClick = Browse(control, TPathDialog::Kind::OpenFile, title, filter);
  return control;
}

TControl& PageBuilder::SavedFileEdit(TextView property, TextView title, TextView filter, TextView extension) {
  TControl& control = Edit(property);
  control.ButtonClick = Browse(control, TPathDialog::Kind::SaveFile, title, filter, extension);
  return control;
}

TControl& PageBuilder::FolderEdit(TextView property, TextView title) {
  TControl& control = Edit(property);
  control.ButtonClick = Browse(control, TPathDialog::Kind::Folder, title);
  return control;
}

TControl& PageBuilder::FileOrFolderEdit(TextView property, TextView filter) {
  TControl& control = FileEdit(property, u"Select File", filter);
  control.SecondButtonClick = Browse(control, TPathDialog::Kind::Folder, u"Select Directory");
  return control;
}

std::function<void()> PageBuilder::Browse(TControl& control, TPathDialog::Kind kind, TextView title,
                                          TextView filter, TextView extension) {
  TPathDialog dialog{
      .Ask = kind, .Title = Text(title), .DefaultExtension = Text(extension), .Filter = Text(filter)};
  return Browse(control, [dialog](const Text& path) mutable { return dialog.Path = path, dialog; });
}

std::function<void()> PageBuilder::Browse(TControl& control, TDialogFor dialog) {
  return [&page = FPage, &control, dialog = std::move(dialog)] {
    const Text path = StartOfBrowsing(page.FAction.Get(), control.GetText());
    if (auto chosen = SelectPath(dialog(path))) control.SetText(*chosen);
  };
}

TControl& PageBuilder::DateTime(TextView property, TextView caption) {
  TControl& control = Add(TControlKind::DateTime, caption);
  auto valueOf = [name = Text(property)](const TObject& object) {
    return DateTimeToText(object.GetClass().PropertyNamed(name).GetValue(object).ToDateTime());
  };
  BindTo(
      property, control, [&control, valueOf](TObject& object) { control.SetText(valueOf(object)); },
      [&control, valueOf, name = Text(property)](TObject& object) {
        const auto chosen = TryDateTime(control.GetText());
        if (chosen && control.GetText() != valueOf(object))  // or fractions of a second would go
          object.GetClass().PropertyNamed(name).SetValue(object, *chosen);
      });
  return control;
}

TControl& PageBuilder::Spin(TextView property, int64_t least, int64_t most, TextView caption) {
  TControl& control = Add(TControlKind::Spin, caption);
  control.Least = least;
  control.Most = most;
  const Text name(property);
  BindTo(
      property, control, [&control, name](TObject& object) { control.SetText(ReadProperty(object, name)); },
      [&control, name](TObject& object) { WriteIfChanged(object, name, control); });
  return control;
}

TControl& PageBuilder::AddCheck(TextView property, TextView caption, bool ticked) {
  TControl& control = Add(TControlKind::Check, caption);
  const Text name(property);
  BindTo(
      property, control,
      [&control, name, ticked](TObject& object) { control.SetChecked(HoldsTrue(object, name) == ticked); },
      [&control, name, ticked](TObject& object) {
        WriteProperty(object, name, BoolToText(control.GetChecked() == ticked));
      });
  return control;
}

TControl& PageBuilder::SetCheck(TextView property, TextView member, TextView caption) {
  TControl& control = Add(TControlKind::Check, caption);
  const auto bitOf = [name = Text(property), member = Text(member)](const TObject& object) {
    return int64_t(1) << object.GetClass().PropertyNamed(name).Type().Members->Find(member).value();
  };
  const auto bits = [name = Text(property)](const TObject& object) {
    return object.GetClass().PropertyNamed(name).GetValue(object).ToInt();
  };
  BindTo(
      property, control, [=, &control](TObject& object) { control.SetChecked(bits(object) & bitOf(object)); },
      [=, &control, name = Text(property)](TObject& object) {
        const int64_t others = bits(object) & ~bitOf(object);
        const int64_t own = control.GetChecked() ? bitOf(object) : 0;
        object.GetClass().PropertyNamed(name).SetValue(object, others | own);
      });
  return control;
}

TControl& PageBuilder::Radio(TextView property, TextView value, TextView caption) {
  TControl& control = Add(TControlKind::Radio, caption);
  const Text name(property), text(value);
  const bool isBoolean = SameText(value, u"True") || SameText(value, u"False");
  BindTo(
      property, control,
      [=, &control](TObject& object) {
        if (SameText(ReadProperty(object, name), text)) control.SetChecked(true);
      },
      [=, &control](TObject& object) {
        if (control.GetChecked()) WriteProperty(object, name, text);
        else if (isBoolean) WriteProperty(object, name, BoolToText(!SameText(text, u"True")));
      });
  return control;
}

TControl& PageBuilder::Radio(const TValues& values, TextView caption) {
  TControl& control = Add(TControlKind::Radio, caption);
  BindTo(
      values.front().first, control,
      [=, &control](TObject& object) {
        if (std::ranges::all_of(values, [&](auto& entry) {
              return SameText(ReadProperty(object, entry.first), entry.second);
            }))
          control.SetChecked(true);
      },
      [=, &control](TObject& object) {
        if (!control.GetChecked()) return;
        for (auto& [name, value] : values) WriteProperty(object, name, value);
      });
  return control;
}

TControl& PageBuilder::Radio(TextView caption) {
  TControl& control = Add(TControlKind::Radio, caption);
  control.SetChecked(true);
  return control;
}

TControl& PageBuilder::Choice(TextView property, std::vector<Text> items, TextView caption) {
  TNumberedItems numbered;
  for (Text& item : items) numbered.emplace_back(std::move(item), int64_t(numbered.size()));
  return NumberChoice(property, numbered, caption);
}

TControl& PageBuilder::NumberChoice(TextView property, const TNumberedItems& items, TextView caption) {
  TControl& control = Add(TControlKind::List, caption);
  std::vector<Text> names;
  std::vector<int64_t> numbers;
  for (auto& [name, number] : items) {
    names.push_back(name);
    numbers.push_back(number);
  }
  control.SetItems(std::move(names));
  const Text name(property);
  BindTo(
      property, control,
      [&control, name, numbers](TObject& object) {
        const int64_t number = object.GetClass().PropertyNamed(name).GetValue(object).ToInt();
        const auto found = std::ranges::find(numbers, number);
        control.SetItemIndex(found == numbers.end() ? -1 : int32_t(found - numbers.begin()));
      },
      [&control, name, numbers](TObject& object) {
        if (int32_t index = control.GetItemIndex(); index >= 0)
          object.GetClass().PropertyNamed(name).SetValue(object, numbers[size_t(index)]);
      });
  return control;
}

TControl& PageBuilder::TextChoice(TextView property, std::vector<Text> items, TextView caption) {
  TControl& control = AddText(TControlKind::List, property, caption);
  control.SetItems(std::move(items));
  return control;
}

TControl& PageBuilder::Combo(TextView property, std::vector<Text> items, TextView caption) {
  TControl& control = AddText(TControlKind::Combo, property, caption);
  control.SetItems(std::move(items));
  return control;
}

TControl& PageBuilder::VariableList(TextView property, TextView caption, Unset unset) {
  return AddNameList(property, caption, unset, [](TPMAction& action, const Text& stored) {
    return VariablesToChoose(action, {stored});
  });
}

TControl& PageBuilder::FileSetList(TextView property, TextView caption, Unset unset) {
  return AddNameList(property, caption, unset,
                     [](TPMAction& action, const Text&) { return NamesOfFileSets(action); });
}

TControl& PageBuilder::AddNameList(TextView property, TextView caption, Unset unset,
                                   const TNamesBeside& names) {
  TControl& control = Add(TControlKind::List, caption);
  const Text name(property);
  Bind(
      property, control,
      [=, &control](TPMAction& action) {
        const Text stored = ReadProperty(action, name);
        std::vector<Text> items = Including(names(action, stored), {stored});
        if (unset == Unset::ShowsEmpty) items.insert(items.begin(), Text());
        const int32_t index = IndexOfText(items, stored);
        control.SetItems(std::move(items));
        control.SetItemIndex(index < 0 && unset == Unset::ShowsFirst ? 0 : index);
      },
      [&control, name](TPMAction& action) { WriteProperty(action, name, control.GetText()); });
  return control;
}

void PageBuilder::EnabledWhile(TControl& dependent, const TControl& ticked) {
  Rule([&dependent, &ticked] { dependent.IsEnabled = ticked.GetChecked(); });
}

void PageBuilder::WriteOrder(TextView properties) {
  for (const Text& name : Split(properties, u' ')) FPage.FWriteOrder.push_back(name);
}

}  // namespace Orvane
