#pragma once

#include "Core/Project/DSLLexer.h"
#include "Core/Project/DSLProject.h"
#include "Core/Serialization/CustomProperties.h"
#include "Core/Startup.h"
#include "Runtime/Streams.h"
#include "Stepping/SteppingSupport.h"

namespace Orvane {

// Makes a project file of an outline. Each line is an object: its type and its properties, by their names in
// files. The objects in it follow, indented by two blanks. A line with an unknown type is a line action (see
// TLineAction). The first lines are the default target; "target" begins another one, with its parameters. "¶"
// stands for a line break.
//
//   action.forloop ToValue=3 PMVariable=i
//     say %i% of %Count%
//   target Called Count='by default' Size:paInteger=3
//     say %Count%
class TOutline {
public:
  static Text ToProjectText(TextView outline) {
    TOutline writer;
    writer.BeginTarget(u"target Default");
    size_t targetIndent = 0;
    for (TextView line : SplitLines(outline)) {
      const size_t indent = line.find_first_not_of(u' ');
      if (indent == TextView::npos) continue;
      line.remove_prefix(indent);
      if (line.starts_with(u"target ")) {
        writer.BeginTarget(line);
        targetIndent = 2;
      } else {
        writer.BeginAt(FirstLevel + (indent - targetIndent) / 2, line);
      }
    }
    writer.EndUpTo(0);
    return writer.FText;
  }

private:
  static constexpr size_t FirstLevel = 4;  // project, targets, target, root

  void BeginTarget(TextView line) {
    const Text name = TakeWord(line);
    if (FOpen == 0) Begin(u"project"), Begin(u"targets");
    EndUpTo(2);
    Begin(u"target");
    const Text targetName = TakeWord(line);
    Write(u"name", targetName);
    Write(u"targetid", targetName);
    Begin(u"target.args");
    while (!line.empty()) {
      const auto [parameter, value] = TakeProperty(line);
      Begin(u"target.arg");
      const size_t colon = std::min(parameter.find(u':'), parameter.size());
      Write(u"name", parameter.substr(0, colon));
      if (colon < parameter.size()) Write(u"paramtype", parameter.substr(colon + 1));
      Write(u"defaultvalue", value);
      EndUpTo(4);
    }
    EndUpTo(3);
    Begin(u"trootaction");
  }
  void BeginAt(size_t level, TextView line) {
    EndUpTo(level);
    TextView rest = line;
    const Text word = TakeWord(rest);
    const ClassInfo* type = TSerializationRegistry::FindClass(word);
    if (!type) {
      Begin(u"action.line");
      return Write(u"line", line);
    }
    // Types that packages define share one class, so the class doesn't tell the name.
    Begin(type->StoredName().empty() ? word : TSerializationRegistry::FindSerializeName(*type));
    while (!rest.empty()) {
      const auto [name, value] = TakeProperty(rest);
      const bool isOfPackage = name.starts_with(CustomPropertyPrefix);
      EXPECT_TRUE(isOfPackage || type->FindProperty(name)) << ToUtf8(Concat({type->Name(), u".", name}));
      Write(name, value);
    }
  }

  static Text TakeWord(TextView& line) {
    const size_t end = std::min(line.find(u' '), line.size());
    Text word(line.substr(0, end));
    line.remove_prefix(std::min(end + 1, line.size()));
    return word;
  }
  static std::pair<Text, Text> TakeProperty(TextView& line) {
    const size_t sign = line.find(u'=');
    const Text name(line.substr(0, sign));
    line.remove_prefix(sign + 1);
    if (!line.starts_with(u'\'')) return {name, TakeWord(line)};
    const size_t end = line.find(u'\'', 1);
    const Text value(line.substr(1, end - 1));
    line.remove_prefix(std::min(end + 2, line.size()));
    return {name, value};
  }

  void Begin(TextView name) {
    FText += Concat({name, u"\nbegin\n"});
    FOpen++;
  }
  void EndUpTo(size_t level) {
    for (; FOpen > level; FOpen--) FText += u"end\n";
  }
  void Write(TextView name, TextView value) {
    FText += Concat({name, u" = \"", ReplaceAll(EscapeString(value), u"¶", u"\" +\n\""), u"\"\n"});
  }

  Text FText;
  size_t FOpen = 0;
};

// Runs projects that are outlines, through the engine as a host does.
class TOutlineTest : public testing::Test {
protected:
  static void SetUpTestSuite() {
    static const bool once = [] {
      InitCore();
      TSerializationRegistry::RegisterClass<TLineAction>();
      AssignClassNotFoundProc([](const Text&) { return true; });
      return true;
    }();
    (void)once;
  }

  void Load(TextView outline) {
    auto stream = Make<TStringStream>(u"\uFEFF" + TOutline::ToProjectText(outline));
    Project = Cast<TPMProject>(TDSLProjectReader(cCurrentProjectFileVersion).LoadFromStream(*stream));
    for (auto& variable : Variables) Project->GetVariables()->AddVariable(variable);
  }

  // What the run tells, a line each; see TRecordingChannel.
  std::vector<Text> Run(TextView outline) {
    Load(outline);
    return Run();
  }
  std::vector<Text> Run() {
    auto application = Make<TTestApplication>();
    application->Variables = Project->GetVariables();
    application->Channel->Project = Project;
    TProjectRunner runner;
    if (OnLine) application->Channel->OnLine = [&](const Text& line) { OnLine(line, *runner.GetStepper()); };
    bool isCompleted = false;
    runner.SetOnCompleted([&](TProjectRunner&) { isCompleted = true; });
    runner.SetProject(application, Project);
    runner.GetProjectTask()->Reset();
    runner.Run();
    while (!isCompleted) runner.Pump(Forever);
    Succeeded = runner.GetRunResult();
    return application->Channel->TakeLines();
  }
  // The messages of the actions alone. `letters` chooses kinds of messages, which then come without their
  // letter.
  std::vector<Text> Messages(TextView outline, TextView letters = {}) {
    const TextView wanted = letters.empty() ? u"ISWED" : letters;
    std::vector<Text> messages;
    for (const Text& line : Run(outline))
      if (line.size() > 1 && line[1] == u' ' && wanted.find(line[0]) != TextView::npos)
        messages.push_back(letters.empty() ? line : line.substr(2));
    return messages;
  }
  // What "say" and errors say, on one line, and "!" behind it when the run fails.
  Text Said(TextView outline) {
    Text said = Join(Messages(outline, u"DE"), u" ");
    return Succeeded ? said : said + (said.empty() ? u"!" : u" !");
  }

  void Define(const Text& name, const Text& value = {}, TVariableType type = TVariableType::btString) {
    Variables.push_back({.Name = name, .VariableType = type, .DefaultValue = value});
  }
  Variant ValueOf(TextView name) const { return Project->GetVariables()->GetVariableValue(name); }

  std::vector<TVariableSettings> Variables;
  std::function<void(const Text& line, TStepper& stepper)> OnLine;  // called on the threads of the run
  Ref<TPMProject> Project;
  bool Succeeded = false;
};

}  // namespace Orvane
