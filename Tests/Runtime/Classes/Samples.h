#pragma once

#include "Runtime/ClassInfo.h"

// Small classes with every kind of property that the engine's classes have.
namespace Samples {

using namespace Orvane;

enum class TLevel { lvLow, lvHigh, lvHighest };
inline void Describe(EnumBuilder<TLevel>& e) { e.Members(u"lvLow lvHigh lvHighest"); }

struct TVariableName : Text {
  using Text::Text;
};

struct TLimits : TObject {
  static void Describe(ClassBuilder<TLimits>& c) { c.Published(u"Limit", &TLimits::FLimit).Default(); }
  int32_t FLimit = 3;
};

struct TRule {
  Text Name;
  bool IsOn = true;
};

struct TAction : TObject {
  static void Describe(ClassBuilder<TAction>& c) {
    c.StoredAs(u"taction").Title(u"Action").HelpPage(12).Captions({u"Title"});
    c.Published(u"Title", &TAction::FTitle);
    c.Published(u"Enabled", &TAction::FEnabled).Default();
    c.Published(u"LogToVariable", &TAction::FLogToVariable).Default();
  }
  Text FTitle;
  bool FEnabled = true;
  bool FLogToVariable = false;
};

struct TCopyAction : TAction {
  static void Describe(ClassBuilder<TCopyAction>& c) {
    c.Base<TAction>().StoredAs(u"action.copy").Title(u"Copy").OldPropertyName(u"From", u"Source");
    c.Inherited(u"LogToVariable").NotStored();
    c.Captions({u"[Copy]", u"Source=From"}).Hide({u"LogToVariable"});
    c.Published(u"Source", &TCopyAction::FSource);
    c.Published(u"Files", &TCopyAction::FFiles);
    c.Published(u"Level", &TCopyAction::FLevel).Default();
    c.Published(u"Levels", &TCopyAction::FLevels).Default();
    c.Published(u"Variable", &TCopyAction::FVariable);
    c.Published(u"bytes", &TCopyAction::FBytes);
    c.Published(u"Mark", &TCopyAction::FMark).Default();
    c.Published(u"Ratio", &TCopyAction::FRatio);
    c.Published(u"Due", &TCopyAction::FDue);
    c.Published(u"Retries", &TCopyAction::GetRetries, &TCopyAction::SetRetries).Default();
    c.Published(u"Password", &TCopyAction::FPassword).Encrypted(u"key");
    c.Published(u"Target", &TCopyAction::FTarget).StoredIf(&TCopyAction::HasTarget);
    c.PropertiesOf(&TCopyAction::FLimits);
    c.Published(u"Strict", &TCopyAction::FRule, &TRule::IsOn).Default();
    c.Published(u"SecondRule", &TCopyAction::FRules, 1, &TRule::Name);
    c.Public(u"Total", &TCopyAction::GetRetries);
    c.Computed<Text>(
         u"Upper", [](const TCopyAction& a) { return UpperCase(a.FTitle); },
         [](TCopyAction& a, Text v) { a.FTitle = v; })
        .NotStored();
    c.Method(u"Sum", &TCopyAction::Sum).Method(u"Reset", &TCopyAction::Reset);
  }
  int32_t GetRetries() const { return FRetries; }
  void SetRetries(int32_t value) { FRetries = value < 0 ? 0 : value; }
  bool HasTarget() const { return FRetries > 0; }
  int64_t Sum(int32_t a, const Text& b) const { return a + int64_t(b.size()); }
  void Reset() { FRetries = 0; }

  Text FSource = u"*.*", FPassword, FTarget = u"t";
  TStrings FFiles;
  TLevel FLevel = TLevel::lvHigh;
  TSet<TLevel> FLevels;
  TVariableName FVariable;
  int64_t FBytes = 0;
  char16_t FMark = u'x';
  double FRatio = 0;
  TDateTime FDue;
  TLimits FLimits;
  TRule FRule;
  std::array<TRule, 2> FRules;

private:
  int32_t FRetries = 0;
};

}  // namespace Samples
