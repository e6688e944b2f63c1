/*
 * Checks the data that an action carries, apart from running it: which properties are stored, the
 * lines editors get, cloning, scripts, breakpoints and validation. The helpers turn stored names
 * and editor lines into vectors that can be matched as a whole, and Read sets properties in the
 * state that a project reader uses. The sample classes must be registered before any of them is
 * made, which the fixture does once for the suite.
 */
#include "SampleActions.h"

#include "Core/Actions/ActionScript.h"
#include "Core/Actions/BreakPoint.h"
#include "Core/Actions/Run/OutputMonitor.h"
#include "Core/BuiltInActions/FlowControlAction.h"

#include "Support.h"

#include <gmock/gmock.h>

using namespace SampleActions;
using testing::Contains;
using testing::ElementsAre;
using testing::Not;

namespace {

// The names come in the order of the class's property list, and the tests compare that order too.
std::vector<Text> StoredNames(const TPMAction& action) {
  std::vector<Text> names;
  for (const Property* property : action.GetClass().Properties())
    if (property->MustStore(action)) names.push_back(property->Name());
  return names;
}

// Takes the method as a pointer to member, so one helper serves the captions, the help, and the
// hidden and non-search properties.
std::vector<Text> LinesOf(const TPMAction& action, void (TPMAction::*add)(TStrings&) const) {
  TStrings strings;
  (action.*add)(strings);
  std::vector<Text> lines;
  for (auto& item : strings) lines.push_back(item.String);
  return lines;
}

Ref<TBuildScript> ScriptNamed(TextView name, TextView text) {
  auto script = Make<TBuildScript>();
  script->SetName(name);
  script->SetScript(text);
  return script;
}

// Sets the properties as a reader of project files does.
void Read(TPMAction& action, std::initializer_list<std::pair<TextView, TextView>> values) {
  // The reading state has to be set before the first property and still be set when Loaded is
  // called. Otherwise a text could be compared with an automatic one made from properties that are
  // not read yet.
  action.SetObjectStates({TObjectState::osReading});
  for (auto& [name, value] : values) action.GetClass().PropertyNamed(name).SetText(action, value);
  action.Loaded();
  action.SetObjectStates({});
}

struct ActionData : testing::Test {
  static void SetUpTestSuite() { RegisterSampleActions(); }
};

}  // namespace

TEST_F(ActionData, AutomaticTextsAreNotStored) {
  auto action = Make<TPackAction>();
  EXPECT_THAT(StoredNames(*action), ElementsAre(u"FileMask", u"ID", u"Ratio"));
  // Differs from the automatic text only in case, which still counts as automatic, so it is not
  // stored.
  action->SetDescription(u"PACK *.*");
  action->SetActionLogTitle(u"Pack *.*");
  // The title follows the new mask, which shows that setting the automatic text above did not fix
  // it.
  action->FFileMask = u"*.txt";
  EXPECT_EQ(action->GetActionLogTitle(), u"Pack *.txt");
  EXPECT_THAT(StoredNames(*action), ElementsAre(u"FileMask", u"ID", u"Ratio"));

  action->SetDescription(u"Release");
  action->SetActionLogTitle(u"For the log");
  EXPECT_THAT(StoredNames(*action),
              ElementsAre(u"ActionLogTitle", u"Description", u"FileMask", u"ID", u"Ratio"));
}

TEST_F(ActionData, TextsAreReadBeforeWhatTheyAreComparedWith) {
  // While the file mask is still unread, both texts equal the automatic ones.
  auto action = Make<TPackAction>();
  // Once the mask is *.txt the automatic text is Pack *.txt, so the Pack *.* that was read is a
  // text of its own and has to survive.
  Read(*action, {{u"ActionLogTitle", u"Pack *.*"}, {u"Description", u"Pack *.*"}, {u"FileMask", u"*.txt"}});
  EXPECT_EQ(action->GetDescription(), u"Pack *.*");
  action->SetDescription(u"Release");
  EXPECT_EQ(action->GetActionLogTitle(), u"Pack *.*");
}

