/*
 * Checks how texts with references such as %Name% and $(Name) are cut into tokens and parsed into
 * trees. Most cases are rows of a table: Parse runs the parser over KnownNames, and Show writes
 * the nodes as short text, so that a row compares strings instead of nodes. The other tests keep
 * the parser's own result to look at error positions, the limit of nesting, descriptors and
 * searches in the tree.
 */
#include "Core/VarLens/Parser.h"
#include "KnownNames.h"
#include "Support.h"

#include <gmock/gmock.h>

using namespace Orvane;
using NodeType = TVarLensASTNodeType;

namespace {

// A tree in short: "4-10 var Name", "obj Obj.Method('a'|var Name)". "?": no such variable; "!": its value
// isn't expanded; "~": the reference is invalid.
Text Show(const TVarLensASTNodeBase& node) {
  // The children are shown first because the forms below only join them, each with a sign of its
  // own: "." between the parts of a reference, "|" between arguments, "+" between the pieces of
  // one argument.
  std::vector<Text> children;
  for (auto& child : node.GetChildNodes()) children.push_back(Show(*child));
  Text marks = node.GetIsInvalid() ? u"~" : u"";
  switch (node.GetNodeType()) {
    case NodeType::Literal: return u"'" + static_cast<const TLiteralNode&>(node).GetStringLiteral() + u"'";
    case NodeType::Escaped: return u"escape " + static_cast<const TEscapedNode&>(node).GetUnEscapedValue();
    case NodeType::Parameter: return Join(children, u"+");
    case NodeType::FunctionExpression:
      return Concat({static_cast<const TNameNode&>(node).GetName(), u"(", Join(children, u"|"), u")"});
    case NodeType::ObjectExpression: return Concat({u"obj", marks, u" ", Join(children, u".")});
    case NodeType::VariableExpression: {
      auto& variable = static_cast<const TVariableExpressionNode&>(node);
      // The marks gather in a fixed order, "~", "?", "!", so an invalid reference to an unknown
      // variable reads "var~?".
      if (!variable.GetDescriptor()) marks += u"?";
      if (!variable.GetExpandExpression()) marks += u"!";
      return Concat({u"var", marks, u" ", Join(children, u".")});
    }
    // The cast is unchecked: a node type that isn't derived from TNameNode needs a case of its own
    // above.
    default: return static_cast<const TNameNode&>(node).GetName();
  }
}

struct Parsed {
  Text Tree;
  Text Errors;
};

// Makes new names and a new parser for each text, so no row of a table sees the state that another
// one left.
Parsed Parse(TextView text, const TVarLensParserOptions& options = {}) {
  KnownNames names;
  auto result = TVarLensParser(names, options).Parse(text);
  // Each state pushed for a nested reference must have been popped again, also when parsing ended
  // in an error.
  EXPECT_EQ(names.StackSize(), 0u);
  std::vector<Text> nodes, errors;
  for (auto& node : result.AST->GetChildNodes()) {
    TTextRange range = node->GetTextRange();
    // Offsets count from 1 and the end lies just behind the last character: in "Hi %Name%!" the
    // reference fills the characters 4 to 9 and shows as 4-10.
    nodes.push_back(IntToText(range.StartOffset) + u"-" + IntToText(range.EndOffset) + u" " + Show(*node));
  }
  // Each description must begin with this, so it is checked here once and cut off, and the tables
  // needn't repeat it.
  constexpr TextView prefix = u"[Expression Error]: ";
  for (auto& error : result.Errors) {
    EXPECT_TRUE(StartsText(error.ErrorDescription, prefix));
    errors.push_back(error.ErrorDescription.substr(prefix.size()));
  }
  return {Join(nodes, u"; "), Join(errors, u" / ")};
}

}  // namespace

TEST(VarLensLexer, CutsTextAtItsOwnCharacters) {
  // An exclamation mark is a token only where a token begins: "!x!" gives "!" and "x!", while
  // "a!b" stays whole. Blanks and tabs run together, CRLF is one token, and a CR without its LF is
  // a token too.
  struct { TextView text; std::vector<TextView> tokens; } cases[] = {
      {u"Hello %Name%!", {u"Hello", u" ", u"%", u"Name", u"%", u"!"}},
      {u"a!b", {u"a!b"}},
      {u"!x!", {u"!", u"x!"}},
      {u"C:\\dir", {u"C:", u"\\", u"dir"}},
      {u"\t  \r\n\r\r\nx", {u"\t  ", u"\r\n", u"\r", u"\r\n", u"x"}},
      {u"é漢,'\"[]().$", {u"é漢", u",", u"'", u"\"", u"[", u"]", u"(", u")", u".", u"$"}},
  };
  for (auto& [text, expected] : cases) {
    TTextReader reader(text);
    TVarLensLexer lexer(reader);
    std::vector<TextView> tokens;
    // The end token only stops the loop and is not in the expected lists.
    for (auto token = lexer.Next(); !token.IsTokenKind(TTokenKind::tkEOF); token = lexer.Next())
      tokens.push_back(token.GetText());
    EXPECT_EQ(tokens, expected) << ToUtf8(text);
  }
}

