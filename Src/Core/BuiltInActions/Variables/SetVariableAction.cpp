#include "Core/BuiltInActions/Variables/SetVariableAction.h"

#include "Core/Variables/VariableNamespace.h"
#include "Core/Variables/VariableReference.h"
#include "Runtime/Numbers.h"

namespace Orvane {
namespace {

constexpr TextView ForceTypeNames[] = {u"Default", u"String",   u"Integer", u"Float",
                                       u"Boolean", u"DateTime", u"Password"};

}  // namespace

TextView GetForceTypeName(TPMSetVariableForceType value) { return ForceTypeNames[size_t(value)]; }

void TSetVariableAction::Describe(ClassBuilder<TSetVariableAction>& c) {
  c.Base<TPMAction>().StoredAs(u"action.variable.set").Title(u"Set Variable");
  c.HelpPage(510, u"Plugins\\SetVariable.html");
  c.Keywords(u"Assign Modify Encrypt Decrypt Trim Quote Increment Decrement Lowercase Uppercase Blowfish");
  c.Published(u"NewValue", &TSetVariableAction::FNewValue).StoredIf(&TSetVariableAction::IsOpen);
  c.Published(u"Token", &TSetVariableAction::GetToken, &TSetVariableAction::SetToken)
      .StoredIf(&TSetVariableAction::IsSecret);
  c.Published(u"VariableName", &TSetVariableAction::FVariableName);
  c.Published(u"Modifier", &TSetVariableAction::FModifier).Default();
  c.Published(u"ApplyToExisting", &TSetVariableAction::FApplyToExisting).Default();
  c.Published(u"ForceType", &TSetVariableAction::FForceType).Default();
  c.Published(u"DoExpandExpression", &TSetVariableAction::FDoExpandExpression).Default();
  c.Captions({u"[Variable]", u"NewValue=New Value", u"VariableName=Variable Name", u"Modifier",
              u"ApplyToExisting=Apply To Existing", u"ForceType=Force Type",
              u"DoExpandExpression=Expand Expression"});
  c.Help({u"VariableName=The name of the variable to set",
          u"NewValue=The new value to set the variable to, this may include variables (e.g "
          u"%PROJECTDIR%\\test ",
          u"Modifier=Modifiers can change the value in some way - for example the Trim modifier will remove "
          u"white space from the variable on both the left and right hand side before setting the value",
          u"ApplyToExisting=The modifier is applied to the current value of the variable, rather than using "
          u"the New Value",
          u"ForceType=Use this to force Pellmar to set the variable as a specific type (eg. Integer, "
          u"Boolean).  Use this when the variable is going to be used in a script or the condition property "
          u"of an action",
          u"DoExpandExpression=Variables in the New Value field will be expanded if this option is checked"});
  c.Hide({u"Token"});
}

bool TSetVariableAction::IsSecret() const {
  return FForceType == TPMSetVariableForceType::ftPassword ||
         GetVariableType(FVariableName) == TVariableType::btPassword;
}

Text TSetVariableAction::GetFormattedDescription() const {
  const TextView modifier = GetVariableModifiers()[size_t(FModifier)].Name;
  if (!FApplyToExisting)
    return Concat({GetActionName(), u" ", FVariableName, u" to ", modifier, u"[ ",
                   IsSecret() ? cHiddenSecret : FNewValue, u" ]"});
  if (!modifier.empty())
    return Concat({GetActionName(), u" [ ", modifier, u" variable ", FVariableName, u" ]"});
  return Concat({u"Force variable ", FVariableName, u" to a ", GetForceTypeName(FForceType)});
}

void TSetVariableAction::TellMistakes(const TTellMistake& tell) const {
  TPMAction::TellMistakes(tell);
  const bool isModified = FModifier != TPMSetVariableModifier::smNone;
  if (isModified && !FApplyToExisting && FNewValue.empty())
    tell(u"Modifier changes NewValue, which is empty. For the value of the variable, set ApplyToExisting");
  if (!isModified && FApplyToExisting && !FNewValue.empty())
    tell(u"NewValue does nothing while ApplyToExisting is True");
}

// ---- The work ----

bool TSetVariableAction::Execute() {
  try {
    Assign();
    return true;
  } catch (const std::exception& error) {
    LogError(u"Unable to Set Variable : ", FVariableName, u" to : ", IsSecret() ? cHiddenSecret : FNewValue);
    Fail(MessageOf(error));
  }
}

void TSetVariableAction::Assign() {
  if (FVariableName.empty()) Fail(u"No Variable specified");
  const auto variables = GetVariableNameSpace();
  const auto variable = variables ? variables->ResolveVariable(FVariableName) : nullptr;
  if (!variable) Fail(u"Variable ", FVariableName, u" no longer defined.");
  if (variable->GetIsMacro())
    return LogWarning(u"Variable ", FVariableName, u" is a macro, and keeps the value that its default makes.");
  if (TryCopyDate()) return;
  TExpanded text = GetSource();
  try {
    Modify(text);
    if (IsSecret()) {
      text.Masked = cHiddenSecret;
      TSecretsInSight::Add(text.Value);
    }
    SetVariable(FVariableName, Convert(text.Value), text.Traits());
  } catch (const std::exception& error) {
    Fail(MessageOf(error, text.IsSecret() || IsSecret()));
  }
  LogNewValue(text.Shown());
  LogSuccess(u"Success");
}

// As a text, a date would depend on how it is formatted.
bool TSetVariableAction::TryCopyDate() {
  if (FApplyToExisting || !FDoExpandExpression || FForceType != TPMSetVariableForceType::ftDateTime)
    return false;
  const Text source = GetReferredVariable(FNewValue);
  const Variant value = GetVariableValue(source);
  if (value.Type() != VariantType::Date) return false;
  SetVariable(FVariableName, value);
  LogNewValue(GetVariableAsString(source));
  return true;
}

TExpanded TSetVariableAction::GetSource() const {
  if (!FApplyToExisting && !FDoExpandExpression) return TExpanded(FNewValue);
  const Text expression = FApplyToExisting ? Concat({u"%", FVariableName, u"%"}) : FNewValue;
  const Text referred = FApplyToExisting ? Text() : GetReferredVariable(expression);
  if (!IsVariableDefined(referred)) return ExpandText(expression);
  // Nothing in the text of a variable that is merely copied is a reference.
  return {GetVariableAsString(referred), GetVariableTraits(referred)};
}

void TSetVariableAction::Modify(TExpanded& text) {
  if (FModifier == TPMSetVariableModifier::smNone) return;
  const TVariableModifier& modifier = GetVariableModifiers()[size_t(FModifier)];
  if (const auto modified = modifier.Apply(*this, text.Value)) {
    LogInfo(modifier.Message);
    if (modified->size() > text.Value.size()) text.FileNames = AmongMore(text.FileNames);  // such as quotes
    text.Value = *modified;
  } else {
    LogWarning(modifier.Refusal);
  }
  // An enciphered text may be shown; a deciphered one may not.
  if (FModifier == TPMSetVariableModifier::smEncrypt) text.Masked.reset();
  else if (text.IsSecret() || FModifier == TPMSetVariableModifier::smDecrypt) text.Masked = cHiddenSecret;
}

Variant TSetVariableAction::Convert(const Text& text) const {
  switch (FForceType) {
    case TPMSetVariableForceType::ftDefault: {
      const TVariableType type = GetVariableType(FVariableName);
      const bool holdsText = type == TVariableType::btString || type == TVariableType::btPassword;
      return holdsText ? Variant(text) : CreateValueType(text);  // "1.10" isn't to become "1.1"
    }
    case TPMSetVariableForceType::ftInteger: return TextToInt32(text);
    case TPMSetVariableForceType::ftFloat: return TextToDouble(text);
    case TPMSetVariableForceType::ftBoolean: return TextToBool(text);
    case TPMSetVariableForceType::ftDateTime: return TextToDateTime(text);
    case TPMSetVariableForceType::ftString:
    case TPMSetVariableForceType::ftPassword: break;
  }
  return text;
}

void TSetVariableAction::LogNewValue(TextView shown) {
  Text type;
  if (FForceType != TPMSetVariableForceType::ftDefault)
    type = Concat({u" (", LowerAscii(GetForceTypeName(FForceType)), u")"});
  LogInfo(u"Variable ", FVariableName, u" set to", type, u": ", IsSecret() ? cHiddenSecret : shown);
}

}  // namespace Orvane
