/*
 * Makes random projects full of awkward texts and checks that saving, loading and copying lose
 * nothing. ProjectMaker builds a project from a seed, Contents lists its values in the clear, and
 * Difference tells where two such lists part. For content of unknown classes, WithUnknownContent
 * adds it to the text of a project and UnknownContentOf lists where it stands. The last two tests
 * feed in badly merged files and break off saves in child processes. Some tests change global
 * hooks and must put them back, as the fixture sets them only once per process.
 */
#include <sys/resource.h>
#include <sys/wait.h>

#include <csignal>

#include "Core/Actions/ActionScript.h"
#include "Core/Actions/ActionService.h"
#include "Core/Actions/Run/OutputMonitor.h"
#include "Core/BuiltInActions/FlowControl/GroupAction.h"
#include "Core/Project/OVXML.h"
#include "Core/Project/ProjectFormats.h"
#include "Core/Project/ProjectSupport.h"
#include "Core/ProjectObjects/FileSets/FileSet.h"
#include "Core/ProjectObjects/FileSets/FileSetList.h"
#include "Core/ProjectObjects/FileSets/Filters.h"
#include "Core/ProjectObjects/PropertySetTypeRegistry.h"
#include "Core/ProjectXml/KeptInXml.h"
#include "Core/Serialization/FileEncoding.h"
#include "Core/Utils/Values/PropertyText.h"
#include "Core/Variables/TargetParamValues.h"

using namespace Orvane;

namespace {

// Declares objects of the project, which are stored with it.
class TDeclareAction : public TPMAction {
public:
  static void Describe(ClassBuilder<TDeclareAction>& c) {
    c.Base<TPMAction>().StoredAs(u"action.declare").Title(u"Declare");
  }
  void GetChildren(const TSerializeChildProc& proc) const override {
    // The children of the base class come first, then the declared objects. Without this function
    // the objects would be neither saved nor seen by Contents.
    TPMAction::GetChildren(proc);
    for (auto& object : FObjects) proc(object);
  }
  void AddChildObject(const Ref<TSerializableObject>& child) override {
    TPMAction::AddChildObject(child);
    // The counterpart of GetChildren, used on loading: project objects are recognised by their
    // class and kept here, in the order they come in.
    if (auto object = Cast<TProjectObject>(child)) FObjects.push_back(object);
  }
  std::vector<Ref<TProjectObject>> FObjects;
};

// Projects of every class that there is, with texts that look like syntax wherever a text may stand.
class ProjectMaker {
public:
  // The same seed gives the same project, so a failure that names its seed can be repeated.
  explicit ProjectMaker(unsigned seed) : FRandom(seed) {}

  Ref<TPMProject> Make(TCryptoAlgorithm algorithm) {
    auto project = Orvane::Make<TPMProject>();
    Fill(*project);
    // Set before the password and the variables, so that all secrets are enciphered with the
    // algorithm under test. It also follows Fill, which draws random values for enumerations.
    project->SetCryptoAlgorithm(algorithm);
    project->SetEditPassword(AnyText());
    AddVariables(*project->GetVariables());
    for (TextView language : {u"VBScript", u"JavaScript"})
      project->GetProjectGlobalScript(language)->SetScript(Script());
    for (int i = 0; i < 3; i++) AddTarget(*project);
    return project;
  }

private:
  template <class T>
  Ref<T> Filled() {
    auto object = Orvane::Make<T>();
    Fill(*object);
    return object;
  }

  // Random text that every format can hold: without characters 0, and with CR LF as line breaks.
  Text AnyText() {
    // HostileText may hold characters that XML can't carry, or line breaks it would change.
    // KeptInXml adapts the text beforehand, so that a later difference is a real loss.
    Text text = SampleProject::KeptInXml(SampleProject::HostileText(FRandom));
    std::erase(text, u'\0');
    return text;
  }
  TScriptProperty Script() {
    TScriptProperty script;
    script.assign(AnyText());
    return script;
  }

