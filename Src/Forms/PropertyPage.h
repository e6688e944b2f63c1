#pragma once

#include "Core/Actions/Action.h"
#include "Core/Actions/Design/DesignerHooks.h"
#include "Core/Actions/Design/PropertyPages.h"
#include "Core/Options/OptionsObject.h"
#include "Forms/Control.h"
#include "Runtime/NameSearch.h"

namespace Orvane {

class PageBuilder;

// A page on which a designer shows the settings of an action. Most pages are a list of controls, each with the
// name of the property that it stands for, and need nothing of the action's class:
//
//   void DeleteFilesPage(PageBuilder& p) {
//     p.Section(u"File spec");
//     p.FileEdit(u"FileSpec", u"Select File", u"All Files (*.*)|*.*").Hint = u"Source Files";
//     p.Section(u"Options");
//     p.Check(u"DeleteReadOnly", u"Delete read only files");
//     p.Check(u"DeleteHidden", u"Delete hidden files");
//     p.WriteOrder(u"DeleteReadOnly DeleteHidden FileSpec");
//   }
//
// The package registers it beside the action:
//
//   {u"Files", ActionClass<TDeleteFilesAction>, u"ICON", {Page<DeleteFilesPage>}}
class TPropertyPage : public TObject,
                      public IPropertyPage,
                      public IPropertyPageActivate,
                      public IPropertyPageValidation {
public:
  explicit TPropertyPage(void (*build)(PageBuilder&));

  Text PageName() const override { return FName; }
  void ReadActionData(const Ref<TPMAction>& action) override;
  void WriteActionData(const Ref<TPMAction>& action) override { Write(*action); }
  // The same for a set of options, whose pages a designer shows beside those of other sets.
  void ReadOptions(TPMOptionsObject& options) { Read(options); }
  void WriteOptions(TPMOptionsObject& options) { Write(options); }

  // Puts the values of another action into the controls. The page's own gets them when it is written.
  void ShowValuesOf(TPMAction& other) { Read(other); }

  // For pages that depend on other pages of the same action: the designer tells where those are, and which
  // are shown.
  void SetOwner(IPropertyPageOwner* owner) { FOwner = owner; }
  std::vector<TPropertyPage*> GetPages();  // all of them; without a designer, this one alone
  void OnPageActivate() override { ApplyRules(); }
  void OnPageDeActivate() override {}
  bool Validate() override;

  const std::vector<Ref<TControl>>& GetControls() const { return FControls; }
  TPMAction* GetAction() const { return FAction.Get(); }  // the one that was read; null before
  TControl& Find(TextView captionOrProperty) const;  // raises when there is none
  TControl* FindFor(TextView property) const;        // null when there is none
  const TControl* FindOnOtherPage(TextView property) const;  // null where there is none

private:
  friend class PageBuilder;
  using TStep = std::function<void(TObject&)>;
  struct TBinding {
    Text Property;  // may be empty
    TControl* Control;
    TStep Read, Write;
  };
  void Read(TObject& object);
  void Write(TObject& object);
  void ControlChanged(TControl& control);
  void ApplyRules();
  std::vector<const TBinding*> InOrderOfWriting() const;

  Text FName = u"Details";
  std::vector<Ref<TControl>> FControls;
  std::vector<TBinding> FBindings;
  std::vector<Text> FWriteOrder;
  std::vector<std::function<void()>> FRules;
  std::vector<std::function<Text()>> FChecks;
  std::vector<std::pair<const TControl*, std::function<void()>>> FReactions;
  Ref<TPMAction> FAction;  // the one that was read: browsing expands texts by it
  IPropertyPageOwner* FOwner = nullptr;
  bool FIsReading = false, FIsBusy = false;
};

template <void (*Build)(PageBuilder&)> Ref<IPropertyPage> Page() { return Make<TPropertyPage>(Build); }
template <void (*Build)(PageBuilder&)> Ref<TObject> OptionPage() { return Make<TPropertyPage>(Build); }

// Says what is on a page. Each call adds a control below the others and gives it back, for hints and rules. A page
// is read in this order, and written too unless WriteOrder says otherwise: setters may depend on each other.
class PageBuilder {
public:
  explicit PageBuilder(TPropertyPage& page) : FPage(page) {}

  void Name(TextView name) { FPage.FName = name; }
  TControl& Section(TextView caption);
  TControl& Note(TextView text);

  // ---- Controls that stand for a property ----

  TControl& Edit(TextView property, TextView caption = {}) {
    return AddText(TControlKind::Edit, property, caption);
  }
  TControl& Memo(TextView property, TextView caption = {}) {
    return AddText(TControlKind::Memo, property, caption);
  }
  TControl& Password(TextView property, TextView caption = {}) {
    return AddText(TControlKind::Password, property, caption);
  }
  // With a button that browses, beginning at what the text expands to.
  TControl& FileEdit(TextView property, TextView title, TextView filter = {});
  TControl& SavedFileEdit(TextView property, TextView title, TextView filter = {}, TextView extension = {});
  TControl& FolderEdit(TextView property, TextView title);
  TControl& FileOrFolderEdit(TextView property, TextView filter);  // with a button for each
  TControl& DateTime(TextView property, TextView caption = {});  // to the second
  TControl& Spin(TextView property, int64_t least, int64_t most, TextView caption = {});

  TControl& Check(TextView property, TextView caption) { return AddCheck(property, caption, true); }
  TControl& InvertedCheck(TextView property, TextView caption) { return AddCheck(property, caption, false); }
  TControl& SetCheck(TextView property, TextView member, TextView caption);  // for a member of a set

