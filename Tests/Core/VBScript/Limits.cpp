#include "ScriptHost.h"

#include <gtest/gtest.h>

#include <random>
#include <thread>

namespace Orvane {
namespace {

TEST(VBScriptLimits, EndRunawayScripts) {
  struct {
    TextView Text, Error;
  } cases[] = {
      {u"s = \"x\"\nDo\ns = s & s\nLoop", u"3: Out of memory"},
      {u"Do\ns = s & \"0123456789\"\nLoop", u"2: Out of memory"},
      {u"s = String(2000000000, \"x\")", u"1: Out of memory"},
      {u"s = Space(100000)\ns = Replace(s, \" \", s)", u"2: Out of memory"},
      {u"ReDim a(2000000000)", u"1: Out of memory"},
      {u"ReDim a(2000000000, 2000000000, 2000000000)", u"1: Out of memory"},
      {u"Sub A\nA\nEnd Sub\nA", u"2: Out of stack space"},
  };
  ScriptHost host;
  host.Script = NewVBScript(*host.Names, {.Memory = 10'000'000});
  for (auto& [text, error] : cases) {
    EXPECT_EQ(ToUtf8(error), ToUtf8(host.ErrorOfScript([&] { return host.Run(text); })));
    host.Script->Reset();
  }
  EXPECT_EQ(u"1", host.Run(u"Function Main\nMain = Len(Space(1)) : x = Space(4000000)\nEnd Function"));
}

TEST(VBScriptLimits, HoldForWhatIsNested) {
  ScriptHost host;
  auto repeat = [](TextView part, int count) {
    Text text;
    while (count-- > 0) text += part;
    return text;
  };
  auto check = [&](const Text& text) { return ErrorOf([&] { host.Script->CheckSyntax(text); }); };
  EXPECT_EQ(u"Nested too deeply", check(u"x = " + repeat(u"(", 100'000)));
  EXPECT_EQ(u"Nested too deeply", check(u"x = " + repeat(u"Not ", 100'000)));
  EXPECT_EQ(u"Nested too deeply", check(repeat(u"If x Then\n", 100'000)));
  EXPECT_EQ(u"The expression is too long", check(u"x = 1" + repeat(u"+1", 100'000)));
  EXPECT_EQ(u"The expression is too long", check(u"x" + repeat(u".x", 100'000)));
  EXPECT_EQ(u"100001",
            host.Run(u"Function Main\nMain = Len(\"a\"" + repeat(u"& \"a\"", 100'000) + u")\nEnd Function"));
  // Arrays in arrays, which have to be given back too.
  EXPECT_EQ(u"Empty", host.Run(u"For i = 1 To 200000\na = Array(a)\nNext\na = 0"));
}

TEST(VBScriptThreads, AreInterruptedFromOthers) {
  for (TextView text : {u"Do\nLoop", u"On Error Resume Next\nWhile True\nx = 1 / 0\nWend",
                        u"Sub A\nEnd Sub\nFor i = 0 To 1 Step 0\nA\nNext",
                        u"On Error Resume Next\nDo\nDo\nB\nLoop\nLoop\nSub B\nOn Error Resume Next\nFor i = 0 To "
                        u"1 Step 0\nNext\nEnd Sub"}) {
    ScriptHost host;
    std::thread other([&] {
      std::this_thread::sleep_for(std::chrono::milliseconds(20));
      host.Script->Interrupt();
    });
    EXPECT_EQ(u"Script execution interrupted.",
              ErrorOf<EScriptInterrupted>([&] { host.Script->Run(text, u"", {}); }));
    other.join();
    // The interruption holds until Reset, so that it is never lost between two runs.
    EXPECT_THROW(host.Script->Evaluate(u"1"), EScriptInterrupted);
    host.Script->Reset();
    EXPECT_EQ(Variant(int16_t(1)), host.Script->Evaluate(u"1"));
  }
}

// Programs with parts exchanged, doubled and lost: each either runs or says what is wrong.
TEST(VBScriptThreads, SurviveBrokenPrograms) {
  constexpr TextView sample = uR"vbs(Option Explicit
Dim a(3), b, c()
Const K = 5
Function F(ByRef x, ByVal y)
  x = x + y : F = x & y
End Function
On Error Resume Next
For b = 1 To K Step 2
  a(b) = F(a(b), b) & "t"
  If a(b) > 3 Then Exit For Else b = b + 1
Next
ReDim Preserve c(2, 1)
c(1, 1) = Array(a, "x")
Select Case b
  Case 1, "2"
    b = Null
  Case Else
    b = Split("a,b", ",")
End Select
Do While b < 9
  b = b ^ 2 Mod 7 + &HF - #2026-01-01#
Loop
With WScript
  .Name = Left(.Name, 2)
  Tell .Lines(0), Files(1)
End With
For Each b In c
  Erase a
Next
Err.Raise 5
Set b = GetRef("F")
Tell b(1, 2)
Class C
  Public p, q(2)
  Private Sub Class_Initialize
    Set p = Me : q(1) = 2
  End Sub
  Public Default Property Get V(i)
    V = q(i)
  End Property
  Property Let V(i, x)
    q(i) = x
  End Property
  Function G(ByRef z)
    z = V(1) : G = p.V(1)
  End Function
End Class
Set b = New C
b.V(1) = b.G(a(0)) : Tell b(1), Eval("b(0)")
Execute "b.q(0) = a"
)vbs";
  std::vector<TextView> parts;
  for (size_t from = 0, end; from < sample.size(); from = end) {
    end = from + 1;
    while (end < sample.size() && IsDigit(sample[from]) == IsDigit(sample[end]) && LowerAscii(sample[end]) >= u'a')
      end++;
    parts.push_back(sample.substr(from, end - from));
  }
  std::mt19937 random(7);
  ScriptHost host;
  host.Script->CheckSyntax(sample);
  host.Script = NewVBScript(*host.Names, {.Memory = 1'000'000});
  std::atomic<int> round = 0;
  std::jthread watch([&](std::stop_token stop) {
    for (int last = -1; !stop.stop_requested(); std::this_thread::sleep_for(std::chrono::milliseconds(5)))
      if (std::exchange(last, round.load()) == round) host.Script->Interrupt();
  });
  for (; round < 3000; round++) {
    auto changed = parts;
    for (unsigned i = random() % 4 + 1; i > 0; i--) {
      TextView& part = changed[random() % changed.size()];
      part = random() % 3 == 0 ? TextView() : parts[random() % parts.size()];
    }
    Text text;
    for (TextView part : changed) text += part;
    host.ErrorOfScript([&] { return host.Run(text); });
    host.Script->Reset();
  }
}

}  // namespace
}  // namespace Orvane