TEST(VarLensParser, ReadsReferences) {
  // Text outside of references makes no node; inside arguments it becomes literals. The longest
  // dotted name wins over a method, so Name.ToUpper.Long is one variable. Two dollars are an
  // escape only before a bracket: in $$$(Name) the first two stay text and the reference begins at
  // the third. Square and round brackets around arguments mean the same, blanks around an argument
  // are dropped, and a method without arguments shows as "()".
  struct { TextView text, tree; } cases[] = {
      {u"", u""},
      {u"plain (text) for $5", u""},
      // escapes
      {u"100%% of %%Name%%", u"4-6 escape %; 10-12 escape %; 16-18 escape %"},
      {u"$$(Name) $$Name $$$(Name)", u"1-4 escape $(; 19-26 var Name"},
      // variables
      {u"Hi %Name%!", u"4-10 var Name"},
      {u"$(Name)%!Name%$(!Name)", u"1-8 var Name; 8-15 var! Name; 15-23 var! Name"},
      {u"%Foo(x86)%$(Foo(x86))", u"1-11 var Foo(x86); 11-22 var Foo(x86)"},
      {u"$(Prop)", u"1-8 var Prop"},  // named like a member of its own value
      {u"%Build.Date.Day%", u"1-17 var Build.Date.Day"},
      {u"%Name.Method[1].ToUpper%", u"1-25 var Name.Method('1').ToUpper()"},
      {u"%Name.ToUpper.Long%", u"1-20 var Name.ToUpper.Long"},  // though Name has a method ToUpper
      // namespaces
      {u"$(Project.Name)", u"1-16 var Project.Name"},
      {u"%Project.Dotted.Var.ToUpper%", u"1-29 var Project.Dotted.Var.ToUpper()"},
      {u"%Project.Foo(x86)%", u"1-19 var Project.Foo(x86)"},
      // objects
      {u"%Obj%", u"1-6 obj Obj"},
      {u"%Obj.Prop.Method(1, 'a b', %Name%)%", u"1-36 obj Obj.Prop.Method('1'|'a b'|var Name)"},
      {u"%Obj.Set.ToUpper%", u"1-18 obj Obj.Set.ToUpper()"},  // the member, not the object of that name
      // arguments
      {u"$(Obj.Method( x%Name%$5%%\"q\" ,$$))",
       u"1-35 obj Obj.Method('x'+var Name+'$'+'5'+escape %+'q'|'$$')"},
      {u"%Obj.Method['it\\'s \\\\ 5%']%", u"1-28 obj Obj.Method('it's \\ 5%')"},
      {u"$(Obj.Method($(Project.Name)).Prop)", u"1-36 obj Obj.Method(var Project.Name).Prop"},
  };
  for (auto& [text, tree] : cases) {
    auto parsed = Parse(text);
    EXPECT_EQ(ToUtf8(parsed.Tree), ToUtf8(tree)) << ToUtf8(text);
    EXPECT_EQ(ToUtf8(parsed.Errors), "") << ToUtf8(text);
  }
}