  void Fill(TSerializableObject& object) {
    // Properties that can't hold just any text.
    static const auto left = Split(
        u"ID TargetID ProjectID ActionTypeID EncryptedValue EncryptedEditPassword "
        u"CustomPropertySetTypeName BreakPointsStore Token",
        u' ');
    // Goes through the class description, so a property that is published later is tested without
    // a change here. Read-only properties and those in the list above are passed over.
    for (const Property* property : object.GetClass().Properties())
      if (property->IsPublished() && property->CanWrite() &&
          std::ranges::find(left, property->Name()) == left.end())
        Fill(object, *property);
  }

  void Fill(TSerializableObject& object, const Property& property) {
    switch (property.Kind()) {
      case TypeKind::String: {
        Text text = AnyText();
        // Numbers the names, since two alike in one place would be told as doubled: "a" twice
        // becomes "a1" and "a2".
        if (property.Name() == u"Name") text += IntToText(++FNames);
        return property.SetText(object, text);
      }
      case TypeKind::Class:
        return property.SetText(object, AnyText());
      case TypeKind::Enumeration:
        // The remainder keeps the value within the members of the enumeration, from 0 to their
        // count minus 1.
        return property.SetValue(object, int32_t(FRandom() % unsigned(property.Type().Members->Count())));
      case TypeKind::Integer:
      case TypeKind::Int64:
        return property.SetText(object, IntToText(int64_t(FRandom() % 100)));
      case TypeKind::Float:
        // Eighths are exact in binary and short in decimal, such as 5 / 8 = 0.625, so the number
        // can come back unchanged from its text.
        return property.SetText(object, DoubleToText(double(FRandom()) / 8));
      default:
        return;
    }
  }

  void AddVariables(TVariableNamespace& variables) {
    for (auto type : {TVariableType::btPassword, TVariableType::btString}) {
      auto variable = Filled<TVariable>();
      // Set after Filled, which may have drawn another type. This way every namespace gets one
      // secret and one plain value.
      variable->SetVariableType(type);
      variables.AddVariable(variable);
    }
  }

  void AddTarget(TPMProject& project) {
    auto target = project.GetActionLists()->AddNewActionList(AnyText() + IntToText(++FNames));
    for (int i = 0; i < 2; i++) target->GetParameters()->AddExistingParameter(Filled<TTargetParameter>());
    auto values = Orvane::Make<TTargetParamValueList>();
    values->Add(Filled<TTargetParamValue>());
    // Refers to the target at index 0 by its ID, so the dependency also tests that IDs survive.
    target->GetDependencies()->Add(project.GetActionLists()->GetListByIndex(0)->GetTargetID(), values);
    AddActions(target->GetRootAction(), 3);
  }

  // Adds up to two groups on each level and goes down into them. From depth 3 that makes at most 2
  // * 2 * 2 = 8 places where AddOneOfEach is reached, and none if a draw of 0 ends the branches
  // early.
  void AddActions(const Ref<TPMAction>& parent, int depth) {
    parent->AddChildAction(Filled<SampleActions::TPackAction>());
    parent->AddChildObject(Filled<TPMActionOutputMonitor>());
    parent->GetScriptByName(u"Condition")->SetScript(Script());
    parent->GetScriptByName(u"BeforeAction")->SetScript(Script());
    if (depth == 0) return AddOneOfEach(parent);
    for (unsigned i = FRandom() % 3; i > 0; i--) {
      auto group = Filled<TGroupAction>();
      AddVariables(*group->GetVariableNameSpace());
      parent->AddChildAction(group);
      AddActions(group, depth - 1);
    }
  }

