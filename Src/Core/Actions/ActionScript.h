#pragma once

#include "Core/Actions/Forward.h"
#include "Core/Serialization/SerializableObject.h"
#include "Runtime/Exceptions.h"

namespace Orvane {

enum class TScriptParamType {
  ptConst,  // the script is given the value
  ptVar     // and may change it for its caller
};
enum class TScriptType { stProcedure, stFunction };

struct TScriptParam {
  Text Name;
  TScriptParamType ParamType = TScriptParamType::ptConst;
  Text TypeName;  // for those who edit the script; may be empty
  Variant Value;
};

// The parameters by which a script and its caller exchange values.
class TScriptParams {
public:
  int32_t GetCount() const { return int32_t(FParams.size()); }
  // These answer null when there is none. What they lead to may move when parameters are added.
  TScriptParam* GetParam(int32_t index);
  TScriptParam* GetParamByName(TextView name);
  TScriptParam& AddParam(TextView name, TScriptParamType type, TextView typeName = {});
  void Delete(int32_t index) { FParams.erase(FParams.begin() + index); }
  void Clear() { FParams.clear(); }
  void ClearValues();

  TScriptType GetScriptType() const { return FScriptType; }
  void SetScriptType(TScriptType value) { FScriptType = value; }

private:
  std::vector<TScriptParam> FParams;
  TScriptType FScriptType = TScriptType::stProcedure;
};

// A script of an action: its condition, or what runs at one of its events, after which it is named.
class TBuildScript : public TSerializableObject {
public:
  static void Describe(ClassBuilder<TBuildScript>& c);

  const Text& GetName() const { return FName; }
  void SetName(TextView value) { FName = value; }
  const Text& GetScript() const { return FScript; }
  void SetScript(TextView value);  // without the line break that editors leave at the end
  bool HasText() const { return !Trim(FScript).empty(); }
  const Text& GetScriptLanguage() const { return FScriptLanguage; }
  void SetScriptLanguage(const Text& value) { FScriptLanguage = value; }
  TScriptParams& GetParams() { return FParams; }

  // Positions at which the script debugger stops.
  void AddBreakPoint(int32_t position);
  void RemoveBreakPoint(int32_t position) { std::erase(FBreakPoints, position); }
  int32_t GetBreakPointCount() const { return int32_t(FBreakPoints.size()); }
  int32_t GetBreakPoint(int32_t index) const { return FBreakPoints.at(size_t(index)); }
  void ClearBreakPoints() { FBreakPoints.clear(); }
  Text GetBreakPointsStore() const;  // "3,17"
  void SetBreakPointsStore(const Text& value);

private:
  Text FName;
  TScriptProperty FScript;
  Text FScriptLanguage = u"JavaScript";
  std::vector<int32_t> FBreakPoints;
  TScriptParams FParams;
};

// Raised when the log of the action already says what went wrong.
class EScriptFailed : public Exception { using Exception::Exception; };

// One call of a script of an action, with the values of its parameters:
//
//   TScriptCall call(action, u"OnRetry");
//   if (!call) return true;  // nobody has written one
//   call[u"AllowRetry"] = true;
//   call.Run();
//   return call[u"AllowRetry"].ToBool();
class TScriptCall {
public:
  TScriptCall(TPMAction& action, TextView name);
  TScriptCall(const TScriptCall&) = delete;
  ~TScriptCall();  // the script would else hold its own action
  explicit operator bool() const { return bool(FScript); }
  TBuildScript& Script() const { return *FScript; }

  Variant& operator[](TextView parameter);  // one of the parameters that the script declares
  void Run();                               // raises EScriptFailed

private:
  TPMAction& FAction;
  const Ref<TBuildScript> FScript;
};

}  // namespace Orvane
