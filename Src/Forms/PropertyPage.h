#pragma once

#include "Core/Actions/Action.h"
#include "Core/Actions/Design/DesignerHooks.h"
#include "Core/Actions/Design/PropertyPages.h"
#include "Forms/Control.h"

namespace Orvane {

class PageBuilder;

// A page on which a designer shows the settings of an action. Most pages are a list of controls, each with the name of
// the property that it stands for, and need nothing of the action's class:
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
// The package registers it beside the action: {u"Files", ActionClass<TDeleteFilesAction>, u"ICON", {Page<DeleteFilesPage>}}.
class TPropertyPage : public TObject, public IPropertyPage {
public:
  explicit TPropertyPage(void (*build)(PageBuilder&));

  Text PageName() const override { return FName; }
  void ReadActionData(const Ref<TPMAction>& action) override;
  void WriteActionData(const Ref<TPMAction>& action) override;

  const std::vector<Ref<TControl>>& GetControls() const { return FControls; }
  TControl& Find(TextView captionOrProperty) const;  // raises when there is none

private:
  friend class PageBuilder;
  using TStep = std::function<void(TPMAction&)>;
  struct TBinding {
    Text Property;  // may be empty
    TControl* Control;
    TStep Read, Write;
  };
  void ControlChanged(TControl& control);
  void ApplyRules();
  std::vector<const TBinding*> InOrderOfWriting() const;

  Text FName = u"Details";
  std::vector<Ref<TControl>> FControls;
  std::vector<TBinding> FBindings;
  std::vector<Text> FWriteOrder;
  std::vector<std::function<void()>> FRules;
  Ref<TPMAction> FAction;  // the one that was read: browsing expands texts by it
  bool FIsBusy = false;
};

template <void (*Build)(PageBuilder&)> Ref<IPropertyPage> Page() { return Make<TPropertyPage>(Build); }

// Says what is on a page. Each call adds a control below the others and gives it back, for hints and rules. Controls
// are read in this order, and written in the same unless WriteOrder says otherwise: setters may depend on each other.
class PageBuilder {
public:
  explicit PageBuilder(TPropertyPage& page) : FPage(page) {}

  void Name(TextView name) { FPage.FName = name; }
  void Section(TextView caption);
  TControl& Note(TextView text);

  // ---- Controls that stand for a property ----

  TControl& Edit(TextView property, TextView caption = {}) { return AddText(TControlKind::Edit, property, caption); }
  TControl& Memo(TextView property, TextView caption = {}) { return AddText(TControlKind::Memo, property, caption); }
  TControl& Password(TextView property, TextView caption = {}) {
    return AddText(TControlKind::Password, property, caption);
  }
  // With a button that browses, beginning at what the text expands to.
  TControl& FileEdit(TextView property, TextView title, TextView filter = {});
  TControl& FolderEdit(TextView property, TextView title);
  TControl& Spin(TextView property, int64_t least, int64_t most, TextView caption = {});

  TControl& Check(TextView property, TextView caption) { return AddCheck(property, caption, true); }
  TControl& InvertedCheck(TextView property, TextView caption) { return AddCheck(property, caption, false); }
  TControl& SetCheck(TextView property, TextView member, TextView caption);  // for a member of a set

  // Chosen when the property has that value, which it gets then. Of a Boolean it is True or False.
  TControl& Radio(TextView property, TextView value, TextView caption);
  TControl& Radio(TextView caption);  // chosen when no other below the heading is

  // The items stand for the values of an enumeration, in their order; or for themselves.
  TControl& Choice(TextView property, std::vector<Text> items, TextView caption = {});
  TControl& TextChoice(TextView property, std::vector<Text> items, TextView caption = {});

  // Names of what the project has. A stored name that isn't among them: nothing is chosen, the first one is, or it is
  // listed all the same.
  enum class Missing { ChoosesNone, ChoosesFirst, IsListed };
  TControl& VariableList(TextView property, TextView caption = {}, Missing missing = Missing::IsListed);
  TControl& FileSetList(TextView property, TextView caption = {}, Missing missing = Missing::ChoosesNone);

  // ---- The rest ----

  TControl& Add(TControlKind kind, TextView caption);
  // Moves values of one control, or of several, in a way of its own.
  void Bind(TextView property, TControl& control, std::function<void(TPMAction&)> read,
            std::function<void(TPMAction&)> write);
  // Applied after reading and after every change; too often does no harm.
  void Rule(std::function<void()> apply) { FPage.FRules.push_back(std::move(apply)); }
  void EnabledWhile(TControl& dependent, const TControl& ticked);
  void WriteOrder(TextView properties);  // with blanks between them; the others come behind

  TPMAction* Action() const { return FPage.FAction.Get(); }  // null before it is read

private:
  TControl& AddText(TControlKind kind, TextView property, TextView caption);
  TControl& AddCheck(TextView property, TextView caption, bool ticked);
  void Browse(TControl& control, TPathDialog dialog);
  TControl& NameList(TextView property, TextView caption, Missing missing, std::vector<Text> (*names)(TPMAction&));

  TPropertyPage& FPage;
  int32_t FSection = 0;
};

}  // namespace Orvane