  void AddOneOfEach(const Ref<TPMAction>& parent) {
    // Takes the types from the service, so a newly registered action is included without a change
    // here.
    for (auto& category : ActionService()->GetCategories())
      for (auto& type : category.Actions) {
        auto action = type->NewAction();
        parent->AddChildAction(action);  // first, for secrets ask the project
        Fill(*action);
        action->Loaded();  // values that belong together agree
      }
    Declare(parent);
  }

  void Declare(const Ref<TPMAction>& parent) {
    auto declare = Filled<TDeclareAction>();
    parent->AddChildAction(declare);
    auto fileSet = Filled<TPMFileSetObject>();
    // Inclusions and exclusions are two lists of the same kind. Both get a pattern, so mixing them
    // up on loading would show.
    for (auto& patterns : {fileSet->GetPatternList(), fileSet->GetExcludePatternList()})
      Fill(*patterns->AddFileSetPattern());
    auto filters = FileSetFilterRegistry();
    for (auto& type : filters->GetFilterTypes())
      Fill(*fileSet->GetFilterList()->AddFileSetFilter(filters->CreateFilter(type)));
    declare->AddChildObject(fileSet);
    auto types = PropertySetTypeRegistry();
    for (auto& type : types->GetPropertySetTypes()) {
      auto set = types->CreatePropertySet(type);
      Fill(*set);
      // The properties of a custom set are in its own store and not in its class, so Fill doesn't
      // reach them.
      if (auto custom = Cast<TPMCustomPropertySetObject>(set))
        for (auto& property : custom->GetPropertyStore()) property.SetText(AnyText());
      declare->AddChildObject(set);
    }
  }

  std::mt19937 FRandom;
  // Counts on through the whole project, for targets as well as for properties called Name.
  int FNames = 0;
};

// All that is in a project, in the clear, a line for each value.
class Contents : ICustomPropertyWriter {
public:
  explicit Contents(TSerializableObject& object) { Add(object, u""); }
  std::vector<std::string> Lines;

private:
  // Visits an object and then its children, and writes one line for the object and one for each
  // value, such as "/A/B" and "/A/B.Name=x". Two projects are equal when all lines are equal, so
  // the order of children counts too.
  void Add(TSerializableObject& object, const Text& parent) {
    FPath = Concat({parent, u"/", object.GetClass().Name()});
    const Text path = FPath;
    Lines.push_back(ToUtf8(path));
    for (const Property* property : object.GetClass().Properties()) {
      // Values that needn't be stored are left out, and so are enciphered ones. Passwords and the
      // defaults of variables are added in the clear below instead.
      if (!property->MustStore(object) || property->Name().starts_with(u"Encrypted")) continue;
      Text value = property->GetText(object);
      // Blanks around a script aren't compared, those in other texts are.
      AddValue(property->Name(), property->Type().Name == u"TScriptProperty" ? Trim(value) : value);
    }
    if (auto* variable = dynamic_cast<TVariable*>(&object)) AddValue(u"Default", variable->GetDefaultValue());
    if (auto* project = dynamic_cast<TPMProject*>(&object)) AddValue(u"Password", project->GetEditPassword());
    if (auto* custom = dynamic_cast<ICustomPropertyObject*>(&object)) custom->WriteProperties(*this);
    // Comes last, and with the local copy of the path, because every child overwrites FPath and
    // AddValue uses it.
    object.GetChildren([&](const Ref<TSerializableObject>& child) { Add(*child, path); });
  }
  // Receives the values of custom properties, which the class description doesn't list. They get
  // the same form as the others.
  void WriteProperty(const Text& name, TCustomPropType, const Text& value, bool) override {
    AddValue(name, value);
  }
  void AddValue(TextView name, TextView value) {
    Lines.push_back(ToUtf8(Concat({FPath, u".", name, u"=", value})));
  }