  // A radio button that stands for one value of the property; for a Boolean, True or False.
  TControl& Radio(TextView property, TextView value, TextView caption);
  TControl& Radio(TextView caption);  // chosen when no other below the heading is
  // A radio button that stands for the values of several properties.
  using TValues = std::vector<std::pair<Text, Text>>;
  TControl& Radio(const TValues& values, TextView caption);

  // The items stand for the values of an enumeration, in their order; or for themselves.
  TControl& Choice(TextView property, std::vector<Text> items, TextView caption = {});
  // The items stand for numbers of their own: {{u"XE7", 21}, {u"XE8", 22}}. Another one stays until one is chosen.
  using TNumberedItems = std::vector<std::pair<Text, int64_t>>;
  TControl& NumberChoice(TextView property, const TNumberedItems& items, TextView caption = {});
  TControl& TextChoice(TextView property, std::vector<Text> items, TextView caption = {});
  TControl& Combo(TextView property, std::vector<Text> items, TextView caption = {});  // others can be typed

  // What a list of names shows while none is stored: nothing, the first one, or an empty one in front.
  // A stored name that isn't among them is added, or confirming the page would lose it.
  enum class Unset { ShowsNone, ShowsFirst, ShowsEmpty };
  TControl& VariableList(TextView property, TextView caption = {}, Unset unset = Unset::ShowsEmpty);
  TControl& FileSetList(TextView property, TextView caption = {}, Unset unset = Unset::ShowsNone);
  using TNames = std::vector<Text> (*)(TPMAction&);
  TControl& NameList(TextView property, TextView caption, TNames names) {
    return AddNameList(property, caption, Unset::ShowsEmpty,
                       [names](TPMAction& action, const Text&) { return names(action); });
  }

  // ---- The rest ----

  TControl& Add(TControlKind kind, TextView caption);
  // Moves values of one control, or of several, in a way of its own. For options, or a part of the action, their
  // class is told: Bind<TLinterOptions>(…).
  template <class T = TPMAction> using TStepOf = std::type_identity_t<std::function<void(T&)>>;
  template <class T = TPMAction>
  void Bind(TextView property, TControl& control, TStepOf<T> read, TStepOf<T> write) {
    const auto ofObject = [](TStepOf<T> step) {
      return [step = std::move(step)](TObject& object) { step(dynamic_cast<T&>(object)); };
    };
    if constexpr (std::derived_from<T, TPMAction>)
      AddBinding(property, control, ofObject(std::move(read)), ofObject(std::move(write)));
    else BindTo(property, control, ofObject(std::move(read)), ofObject(std::move(write)));
  }
  // The controls that follow stand for properties of this part of the action; with null, for its own again.
  using TPart = TObject& (*)(TObject& action);
  void PropertiesOf(TPart part) { FPart = part; }
  // Applied after reading and after every change; too often does no harm.
  void Rule(std::function<void()> apply) { FPage.FRules.push_back(std::move(apply)); }
  // Before anything is written: what is wrong, a line each, is shown, and the page stays. Empty: nothing.
  void Validate(std::function<Text()> check) { FPage.FChecks.push_back(std::move(check)); }
  // Called when all controls above show the values of the action.
  void AfterReading(std::function<void()> react) {
    Bind({}, *FPage.FControls.back(), [react = std::move(react)](TPMAction&) { react(); }, [](TPMAction&) {});
  }
  // Called after each change of this control, but not when the page is read: for rules that depend on which
  // control has changed.
  void WhenChanged(const TControl& control, std::function<void()> react) {
    FPage.FReactions.emplace_back(&control, std::move(react));
  }
  void EnabledWhile(TControl& dependent, const TControl& ticked);
  TPropertyPage& Page() const { return FPage; }  // for rules, which live longer than this builder
  void WriteOrder(TextView properties);  // with blanks between them; the others come behind

  // What a button does that browses. The dialog opens at what the text expands to, which is given here.
  using TDialogFor = std::function<TPathDialog(const Text& path)>;
  std::function<void()> Browse(TControl& control, TDialogFor dialog);

private:
  using TStep = TPropertyPage::TStep;
  void BindTo(TextView property, TControl& control, TStep read, TStep write);  // of the part that is described
  void AddBinding(TextView property, TControl& control, TStep read, TStep write);
  using TNamesBeside = std::function<std::vector<Text>(TPMAction& action, const Text& stored)>;
  TControl& AddNameList(TextView property, TextView caption, Unset unset, const TNamesBeside& names);
  TControl& AddText(TControlKind kind, TextView property, TextView caption);
  TControl& AddCheck(TextView property, TextView caption, bool ticked);
  std::function<void()> Browse(TControl& control, TPathDialog::Kind kind, TextView title, TextView filter = {},
                               TextView extension = {});

  TPropertyPage& FPage;
  int32_t FSection = 0;
  TPart FPart = nullptr;
};

// ---- For pages that move values in ways of their own ----

std::vector<Text> VariablesOf(TPMAction& action);  // the names of all that it sees; see VariablesToChoose too
std::vector<Ref<TProjectObject>> ObjectsOf(const TPMAction& action);  // of its project, such as file sets
// What a control offers, and the names that are stored already: also those that the project has lost.
std::vector<Text> Including(std::vector<Text> offered, const std::vector<Text>& stored);
std::vector<Text> LinesOf(const TPMAction& action, TextView property);  // of a property that is a list
void SetLines(TPMAction& action, TextView property, const std::vector<Text>& lines);

}  // namespace Orvane