TEST(VarLensParser, StopsAtTheFirstReferenceThatCantBeRead) {
  // The sign ‸ shows where in the text the error was found. The reference that failed stays in the
  // tree with its marks, and its range still reaches its closing sign: "%Name x% y" gives 1-9.
  // Nothing behind it is read, so the known Name after %Nope% makes no node. Name.Prop fails
  // although the descriptor has a member Prop, because that one is an object and not a method. At
  // the end of the text each open level adds an error: "$(Obj.Method[" lacks "]", "." and ")".
  struct { TextView text, tree, errors;
  } cases[] = {
      // unknown names
      {u"%Nope% and %Name%", u"1-7 var? Nope",
       u"Variable\\Object \"Nope\" does not exist! [%Nope‸% and %Name%]"},
      {u"$(Nope)$(Name)", u"1-8 var? Nope", u"Variable\\Object \"Nope\" does not exist! [$(Nope‸)$(Name)]"},
      {u"%Name.Prop% x", u"1-12 var? Name.Prop",
       u"Variable\\Object \"Name.Prop\" does not exist! [%Name.Prop‸% x]"},
      {u"%Name.ToUpper.No%", u"1-18 var~ Name.ToUpper()",
       u"Variable\\Object \"Name.ToUpper.No\" does not exist! [%Name.ToUpper.No‸%]"},
      {u"%Project.Inner%", u"1-16 var? Project.Inner",
       u"Variable\\Object \"Inner\" does not exist! [%Project.Inner‸%]"},
      {u"%Project.No.Inner%", u"1-19 var? Project.No.Inner",
       u"Variable\\Object \"No.Inner\" does not exist! [%Project.No.Inner‸%]"},
      {u"%Obj.No% %Name%", u"1-9 obj~ Obj", u"Property \"No\" does not exist! [%Obj.‸No% %Name%]"},
      // no reference at all
      {u"100%", u"", u"Empty Variable Reference. [100‸%]"},
      {u"50% done, %Name%", u"", u"Variable\\Object \" \" does not exist! [50%‸ done, %Name%]"},
      {u"$()", u"", u"Variable\\Object \")\" does not exist! [$(‸)]"},
      // something else than the rest of a reference
      {u"%Name x% y", u"1-9 var~ Name", u"Expected . or % but got \" \". [%Name‸ x% y]"},
      {u"$(Na\r\nme)", u"1-10 var~? Na", u"Expected . or ) but got \"CRLF\". [$(Na‸\r\nme)]"},
      {u"%Name)%", u"1-8 var~? Name", u"Expected . or % but got \")\". [%Name‸)%]"},
      {u"%Name.%", u"1-8 var~ Name", u"Property \"%\" does not exist! [%Name.‸%]"},
      {u"%Name.a..b%", u"1-12 var~ Name", u"Expected text but got [.] [%Name.a.‸.b%]"},
      {u"%Project% x", u"1-10 var~? Project", u"Expected . but got \"%\". [%Project‸% x]"},
      {u"%Obj.Prop x%", u"1-13 obj~ Obj.Prop", u"Expected . but got \" \". [%Obj.Prop‸ x%]"},
      // in arguments
      {u"%Obj.Method(1 2)%", u"1-18 obj~ Obj.Method('1')",
       u"Expected , or ) but got \"2\". [%Obj.Method(1 ‸2)%]"},
      {u"%Obj.Method(1.5)%", u"1-18 obj~ Obj.Method('1')",
       u"Variable\\Object \".\" does not exist! [%Obj.Method(1‸.5)%]"},
      {u"%Obj.Method('a\\b')%", u"1-20 obj~ Obj.Method()",
       u"Unexpected escape character [\\] [%Obj.Method('a‸\\b')%]"},
      {u"%Obj.Method('a\n')%", u"1-19 obj~ Obj.Method()", u"Unexpected line ending. [%Obj.Method('a‸\n')%]"},
      {u"%Obj.Method(%No%)% x", u"1-19 obj~ Obj.Method(var? No)",
       u"Variable\\Object \"No\" does not exist! [%Obj.Method(%No‸%)% x]"},
      // at the end of the text, all that is missing is told
      {u"%Name", u"1-6 var~ Name",
       u"Expected . or % but got \"EOF\". [%Name‸] / Expected % or . or ( but got \"EOF\". [%Name‸]"},
      {u"$(Name", u"1-7 var~ Name",
       u"Expected . or ) but got \"EOF\". [$(Name‸] / Expected ) but got \"EOF\". [$(Name‸]"},
      {u"$(Obj.Method[", u"1-14 obj~ Obj.Method()",
       u"Expected ] but got \"EOF\". [$(Obj.Method[‸] / Expected . but got \"EOF\". [$(Obj.Method[‸] / "
       u"Expected ) but got \"EOF\". [$(Obj.Method[‸]"},
  };
  for (auto& [text, tree, errors] : cases) {
    auto parsed = Parse(text);
    EXPECT_EQ(ToUtf8(parsed.Tree), ToUtf8(tree)) << ToUtf8(text);
    EXPECT_EQ(ToUtf8(parsed.Errors), ToUtf8(errors)) << ToUtf8(text);
  }
}