  Text FPath;
};

// Where the contents begin to differ, or nothing.
std::string Difference(const Contents& before, const Contents& after) {
  // Stops at the first difference or at the end of the shorter list. For the lines a, b against a
  // alone, the result is "b", "became", "(nothing)".
  auto [was, is] = std::ranges::mismatch(before.Lines, after.Lines);
  auto show = [](auto line, auto& lines) { return line == lines.end() ? "(nothing)" : *line; };
  if (was == before.Lines.end() && is == after.Lines.end()) return {};
  return show(was, before.Lines) + "\nbecame\n" + show(is, after.Lines);
}

struct ProjectRoundTrip : ProjectTest {
  static void SetUpTestSuite() {
    ProjectTest::SetUpTestSuite();
    TSerializationRegistry::RegisterClass<TDeclareAction>();
    using enum TPMUserActionPropertyType;
    // The name of this set has a blank and a dot in it, which each format must be able to write.
    // One property has a default and the other is a list of strings.
    PropertySetTypeRegistry()->RegisterUserPropertySet(
        {u"My Build.Paths", {{u"Output", ptString, u"bin"}, {u"Sources", ptStrings}}});
  }

  static bool SaveTo(const Text& file, const Ref<TPMProject>& project) {
    return TProjectWriterFactory::CreateWriter(file)->WriteToFile(project, file, GetDefaultFileEncoding());
  }
  static Ref<TPMProject> LoadFrom(const Text& file) {
    // An .ovxml file is written through the factory like the rest, but read by a reader of its own
    // from a loaded document.
    if (!file.ends_with(u".ovxml"))
      return Cast<TPMProject>(TProjectReaderFactory::CreateReader(file)->LoadFromFile(file));
    auto document = Make<TXmlDocument>();
    EXPECT_TRUE(document->LoadFile(file));
    return Cast<TPMProject>(TOVXMLReader(*document).ReadObject());
  }

  // As a designer does to undo changes.
  static void ReplaceActionsByCopies(const Ref<TPMProject>& project) {
    const auto clipboard = Make<TPMProject>();  // which enciphers otherwise
    for (auto& target : project->GetActionLists()->GetTargets())
      for (auto& action : TPMAction::TChildren(target->GetRootAction()->GetChildActions())) {
        const auto copy = action->CloneAction(true, clipboard);
        action->Clear();
        target->GetRootAction()->RemoveChildAction(*action);
        // The order stays the same although copies go to the end: a b c becomes b c a', then c a'
        // b', then a' b' c'. The second clone enciphers the secrets for the project again.
        target->GetRootAction()->AddChildAction(copy->CloneAction(true, project));
      }
  }

  TemporaryFolder FFolder;
};

}  // namespace

TEST_F(ProjectRoundTrip, NothingIsLostInAnyFormat) {
  // Even seeds use Blowfish and odd ones AES256. The loop ends after the first project that fails,
  // so the output stays short.
  for (unsigned seed = 0; seed < 6 && !HasFailure(); seed++) {
    auto project = ProjectMaker(seed).Make(seed % 2 ? TCryptoAlgorithm::AES256 : TCryptoAlgorithm::Blowfish);
    // Listed once and compared with all four files, so this also shows that saving doesn't change
    // the project in memory.
    const Contents before(*project);
    for (TextView name : {u"a.pmp8", u"a.pmx8", u"a.pmz8", u"a.ovxml"}) {
      const Text file = FFolder.File(name);
      ASSERT_TRUE(SaveTo(file, project)) << ToUtf8(name);
      auto loaded = LoadFrom(file);
      EXPECT_EQ(Difference(before, Contents(*loaded)), "") << ToUtf8(name) << " of project " << seed;
    }
  }
}

TEST_F(ProjectRoundTrip, CopiesHoldAllOfAnAction) {
  for (unsigned seed = 0; seed < 6 && !HasFailure(); seed++) {
    auto project = ProjectMaker(seed).Make(TCryptoAlgorithm::AES256);
    const Contents before(*project);
    ReplaceActionsByCopies(project);
    EXPECT_EQ(Difference(before, Contents(*project)), "") << "project " << seed;
  }
}