TEST_F(ActionData, EditorsGetTheLinesOfTheWholeClass) {
  auto pack = Make<TPackAction>();
  auto captions = LinesOf(*pack, &TPMAction::GetPropertyAlias);
  // The lines are headings in brackets or pairs of name and caption, those of the base class
  // before the three of TPackAction. Another line in the base class would shift both this count
  // and the offset 22 below.
  ASSERT_EQ(captions.size(), 26u);
  EXPECT_EQ(captions[0], u"[Behaviour]");
  EXPECT_THAT(
      std::vector(captions.begin() + 22, captions.end()),
      ElementsAre(u"ActionComment=Comment", u"[Pack Files]", u"[Archive]", u"ArchiveName=Archive Name"));
  EXPECT_EQ(LinesOf(*pack, &TPMAction::GetPropertyHelp).back(), u"ArchiveName=The file to pack into");
  EXPECT_EQ(LinesOf(*pack, &TPMAction::GetNonSearchProperties).back(), u"ArchivePassword");

  auto hidden = LinesOf(*pack, &TPMAction::GetHiddenProperties);
  EXPECT_THAT(hidden, Contains(u"ImpersonateUser"));
  EXPECT_THAT(hidden, Not(Contains(u"IgnoreFailure")));
  // What is hidden depends on the class: IgnoreFailure is offered for a pack action but not for a
  // note.
  EXPECT_THAT(LinesOf(*Make<TNoteAction>(), &TPMAction::GetHiddenProperties),
              testing::IsSupersetOf({u"IgnoreFailure", u"PauseInterval"}));
  ClassInfo::Of<TPMFlowControlAction>();
  EXPECT_THAT(LinesOf(*Make<TPMFlowControlAction>(), &TPMAction::GetHiddenProperties),
              testing::IsSupersetOf({u"MaxRetryAttempts", u"RetryCount", u"RetryPauseInterval"}));

  auto isOffered = [&](TextView name) {
    return pack->ShowInCodeComplete(pack->GetClass().PropertyNamed(name));
  };
  EXPECT_TRUE(isOffered(u"ArchiveName"));
  EXPECT_FALSE(isOffered(u"Condition"));
  EXPECT_FALSE(isOffered(u"Enabled"));
}

TEST_F(ActionData, ACloneHasAllThatTheOriginalHas) {
  auto block = Make<TBlockAction>();
  auto pack = Make<TPackAction>();
  block->AddChildAction(pack);
  // Holds what XML treats specially: an entity, the end of a CDATA section and quotes, with line
  // breaks between them. Any of it would come out changed if a copy went through XML without
  // proper escaping.
  pack->FFiles.SetText(u"&lt;\r\n]]>\r\n\"end\"");
  pack->FArchivePassword = u"secret";
  // Larger than 32 bits can hold (4,294,967,295 at most), so a copy through a narrower integer
  // would show.
  pack->FSplitSize = 5'000'000'000;
  // Has no finite decimal form, so a copy through a rounded text would differ in its last digits.
  // That is why the numbers are compared directly below, besides their texts.
  pack->FRatio = 1.0 / 3;
  pack->FMode = TPackMode::pmFreshen;
  pack->FCountVariable = u"Count";
  pack->SetActionTextColor(0x808000);  // files hold it only when forced to
  pack->GetCondition()->SetScript(u"x > 1");
  auto monitor = Make<TPMActionOutputMonitor>();
  monitor->SetMatchString(u"warning");
  pack->GetOutputMonitors().push_back(monitor);
  pack->CreateBreakPoint();
  pack->GetBreakPoint()->SetPassCount(3);

  auto clone = block->CloneAction(true);
  auto copy = Cast<TPackAction>(clone->GetChildAction(0));
  // A plain clone keeps the object IDs, of the block as well as of its child.
  EXPECT_EQ(clone->GetObjectID(), block->GetObjectID());
  EXPECT_EQ(copy->GetObjectID(), pack->GetObjectID());
  for (const Property* property : pack->GetClass().Properties())
    EXPECT_EQ(property->GetText(*copy), property->GetText(*pack)) << ToUtf8(property->Name());
  EXPECT_EQ(copy->FRatio, pack->FRatio);
  // The condition must be a separate object, or editing the clone would change the original.
  EXPECT_NE(copy->GetCondition(), pack->GetCondition());
  EXPECT_EQ(copy->GetCondition()->GetScript(), u"x > 1");
  EXPECT_EQ(copy->GetOutputMonitors().at(0)->GetMatchString(), u"warning");
  EXPECT_EQ(copy->GetBreakPoint()->GetPassCount(), 3u);
  // Only the child was given a breakpoint, so the cloned block has none.
  EXPECT_FALSE(clone->GetBreakPoint());

  // With true as the third argument the clone gets new IDs, but its children can still be found by
  // the IDs of their originals.
  auto renamed = block->CloneAction(true, nullptr, true);
  EXPECT_NE(renamed->GetObjectID(), block->GetObjectID());
  EXPECT_EQ(renamed->GetActionByOriginalID(pack->GetObjectID()), renamed->GetChildAction(0));
  EXPECT_FALSE(block->CloneAction(false)->GetHasChildActions());
}