TEST(VarLensParser, ErrorsKnowTheirPlace) {
  KnownNames names;
  auto result = TVarLensParser(names).Parse(u"a\r\n%Nope%");
  // Stops the test here if there is no error, as the first one is read below.
  ASSERT_EQ(result.Errors.size(), 1u);
  EXPECT_EQ(result.Errors[0].Type, TVarLensParserErrorType::UnknownVariableOrObject);
  EXPECT_EQ(result.Errors[0].TextPositionRange.ToString(),
            (TTextPositionRange{{5, 2, 2}, {9, 2, 6}}.ToString()));
}

TEST(VarLensParser, IgnoredFormsAreTextExceptInArguments) {
  // The lone "5%" would be an error otherwise; with the form ignored it is text like the rest.
  EXPECT_EQ(Parse(u"%Name% 5% $(Name)", {.IgnorePercentExpressions = true}).Tree, u"11-18 var Name");
  // The escape goes with its form: "$$(" makes no node here.
  EXPECT_EQ(Parse(u"$(Name) $$( %Name%", {.IgnoreDollarExpressions = true}).Tree, u"13-19 var Name");
  EXPECT_EQ(Parse(u"$(Obj.Method(%Name%))", {.IgnorePercentExpressions = true}).Tree,
            u"1-22 obj Obj.Method(var Name)");
}

TEST(VarLensParser, HostileNestingIsAnError) {
  Text text;
  // No level is ever closed. A parser that calls itself for each level would run out of stack at
  // this depth, so the limit has to come first and be reported as an error.
  for (int i = 0; i < 100'000; i++) text += u"$(Obj.Method(";
  KnownNames names;
  auto result = TVarLensParser(names).Parse(text);
  ASSERT_TRUE(result.HasErrors());
  // Only the first error is compared, as the levels left open may add others.
  EXPECT_EQ(result.Errors[0].Type, TVarLensParserErrorType::NestedTooDeeply);
}

TEST(VarLensParser, EnvironmentVariablesOfTheNamespaceStandForTheirDefault) {
  // A descriptor from KnownNames starts with the flag off, so true can only have been set while
  // parsing. Foo(x86) and a.b show that this also holds for names with brackets and dots.
  struct { TextView text; bool usesDefault; } cases[] = {
      {u"%Environment.PATH%", true}, {u"$(Environment.Foo(x86))", true}, {u"$(Environment.a.b)", true},
      {u"$(Project.Name)", false},   {u"%Name%", false},
  };
  for (auto& [text, usesDefault] : cases) {
    KnownNames names;
    auto result = TVarLensParser(names).Parse(text);
    // The cast relies on each text being a single reference to a variable that exists; the
    // descriptor would be null for an unknown one.
    auto& variable = static_cast<TVariableExpressionNode&>(*result.AST->GetChildNodes().at(0));
    EXPECT_EQ(variable.GetDescriptor()->GetUseDefault(), usesDefault) << ToUtf8(text);
  }
}

TEST(VarLensTree, FindsAndShowsNodes) {
  KnownNames names;
  // Name has the range 3-9 and Nope 9-15, so offset 9 touches both, and the first is found. Offset
  // 1 lies in plain text, which has no node. The recursive search goes down to the innermost node,
  // here the name within the expression.
  auto result = TVarLensParser(names).Parse(u"ab%Name%%Nope%");
  TSourceASTNode& source = *result.AST;
  EXPECT_EQ(source.FindNodeRecursive(5)->ToString(), u"VariableName");
  // The scope is Project because KnownNames gives it to whatever isn't found in Environment.
  EXPECT_EQ(source.FindDescendant(5, NodeType::VariableExpression)->GetDisplayText(),
            u"Variable : Name Scope    : Project");
  EXPECT_EQ(source.FindNode(9)->ToString(), u"VariableExpression \"Name\"");  // the end still belongs to it
  // Nope was not resolved, and its node shows an empty name.
  EXPECT_EQ(source.FindNode(10)->ToString(), u"VariableExpression \"\"");
  EXPECT_EQ(source.FindNodeRecursive(5)->FindAncestor(NodeType::Source), &source);
  EXPECT_EQ(source.FindNode(1), nullptr);
  // Plain text at the top has no node, so a literal is refused there.
  EXPECT_EQ(ErrorOf<EArgumentException>([&] { source.Add<TLiteralNode>({}, u"x"); }),
            u"Only variable, object, or escapes can be added to the source node.");
}