namespace {

// Puts a property and an object that nobody knows into each object of a project. Scripts are left alone.
Text WithUnknownContent(const Text& project) {
  Text text;
  bool isInScript = false;
  int count = 0;
  const auto lines = Split(project, u'\n');
  for (size_t i = 0; i < lines.size(); i++) {
    const Text word(Trim(lines[i]));
    if (word == u"beginscript") isInScript = true;
    if (word == u"endscript") isInScript = false;
    if (word == u"end" && !isInScript) {
      const Text number = IntToText(++count);
      // Stands before the "end" of the known object and so becomes its last child. From "project",
      // "begin", "end" comes "project", "begin", "newproperty = 0", "new.object1" with its own
      // block, "end".
      text += Concat({u"new.object", number, u"\nbegin\n  what = ", number, u"\nend\n"});
    }
    text += lines[i] + u'\n';
    // Gives the number of objects added so far, so several properties may have the same number,
    // while object numbers are unique.
    if (word == u"begin" && !isInScript) text += Concat({u"newproperty = ", IntToText(count), u"\n"});
  }
  return text;
}

// Where everything is that nobody knows, such as "project/targets/new.object3", in the order of the file.
std::vector<std::string> UnknownContentOf(const Text& project) {
  std::vector<std::string> path, found;
  std::string name;
  bool isInScript = false;
  for (const Text& line : Split(project, u'\n')) {
    const std::string word = ToUtf8(Trim(line));
    if (word == "beginscript") isInScript = true;
    if (word == "endscript") isInScript = false;
    if (isInScript) continue;
    // The line before "begin" is the head of an object, and name still holds it, as it is set at
    // the end of each round.
    if (word == "begin") path.push_back(name);
    if (word == "end" && !path.empty()) path.pop_back();
    // Finds the added properties, the heads of the added objects and the value within them. That
    // value has its object in the path, as in "project/new.object1/what = 1".
    if (word.starts_with("new") || word.starts_with("what = ")) {
      std::string place;
      for (auto& part : path) place += part + "/";
      found.push_back(place + word);
    }
    name = word;
  }
  // Sorting leaves the order out of the comparison: what counts is the place of each item and its
  // value.
  std::ranges::sort(found);
  return found;
}

}  // namespace

TEST_F(ProjectRoundTrip, WhatNobodyKnowsStaysWhereItIs) {
  // Unknown classes are the subject here, so the hook that the fixture sets for them is taken away
  // first.
  AssignClassNotFoundProc(nullptr);
  AssignProjectWarningProc([](const Text&) {});
  const Text text = WithUnknownContent(Save(ProjectMaker(4).Make(TCryptoAlgorithm::AES256)));
  auto project = Load(text);
  const auto unknown = UnknownContentOf(text);
  EXPECT_EQ(UnknownContentOf(Save(project)), unknown);
  for (TextView name : {u"a.pmx8", u"a.pmz8"}) {
    SaveTo(FFolder.File(name), project);
    // Loaded from the other format and saved as text again, so that the same function can list the
    // places.
    EXPECT_EQ(UnknownContentOf(Save(LoadFrom(FFolder.File(name)))), unknown) << ToUtf8(name);
  }
  ReplaceActionsByCopies(project);
  EXPECT_EQ(UnknownContentOf(Save(project)), unknown);
  AssignProjectWarningProc(nullptr);
  // The fixture won't set this hook again for later suites, as its setup runs once per process, so
  // the test has to.
  AssignClassNotFoundProc([](const Text&) { return true; });
}

