#pragma once

#include "Core/Actions/Action.h"
#include "Forms/PropertyPage.h"

namespace Orvane {
class IniDocument;
}

namespace Orvane::Files {

enum class TIniValueType { vtString, vtBool, vtInteger };
inline void Describe(EnumBuilder<TIniValueType>& e) { e.Members(u"vtString vtBool vtInteger"); }

// The base of actions on a section of an ini file.
class TCustomIniFileAction : public TPMAction {
public:
  static void Describe(ClassBuilder<TCustomIniFileAction>& c);

protected:
  // A setting that is worked on next; the complaint is followed by how it is written.
  TExpanded ExpandFor(TextView complaint, const Text& setting);
  TExpanded ExpandIniFile(TextView complaint);
  TExpanded ExpandSection(TextView complaint) { return ExpandName(complaint, FSection, u"Section Name"); }
  TExpanded ExpandValueName(TextView complaint, const Text& name) {
    return ExpandName(complaint, name, u"Value Name");
  }

  Text FIniFile, FSection;

private:
  TExpanded ExpandName(TextView complaint, const Text& setting, TextView what);
};
// The further lines of a value are neither read nor replaced.
void WarnOfLinesBelow(TPMAction& action, const IniDocument& ini, TextView section, const TExpanded& name);

class TReadIniFileAction : public TCustomIniFileAction {
public:
  static void Describe(ClassBuilder<TReadIniFileAction>& c);
  bool Execute() override;

private:
  void SetValueType(TIniValueType value);
  void TellMissing(const TExpanded& file);
  void CheckDefault(const TExpanded& fallback) const;
  void WarnOfUnreadValue(const IniDocument& ini, const Text& section, const Text& name);
  TExpanded ReadText(const IniDocument& ini, const Text& section, const Text& name,
                     const TExpanded& fallback) const;

  Text FValueName, FDefaultValue;
  TIniValueType FValueType = TIniValueType::vtString;
  TVariableName FVariableName;
  bool FExpandVariablesInValue = false;
};
void ReadIniFilePage(PageBuilder& p);

class TWriteIniFileAction : public TCustomIniFileAction {
public:
  static void Describe(ClassBuilder<TWriteIniFileAction>& c);
  bool Execute() override;

private:
  Text WrittenForm(const TExpanded& value) const;

  Text FValueName, FNewValue;
  TIniValueType FValueType = TIniValueType::vtString;
  bool FAllowCreate = false, FDeleteIfBlank = false;
};
void WriteIniFilePage(PageBuilder& p);

class TEraseIniFileSectionAction : public TCustomIniFileAction {
public:
  static void Describe(ClassBuilder<TEraseIniFileSectionAction>& c);
  bool Execute() override;
};
void EraseIniFileSectionPage(PageBuilder& p);

void RegisterIniFileEditors();
TControl& IniFileEdit(PageBuilder& p, TextView property, TextView caption = {});

}  // namespace Orvane::Files
