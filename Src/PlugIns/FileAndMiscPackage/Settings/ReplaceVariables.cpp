#include "PlugIns/FileAndMiscPackage/Settings/ReplaceVariables.h"

#include "Core/Utils/Files/FileWriter.h"
#include "Core/Utils/Strings/StringEdit.h"
#include "Core/VarLens/ExpressionExpander.h"
#include "Core/Actions/Complaints.h"
#include "Runtime/FileSystem.h"
#include "Runtime/LineBreaks.h"

namespace Orvane::Files {

void TPMReplaceVariablesAction::Describe(ClassBuilder<TPMReplaceVariablesAction>& c) {
  using T = TPMReplaceVariablesAction;
  c.Base<TPMAction>().Title(u"Replace Variables").HelpPage(7770, u"Plugins\\ReplaceVars.html");
  c.Published(u"SourceType", &T::FSourceType).Default();
  c.Published(u"SourceFile", &T::FSourceFile);
  c.Published(u"SourceVariable", &T::FSourceVariable);
  c.Published(u"WriteBackToSource", &T::FWriteBackToSource).Default();
  c.Published(u"DestType", &T::FDestType).Default();
  c.Published(u"DestFile", &T::FDestFile);
  c.Published(u"DestVariable", &T::FDestVariable);
  c.Published(u"FailOnVariableErrors", &T::FFailOnVariableErrors).Default();
  c.Published(u"WriteToLog", &T::FWriteToLog).Default();
  c.Published(u"IgnoreDollarExpressions", &T::FIgnoreDollarExpressions).Default();
  c.Published(u"IgnorePercentExpressions", &T::FIgnorePercentExpressions).Default();
  c.Help({u"SourceFile=With SourceType = rfFile",
          u"SourceVariable=With SourceType = rfVariable",
          u"DestFile=With WriteBackToSource = False and DestType = rfFile",
          u"DestVariable=With WriteBackToSource = False and DestType = rfVariable"});
  c.Needs({u"DestFile=WriteBackToSource", u"DestVariable=WriteBackToSource"});
}

Text TPMReplaceVariablesAction::GetFormattedDescription() const {
  const bool readsFile = FSourceType == TPMReplaceDataType::rfFile;
  const Text source = readsFile ? u"Source File: " + FSourceFile : u"Source Variable: " + FSourceVariable;
  const Text& goal = FDestType == TPMReplaceDataType::rfFile ? FDestFile : FDestVariable;
  return Concat({GetActionName(), u" [ ", source, FWriteBackToSource ? Text() : u" => " + goal, u" ]"});
}

bool TPMReplaceVariablesAction::Execute() {
  return TryOrExplain(*this, u"An error occurred:", [&] {
    TFileMutex turn;
    const TTextFile source = Load(turn);
    TExpanded text = Replace(source.Content);
    if (FSourceType == TPMReplaceDataType::rfVariable && IsVariableSecret(FSourceVariable))
      text.Masked = cHiddenSecret;
    if (FWriteToLog) {
      LogInfo(u"Contents with Replaced Variables:");
      LogInfo(text);
    }
    Write(source, text);
    return true;
  });
}

TTextFile TPMReplaceVariablesAction::Load(TFileMutex& turn) {
  if (FSourceType == TPMReplaceDataType::rfVariable) {
    if (!IsVariableDefined(FSourceVariable)) Fail(u"Variable not defined: ", FSourceVariable);
    LogInfo(u"Loading data from variable ", FSourceVariable);
    return {GetVariableAsString(FSourceVariable), &TEncoding::Utf8(), false};
  }
  const TExpanded file = ExpandRequired(u"Source File Path", FSourceFile);
  if (!FileSystem::FileExists(file.Value)) Fail(u"Source file not found: ", file, ButThereIs(file));
  LogInfo(u"Loading data from file ", file, u"...");
  if (FWriteBackToSource) turn.Acquire(file.Value);  // or it would undo what other branches write meanwhile
  return TryOrRaise({}, file, [&] { return TFileReader::ReadFile(file.Value); });
}

// Only what can't be read may stay as it is. A value that can't be made would else leave a gap in the user's file.
TExpanded TPMReplaceVariablesAction::Replace(const Text& text) const {
  return TryOrFail(u"Could not expand variables: ", [&] {
    return ExpandWith({.KeepsUnresolved = !FFailOnVariableErrors,
                       .References = {.IgnoreDollarExpressions = FIgnoreDollarExpressions,
                                      .IgnorePercentExpressions = FIgnorePercentExpressions}},
                      text);
  });
}

void TPMReplaceVariablesAction::Write(const TTextFile& source, const TExpanded& text) {
  const TPMReplaceDataType goal = FWriteBackToSource ? FSourceType : FDestType;
  if (goal == TPMReplaceDataType::rfVariable) {
    if (FWriteBackToSource) LogInfo(u"Writing result to source variable.");
    else if (!IsVariableDefined(FDestVariable)) Fail(u"Destination variable not defined: ", FDestVariable);
    else LogInfo(u"Writing result to variable ", FDestVariable);
    const TVariableName& name = FWriteBackToSource ? FSourceVariable : FDestVariable;
    return SetVariable(name, text.Changed([](const Text& value) { return StrEnsureLastIsnt(value, CrLf); }));
  }
  const TExpanded file = FWriteBackToSource ? ExpandRequired(u"Source File Path", FSourceFile)
                                            : ExpandRequired(u"Destination File Path", FDestFile);
  if (!FWriteBackToSource) RefuseLineBreaks(u"Destination File Path", FDestFile, file);
  if (FWriteBackToSource) LogInfo(u"Writing result back to source file.");
  else LogInfo(u"Writing result to file ", file);
  TryOrFail(u"Could not save file: ", file, [&] {
    const bool isFile = FSourceType == TPMReplaceDataType::rfFile;
    const Text content =
        isFile ? WithLineBreaksKept(source.Content, text.Value, LineBreakForFile(file.Value, source))
               : WithLineBreaks(text.Value, LineBreakForFile(file.Value, *source.Encoding));
    TFileWriter::SaveToFile(file.Value, {content, source.Encoding, source.HasByteOrderMark});
  });
}

void ReplaceVariablesPage(PageBuilder& p) {
  constexpr TextView title = u"Select File", filter = u"All Files (*.*)|*.*";
  p.Name(u"Replace Variables");
  p.Section(u"Source Data");
  const TControl& fromFile = p.Radio(u"SourceType", u"rfFile", u"Load From File");
  p.EnabledWhile(p.FileEdit(u"SourceFile", title, filter), fromFile);
  const TControl& fromVariable = p.Radio(u"SourceType", u"rfVariable", u"Load From Variable");
  p.EnabledWhile(p.VariableList(u"SourceVariable"), fromVariable);

  p.Section(u"Variable Replacement");
  p.Check(u"FailOnVariableErrors", u"Fail if any variables do not exist");
  p.Check(u"IgnoreDollarExpressions", u"Ignore $(Variable) expressions");
  p.Check(u"IgnorePercentExpressions", u"Ignore %Variable% expressions");

  p.Section(u"Destination Output");
  const TControl& back = p.Check(u"WriteBackToSource", u"Write back to source");
  TControl& toFile = p.Radio(u"DestType", u"rfFile", u"Save To File");
  TControl& file = p.FileEdit(u"DestFile", title, filter);
  TControl& toVariable = p.Radio(u"DestType", u"rfVariable", u"Save To Variable");
  TControl& variable = p.VariableList(u"DestVariable");
  p.Rule([&] {
    toFile.IsEnabled = toVariable.IsEnabled = !back.GetChecked();
    file.IsEnabled = toFile.IsEnabled && toFile.GetChecked();
    variable.IsEnabled = toVariable.IsEnabled && toVariable.GetChecked();
  });
  p.Check(u"WriteToLog", u"Write the replaced data to the log");
}

}  // namespace Orvane::Files