// A merge gone wrong loses, doubles and moves lines. Such a file is refused, or else gives a project that can
// be saved and loaded again.
TEST_F(ProjectRoundTrip, FilesThatWereMergedBadlyDoNoHarm) {
  AssignClassNotFoundProc(nullptr);
  testing::internal::CaptureStdout();  // values that are refused
  const auto lines = Split(Save(ProjectMaker(2).Make(TCryptoAlgorithm::AES256)), u'\n');
  // A fixed seed, so the same files are tried on every run.
  std::mt19937 random(1);
  int loads = 0;
  for (int round = 0; round < 150 && !HasFailure(); round++) {
    auto merged = lines;
    // Makes one to four changes: a first draw of 2 gives change 2 and then 3. Odd ones swap two
    // lines, and even ones delete a line or double it somewhere else.
    for (unsigned change = random() % 4; change < 4; change++) {
      auto from = merged.begin() + random() % merged.size(), to = merged.begin() + random() % merged.size();
      if (change % 2)
        std::swap(*from, *to);
      else if (random() % 2)
        merged.erase(from);
      else
        merged.insert(to, Text(*from));
    }
    Ref<TPMProject> project;
    // A refused file is a good outcome and ends the round. Only files that load have to pass the
    // next check.
    if (ErrorOf([&] { project = Load(Join(merged, u"\r\n")); }) != u"(no error)") continue;
    loads++;
    EXPECT_EQ(ErrorOf([&] { Load(Save(project)); }), u"(no error)");
  }
  // Without this the test would also pass if every file were refused.
  EXPECT_GT(loads, 5);
  const std::string output = testing::internal::GetCapturedStdout();
  // The captured output is shown only if something failed, to explain it.
  if (HasFailure()) ADD_FAILURE() << output;
  AssignClassNotFoundProc([](const Text&) { return true; });
}

// However a save ends, the file holds a whole project.
TEST_F(ProjectRoundTrip, ASaveThatFailsLeavesTheOldProject) {
  auto project = ProjectMaker(1).Make(TCryptoAlgorithm::AES256);
  const Contents before(*project);
  for (TextView name : {u"a.pmp8", u"a.pmx8", u"a.pmz8"}) {
    const Text file = FFolder.File(name);
    ASSERT_TRUE(SaveTo(file, project));
    // Limits in bytes for any file that the child writes: nothing at all, a single byte, and
    // enough for a good start.
    for (rlim_t space : {0, 1, 5000}) {  // as good as a full disk
      pid_t process = fork();
      if (process == 0) {
        // By default the signal for exceeding the limit kills the process. Ignored, it lets the
        // write fail with an error, as a full disk would.
        signal(SIGXFSZ, SIG_IGN);
        rlimit limit{space, space};
        setrlimit(RLIMIT_FSIZE, &limit);
        // Makes the new project differ from the saved one, so a file that was replaced after all
        // would show in the comparison.
        project->SetName(u"Changed");
        // The child exits with 0 if the save failed as it should and with 1 if it went through.
        // _exit leaves without the cleanup of the parent's objects, such as the temporary folder
        // that is still needed.
        _exit(ErrorOf([&] { SaveTo(file, project); }) == u"(no error)");
      }
      int status;
      waitpid(process, &status, 0);
      // Zero also rules out that the child was ended by a signal.
      EXPECT_EQ(status, 0) << ToUtf8(name) << " was saved in " << space;
      EXPECT_EQ(Difference(before, Contents(*LoadFrom(file))), "") << ToUtf8(name);
    }
    for (int round = 0; round < 5; round++) {
      pid_t process = fork();
      if (process == 0)
        for (;;) SaveTo(file, project);
      // Waits 5, 8.1, 11.2, 14.3 and 17.4 milliseconds, so the kill meets the endless saving at
      // different moments.
      usleep(5'000 + useconds_t(round) * 3'100);
      kill(process, SIGKILL);
      // Only after this is the child surely gone and the file at rest.
      waitpid(process, nullptr, 0);
      // The child saves the project unchanged, so the file must match whether the old or a new
      // save is in it.
      EXPECT_EQ(Difference(before, Contents(*LoadFrom(file))), "") << ToUtf8(name);
    }
  }
}