TEST_F(ActionData, ScriptsTakeTheirPlacesWhenRead) {
  auto pack = Make<TPackAction>();
  EXPECT_FALSE(pack->GetFilledScript(u"BeforeAction"));
  // The name differs in case only, so the text goes to the BeforeAction script that the action
  // already has: its index stays 1 and no second script appears.
  pack->AddChildObject(ScriptNamed(u"beforeaction", u"SkipAction = true;\r\n\r\n"));
  pack->AddChildObject(ScriptNamed(u"OnPacked", u" "));
  EXPECT_EQ(pack->GetScriptCount(), 6);
  EXPECT_EQ(pack->GetIndexOfScript(u"BeforeAction"), 1);
  EXPECT_EQ(pack->GetFilledScript(u"BeforeAction")->GetScript(),
            u"SkipAction = true;\r\n");  // less one line break
  // The parameter is still there after the text was taken over, and is found without regard to
  // case.
  EXPECT_TRUE(pack->GetFilledScript(u"BeforeAction")->GetParams().GetParamByName(u"skipaction"));
  EXPECT_TRUE(pack->ActionHasScript());
  EXPECT_FALSE(pack->ActionHasCondition());
  int stored = 0;
  pack->GetChildren([&](auto&) { stored++; });
  EXPECT_EQ(stored, 1);  // blank scripts are not

  auto note = Make<TNoteAction>();
  note->AddChildObject(ScriptNamed(u"OnRetry", u"x"));
  // A note has no scripts of its own, so the one that was read is added and is the only one.
  EXPECT_EQ(note->GetScriptCount(), 1);
}

TEST_F(ActionData, ScriptBreakPointsPassOverWhatIsNoNumber) {
  auto script = Make<TBuildScript>();
  // The x and the empty entry after the last comma are passed over, and the second 3 counts once,
  // which leaves 3,7.
  script->SetBreakPointsStore(u"3,x,7,3,");
  EXPECT_EQ(script->GetBreakPointsStore(), u"3,7");
}

TEST_F(ActionData, BreakPointsCountTheirHits) {
  // A pass count of 0 leaves the decision to the condition, and an empty condition stops at each
  // hit. With a count of 2, the first hit passes, the second stops, and so does the third: the
  // count is a threshold, not an interval.
  const struct {
    uint32_t PassCount;
    TextView Condition;
    std::vector<bool> Stops;
  } cases[] = {
      {0, u"", {true, true, true}},
      {0, u"false", {false, false, false}},
      {3, u"", {false, false, true}},
      {2, u"false", {false, true, true}},  // the count replaces the condition
  };
  for (auto& [passCount, condition, stops] : cases) {
    auto breakPoint = Make<TActionBreakPoint>();
    breakPoint->SetPassCount(passCount);
    breakPoint->SetCondition(Text(condition));
    std::vector<bool> answers;
    // The function takes the place of a script engine: a condition counts as true unless its text
    // is false. The breakpoint is new for each case, so its hits start from zero.
    for (int i = 0; i < 3; i++)
      answers.push_back(
          breakPoint->Evaluate([](TBuildScript& script) { return script.GetScript() != u"false"; }));
    EXPECT_EQ(answers, stops);
  }
}

TEST_F(ActionData, ValidationListsOnlyWhatIsWrong) {
  auto root = Make<TBlockAction>(), inner = Make<TBlockAction>(), off = Make<TBlockAction>();
  auto good = Make<TPackAction>(), raising = Make<TPackAction>(), nameless = Make<TPackAction>();
  good->FArchiveName = u"a.zip";
  // This name makes the validation of the sample action raise an error, in contrast to the missing
  // name of nameless, which is reported as an ordinary finding.
  raising->FArchiveName = u"?";
  root->AddChildAction(raising);
  root->AddChildAction(off);
  root->AddChildAction(inner);
  // This action has no archive name either, but its block is disabled, so it must not appear among
  // the errors.
  off->AddChildAction(Make<TPackAction>());
  off->SetEnabled(false);
  inner->AddChildAction(nameless);
  inner->AddChildAction(good);

  TPMActionValidateErrorList errors;
  errors.SetActionList(u"id", u"Default");
  EXPECT_FALSE(root->InternalValidate(nullptr, errors, true));
  ASSERT_EQ(errors.GetErrorCount(), 2);
  // Errors come in the order of the tree, so raising is before nameless. An exception belongs to
  // no property, which leaves the part before the equals sign empty.
  EXPECT_EQ(errors.GetValidationErrors(0)->GetErrors()[0], u"=Unreadable");
  EXPECT_EQ(errors.GetValidationErrors(1)->GetErrors()[0], u"ArchiveName=There is no archive name");
  EXPECT_EQ(errors.GetValidationErrors(1)->GetActionID(), nameless->GetObjectID());
  EXPECT_EQ(errors.GetValidationErrors(1)->GetActionListName(), u"Default");
  // An index past the end gives null instead of an error.
  EXPECT_EQ(errors.GetValidationErrors(2), nullptr);

  // The list collects over several calls, so it is emptied before the valid action is checked on
  // its own.
  errors.Clear();
  EXPECT_TRUE(good->InternalValidate(nullptr, errors, true));
  EXPECT_EQ(errors.GetErrorCount(), 0);
}
