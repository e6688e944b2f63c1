/*
 * Runs the actions that set, append, define, test and reset variables, and checks the values they
 * leave, the messages they give and the secrets that must not show in these. A test writes a small
 * project as an outline; Said, Messages and Run execute it and give its output in different forms,
 * and ValueOf reads a variable afterwards. A run starts from the defaults of the variables and not
 * from what an earlier run has set, so steps that build on each other must stand in one outline.
 */
#include "../OutlinedProject.h"

#include "Core/BuiltInActions/Variables/VariableModifier.h"

using namespace Orvane;
using testing::Contains;
using testing::ElementsAre;

namespace {

class VariableActionThreads : public TOutlineTest {
protected:
  VariableActionThreads() {
    // A variant takes the type of what is set, so the tests can see which type was chosen.
    Define(u"V", u"old", TVariableType::btVariant);
    Define(u"Name", u"x");
    Define(u"Percent", u"", TVariableType::btString);
    // KeepSecrets searches the output for the first digits of this value, so the two must be
    // changed together.
    Define(u"Pin", u"1234", TVariableType::btPassword);
    Define(u"Day", u"2026-03-07", TVariableType::btDateTime);
  }
  // The value of V afterwards.
  Variant Set(TextView properties) {
    // What the action says is dropped; only the value it leaves counts here.
    Said(Concat({u"action.variable.set VariableName=V ", properties}));
    return ValueOf(u"V");
  }
};

TEST_F(VariableActionThreads, SetValuesOfTheRightType) {
  // Without ForceType the look of the text decides: 42 becomes an integer, 4.5 a float, true a
  // boolean, and abc stays text. This also goes for text that comes from a password, such as
  // %Pin%. ForceType overrules it, so 42 can stay text and 7 can become true. The last row changes
  // "old" and not the 1234 of the row before, since each run starts from the default.
  const std::pair<TextView, Variant> cases[] = {
      {u"NewValue=42", 42},
      {u"NewValue=4.5", 4.5},
      {u"NewValue=true", true},
      {u"NewValue=abc", u"abc"},
      {u"", u""},
      {u"NewValue=%Name%%Name%", u"xx"},
      {u"NewValue=%Name% DoExpandExpression=False", u"%Name%"},
      {u"NewValue=%Day% ForceType=ftDateTime", EncodeDateTime({2026, 3, 7, 0, 0})},
      {u"NewValue=42 ForceType=ftString", u"42"},
      {u"NewValue=42 ForceType=ftFloat", 42.0},
      {u"NewValue=7 ForceType=ftBoolean", true},
      {u"NewValue=%Pin%", 1234},
      {u"ApplyToExisting=True Modifier=smUpperCase", u"OLD"},
  };
  for (auto& [properties, value] : cases) EXPECT_EQ(Set(properties), value) << ToUtf8(properties);

  // If their type were guessed as above, 1.10 would lose its zero, 007 its leading ones, and TRUE
  // its capitals.
  for (TextView text : {u"1.10", u"007", u"TRUE"}) {  // a text variable keeps them as they are
    Said(Concat({u"action.variable.set VariableName=Percent NewValue=", text}));
    EXPECT_EQ(ValueOf(u"Percent"), Variant(text));
  }
}

TEST_F(VariableActionThreads, AFormatWithoutATypeIsTold) {
  for (auto type : {TVariableType::btVariant, TVariableType::btInteger}) {
    // The format suits an integer, so only the variant gives a mistake; for the integer the text
    // must stay empty.
    const auto variable = Make<TVariable>(TVariableSettings{.VariableType = type, .FormatString = u"%.3d"});
    Text mistakes;
    variable->TellMistakes([&](const Text& mistake) { mistakes += mistake; });
    EXPECT_EQ(mistakes, type == TVariableType::btVariant
                            ? u"FormatString does nothing while VariableType is btVariant" : u"");
  }
}

TEST_F(VariableActionThreads, ModifyTexts) {
  TemporaryFolder folder;
  // The file has to exist, because smShortFileName drops paths that lead nowhere.
  const Text file = folder.File(u"a b.txt", "");
  // Paths are taken with either kind of slash. An extension is looked for only in the last part:
  // /a.b/c has none, and c.tar.gz loses just .gz. Numbers may outgrow 32 bits: 2147483647 becomes
  // 2147483648. smAddQuotes replaces the double quotes that are there instead of adding a second
  // pair. A list for smShortFileName is split at semicolons; quotes, empty entries and the missing
  // x go away, and the rest is joined again.
  const std::tuple<TPMSetVariableModifier, Text, Text> cases[] = {
      {TPMSetVariableModifier::smTrim, u" a b ", u"a b"},
      {TPMSetVariableModifier::smTrimLeft, u" a b ", u"a b "},
      {TPMSetVariableModifier::smTrimRight, u" a b ", u" a b"},
      {TPMSetVariableModifier::smIncludeTrailingBackSlash, u"C:\\a", u"C:\\a\\"},
      {TPMSetVariableModifier::smIncludeTrailingBackSlash, u"/a/", u"/a/"},
      {TPMSetVariableModifier::smExcludeTrailingBackSlash, u"C:\\a\\", u"C:\\a"},
      {TPMSetVariableModifier::smExtractFileName, u"/a/b.c", u"b.c"},
      {TPMSetVariableModifier::smExtractFilePath, u"C:\\a\\b.c", u"C:\\a\\"},
      {TPMSetVariableModifier::smExtractFileDrive, u"\\\\server\\share\\a", u"\\\\server\\share"},
      {TPMSetVariableModifier::smExtractFileExt, u"/a.b/c", u""},
      {TPMSetVariableModifier::smRemoveFileExt, u"/a.b/c.tar.gz", u"/a.b/c.tar"},
      {TPMSetVariableModifier::smShortFileName, u"/no/such/file", u""},
      {TPMSetVariableModifier::smShortFileName, Concat({u"\"", file, u"\"; ", folder.Path(), u";;x"}),
       Concat({file, u";", folder.Path()})},
      {TPMSetVariableModifier::smAddQuotes, u"\"a\"", u"'a'"},
      {TPMSetVariableModifier::smAddDoubleQuotes, u"a", u"\"a\""},
      {TPMSetVariableModifier::smStripQuotes, u"'a'", u"a"},
      {TPMSetVariableModifier::smIncrement, u"2147483647", u"2147483648"},
      {TPMSetVariableModifier::smIncrement, u"202612251200", u"202612251201"},  // such as the number of a build
      {TPMSetVariableModifier::smIncrement, u"-653268", u"-653267"},
      {TPMSetVariableModifier::smIncrement, u"5\r\n", u"6"},  // as a program has written it
      {TPMSetVariableModifier::smDeincrement, u"0", u"-1"},
      {TPMSetVariableModifier::smLowerCase, u"ÄB", u"äb"},
      {TPMSetVariableModifier::smUpperCase, u"äb", u"ÄB"},
  };
  auto action = Make<TLineAction>();
  // The number of a modifier is its index in the table of GetVariableModifiers, so the order of
  // the enumerators and that of the table must agree.
  for (auto& [modifier, value, modified] : cases)
    EXPECT_EQ(GetVariableModifiers()[size_t(modifier)].Apply(*action, value), modified) << int(modifier);

  // A text that is no integer gives a warning, is set unchanged, and the action still succeeds.
  EXPECT_THAT(Messages(u"action.variable.set VariableName=V NewValue=abc Modifier=smIncrement"),
              ElementsAre(u"W Value not incremented as it does not seem to be an integer",
                          u"I Variable V set to: abc", u"S Success"));
}

TEST_F(VariableActionThreads, DecipherWhatTheyHaveEnciphered) {
  EXPECT_NE(Set(u"NewValue=hush Modifier=smEncrypt"), Variant(u"hush"));
  const Text enciphered = ValueOf(u"V").ToText();
  // Compares with a direct call with a fixed algorithm and key: if the action changed either,
  // values enciphered before could no longer be read.
  EXPECT_EQ(enciphered,
            TCryptoUtils::EncryptStringWithKey(TCryptoAlgorithm::Blowfish, u"hush", u"hzw7rtk2nyps@ojcme9"));
  // The deciphered text is masked in the message, although V is a variant and not a password.
  // ValueOf still gives the real text.
  EXPECT_THAT(Messages(Concat(
                  {u"action.variable.set VariableName=V NewValue='", enciphered, u"' Modifier=smDecrypt"})),
              ElementsAre(u"I Decrypted value.", u"I Variable V set to: *****", u"S Success"));
  EXPECT_EQ(ValueOf(u"V"), Variant(u"hush"));
}

TEST_F(VariableActionThreads, SayWhyTheyFail) {
  // Name and value go into the message as they are, so an empty one leaves two blanks: the first
  // row has no name, the second no value.
  const std::pair<TextView, TextView> cases[] = {
      {u"action.variable.set NewValue=1", u"Unable to Set Variable :  to : 1 No Variable specified !"},
      {u"action.variable.set VariableName=Lost",
       u"Unable to Set Variable : Lost to :  Variable Lost no longer defined. !"},
      {u"action.variable.set VariableName=V NewValue=a ForceType=ftInteger",
       u"Unable to Set Variable : V to : a 'a' is not a valid integer value !"},
      {u"action.variable.append VariableName=Lost NewValue=a",
       u"Unable to Append to Variable : Lost to : a Variable Lost is not defined or in scope. !"},
      {u"action.variable.ifdefined", u"Variable Name is empty !"},
  };
  for (auto& [outline, said] : cases) EXPECT_EQ(Said(outline), said);
  // An environment variable can't have "=" in its name. Only the start of the message is compared,
  // so the reason behind it may differ.
  EXPECT_TRUE(Said(u"action.variable.define PMVariable='A=B' EnvironmentVariable=True DefaultValue=1")
                  .starts_with(u"Unable to set environment variable A=B"));  // and not as an error of ours
}

TEST_F(VariableActionThreads, SayThatAMacroIsNotSet) {
  Define(u"Macro", u"%Name%");
  // Define has just put the macro at the end of Variables; the flag must be set before the run
  // below uses it.
  Variables.back().IsMacro = true;
  EXPECT_THAT(Messages(u"action.variable.set VariableName=Macro NewValue=1"),
              ElementsAre(u"W Variable Macro is a macro, and keeps the value that its default makes."));
}

// Secrets are neither in a message nor in the title of the action.
TEST_F(VariableActionThreads, KeepSecrets) {
  // An integer, so that appending a text to it fails, and the error has a value it might quote.
  Define(u"Number", u"1", TVariableType::btInteger);
  // The outlines take the value along different ways: messages about what was set, failed
  // conversions that quote their input, titles, raised and caught errors, and arguments of
  // targets. A plain 1234 counts as well once it goes into a password. The last ones use texts
  // made from Pin: a part of it, a text around it, and a parameter that received it. Since a part
  // is secret too, each line is searched for 123 and not for the whole value.
  for (TextView outline : {
           u"action.variable.set VariableName=V NewValue=a%Pin%",
           u"action.variable.set VariableName=V NewValue=%Pin% Modifier=smTrim",
           u"action.variable.set VariableName=V NewValue=%Pin%x ForceType=ftInteger",
           u"action.variable.set VariableName=V NewValue=1234 ForceType=ftPassword",
           u"action.variable.set VariableName=Pin NewValue=1234",
           u"action.variable.set VariableName=Pin ApplyToExisting=True Modifier=smIncrement",
           u"action.variable.append VariableName=Pin NewValue=1234%",
           u"action.variable.append VariableName=Number NewValue=%Pin%x",
           u"action.variable.define PMVariable=New DefaultValue=1234 BasicType=btPassword",
           u"action.variable.define PMVariable=Pin DefaultValue=1234",
           u"action.variable.define PMVariable=New DefaultValue=%Pin% ExpandExpressionBeforeSetting=True",
           u"action.variable.define PMVariable=V DefaultValue=%Pin% ExpandExpressionBeforeSetting=True",
           u"action.switch SwitchValue=%Pin%\n  action.case CaseValue=%Pin%",
           u"action.raise ExceptionMessage=%Pin%",
           u"action.try\n  action.raise ExceptionMessage=%Pin%\n"
           u"action.catch ErrorActionVariableName=V\n  say %V%\naction.end",
           u"action.actionlist.run ActionListID=Called\n  target.argvalue VariableName=A Value=%Pin%x\n"
           u"target Called A:paInteger=1\n  say a",
           u"action.actionlist.run ActionListID=Called\n"
           u"  target.argvalue VariableName=A Value=%Pin%x OutVariableName=V\n"
           u"target Called A=1\n  say a",
           // what is made of one
           u"action.switch SwitchValue=%Pin.SubString(1,3)%",
           u"action.variable.set VariableName=V NewValue=<%Pin%>\naction.switch SwitchValue=%V%",
           u"action.variable.append VariableName=V NewValue=%Pin%\naction.raise ExceptionMessage=%V%",
           u"action.actionlist.run ActionListID=Called\n  target.argvalue VariableName=A Value=%Pin%\n"
           u"target Called A=1\n  action.switch SwitchValue=%A%",
       })
    for (const Text& line : Run(outline)) EXPECT_EQ(line.find(u"123"), Text::npos) << ToUtf8(line);
}

TEST_F(VariableActionThreads, AppendBehindWhatIsThere) {
  // Ends in a blank so that further properties can follow.
  const Text append = u"action.variable.append VariableName=Name NewValue=%V% ";
  // Both appends stand in one outline, as a second run would start from "x" again. The first puts
  // "old" right behind it; the second adds a line break and leaves %V% unexpanded.
  Messages(Concat({append, u"\n", append, u"Separator=sepCRLF ExpandVariables=False"}));
  EXPECT_EQ(ValueOf(u"Name"), Variant(u"xold\r\n%V%"));
  // A separator comes only between texts: the first append finds an empty variable and adds no
  // tab.
  Messages(u"action.variable.append TheVariable=Percent NewValue=a SeparateWithTAB=True\n"
           u"action.variable.append TheVariable=Percent NewValue=b SeparateWithTAB=True");
  EXPECT_EQ(ValueOf(u"Percent"), Variant(u"a\tb"));  // as old files have it
}

TEST_F(VariableActionThreads, AppendBesideABranchThatChangesTheText) {
  // Both branches work on this one variable at the same time, as letters and Letters are the same
  // name. Reading, changing and writing back must be one step: otherwise the upper-casing could
  // write back an older text and lose an append. Upper case keeps the length, so 300 characters
  // mean that none of the 300 appends, 0 to 299, was lost.
  Define(u"Letters", u"", TVariableType::btString);
  Said(u"action.group.parallel\n  action.forloop ToValue=299\n"
       u"    action.variable.append VariableName=Letters NewValue=x\n"
       u"  action.forloop ToValue=300\n"
       u"    action.variable.set VariableName=letters ApplyToExisting=True Modifier=smUpperCase");
  EXPECT_EQ(ValueOf(u"Letters").ToText().size(), 300u);
}

TEST_F(VariableActionThreads, ResetToTheDefault) {
  // Without a default an integer goes back to 0. Made shows that a default with a reference is
  // expanded at the reset, and Misspelt that an unknown name stays as text without its percent
  // signs.
  Define(u"Number", {}, TVariableType::btInteger);
  Define(u"Made", u"<%Name%>");
  Define(u"Misspelt", u"%Nam%/x");
  const std::pair<TextView, TextView> cases[] = {
      {u"V", u"old"}, {u"Number", u"0"}, {u"Made", u"<x>"}, {u"Misspelt", u"Nam/x"}};
  for (auto& [name, value] : cases) {
    // Sets another value first, so that the reset has something to undo.
    const Text reset = Concat({u"set ", name, u" 5\naction.variable.reset PMVariable=", name});
    EXPECT_EQ(Said(Concat({reset, u"\nsay %", name, u"%"})), value);
  }
  // One message is expected, and it must quote the misspelt name; its other words are left open.
  EXPECT_THAT(Messages(u"action.variable.reset PMVariable=Misspelt"),
              ElementsAre(testing::Truly([](const Text& line) { return line.find(u"\"Nam\"") != Text::npos; })));
  EXPECT_EQ(Said(u"action.variable.reset PMVariable=Lost"), u"Variable Lost is not defined or in scope. !");
}

// A later message would show what was set.
TEST_F(VariableActionThreads, ATextThatIsSetAsAPasswordIsHiddenFromThenOn) {
  // V was defined as a variant, so hiding can't depend on the type of the variable: it has to
  // follow the text that was set.
  EXPECT_EQ(Said(u"action.variable.set VariableName=V NewValue=hush ForceType=ftPassword\nsay %V%"), u"*****");
}

// A program may print what a password stands for before any action has used it.
TEST_F(VariableActionThreads, WhatAPasswordIsMadeOfIsHiddenFromTheStart) {
  // Source is no password itself, but Key is made from it, so its lines are secret before Key is
  // ever used. Each line is hidden by itself: "second line" is masked although the whole text
  // never appears, while "first" is only part of a line and stays.
  Define(u"Source", u"first line\r\nsecond line\r\n");
  Define(u"Key", u"<%Source%>", TVariableType::btPassword);
  EXPECT_EQ(Said(u"say second line\nsay first"), u"***** first");
}

TEST_F(VariableActionThreads, WordsBesideAPasswordStayReadable) {
  // After the first action V holds a secret. The word appended to it must not become one too, or
  // it would be masked wherever it appears later.
  EXPECT_EQ(Said(u"action.variable.set VariableName=V NewValue=<%Pin%>\n"
                 u"action.variable.append VariableName=V NewValue=release\nsay release"),
            u"release");
}

TEST_F(VariableActionThreads, AskWhetherThereIsAVariable) {
  // The name may hold a reference: %Name% gives x, and there is no variable x, so the second
  // question fails and its else branch says b. Invert turns the answer round, which lets the
  // missing Lost say c.
  EXPECT_EQ(Said(uR"(
action.variable.ifdefined PMVariable=V
  say a
action.variable.ifdefined PMVariable=%Name%
  say never
action.else
  say b
action.variable.ifdefined PMVariable=Lost Invert=True
  say c)"),
            u"a b c");
  EXPECT_EQ(Said(u"action.variable.ifdefined PMVariable=Lost FailIfNotDefined=True"),
            u"Failing because variable is not defined. !");
  // Invert turns the failure round as well: here it is the variable that exists that makes the
  // action fail.
  EXPECT_EQ(Said(u"action.variable.ifdefined PMVariable=V FailIfNotDefined=True Invert=True"),
            u"Failing because variable is already defined. !");
}

TEST_F(VariableActionThreads, DefineVariablesThatBeginAsOthersDo) {
  using enum TVariableType;
  for (const TVariableType type : {btInteger, btBoolean, btDateTime, btString}) {
    const Text name = EnumInfo::Of<TVariableType>().NameOf(int64_t(type));
    // One variable is defined in the project and one by the action, both without a default. They
    // must begin with the same value, whatever that is for the type.
    Define(u"Known" + name, {}, type);
    Text defined = Said(Concat({u"action.variable.define PMVariable=New BasicType=", name, u"\nsay <%New%>"}));
    Text known = Said(Concat({u"say <%Known", name, u"%>"}));
    // Five characters are the bracket and the four digits of the year.
    if (type == btDateTime) defined.resize(5), known.resize(5);  // the year: each begins at its own moment
    EXPECT_EQ(defined, known);
  }
}

TEST_F(VariableActionThreads, DefineVariablesOfTheProject) {
  // The name is expanded too, so New%Name% defines Newx. With ExpandExpressionBeforeSetting the
  // default is stored as "old" and not as a reference to V.
  EXPECT_THAT(Messages(uR"(
action.variable.define PMVariable=New%Name% DefaultValue=%V% ExpandExpressionBeforeSetting=True
say %Newx%)"),
              ElementsAre(u"S New project variable Newx defined.", u"S Default value : old", u"D old"));

  // Ends in a blank so that the cases below can add properties.
  const Text again =
      u"action.variable.define PMVariable=V DefaultValue=new SetOptionsIfDefined=True Persistent=True ";
  // A variable that exists gives only a warning, and its options are then set; those that the
  // outline leaves out are set to False.
  EXPECT_THAT(Messages(again), ElementsAre(u"W Warning: Variable V is already defined.",
                                           u"I Setting default to new", u"I Setting variable options...",
                                           u"I Setting Macro to False", u"I Setting Persistent to True",
                                           u"I Setting \"Make Available as Environment\" to False"));
  // V had no value of its own yet, so it follows the new default.
  EXPECT_EQ(ValueOf(u"V"), Variant(u"new"));
  EXPECT_TRUE(Project->GetVariables()->GetVariable(u"V")->GetIsPersistent());
  // Here V is set before the action runs, and a new default must not replace that value.
  Messages(u"set V own\n" + again);
  EXPECT_EQ(ValueOf(u"V"), Variant(u"own"));
  // The same situation, but this property turns the warning into a failure.
  EXPECT_EQ(Said(again + u"FailIfAlreadyDefined=True"), u"Error: Variable V is already defined. !");
  // Making the variable available to the environment must not bring back the default either.
  EXPECT_EQ(Said(Concat({u"set V own\n", again, u"EnvironmentVariable=True\nsay %V%"})), u"own");
}

}  // namespace
