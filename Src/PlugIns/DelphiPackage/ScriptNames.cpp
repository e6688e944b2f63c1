#include "PlugIns/DelphiPackage/ScriptNames.h"

#include "Core/Scripting/ScriptingService.h"
#include "PlugIns/DelphiPackage/Compiler/CompilerAction.h"

namespace Orvane::Delphi {

using enum TCompilerVersion;

template <class E> static int32_t OrdinalOf(const Text& name) { return EnumInfo::Of<E>().Find(name).value_or(-1); }

// "XE7", "10.1" or "11", as the package manager calls the compilers.
static Text ShortName(TCompilerVersion version) {
  switch (version) {
    case Delphi10Seattle: return u"10.0";
    case Delphi10Berlin: return u"10.1";
    case Delphi10Tokyo: return u"10.2";
    default: break;
  }
  const Text name = EnumInfo::Of<TCompilerVersion>().NameOf(int64_t(version));
  return ReplaceAll(ReplaceAll(name, u"Delphi", {}), u"_", u".");
}

static Text DelphiToZorpCompilerVersionString(const Text& name) {
  const int32_t version = OrdinalOf<TCompilerVersion>(name);
  if (version < 0) return {};
  if (version < int32_t(DelphiXE2)) throw Exception(u"Invalid Delphi Compiler Version : " + name);
  return ShortName(TCompilerVersion(version));
}

static int32_t ZorpCompilerToDelphiCompilerVersion(const Text& name) {
  for (auto version : {Delphi10Seattle, Delphi10Berlin, Delphi10Tokyo})
    if (name == ShortName(version)) return int32_t(version);
  return OrdinalOf<TCompilerVersion>(u"Delphi" + ReplaceAll(name, u".", u"_"));
}

class TDelphiGlobalWrapper : public TObject {
public:
  static void Describe(ClassBuilder<TDelphiGlobalWrapper>& c) {
    c.Function(u"ZorpCompilerToDelphiCompilerVersion", &ZorpCompilerToDelphiCompilerVersion);
    c.Function(u"DelphiToZorpCompilerVersionString", &DelphiToZorpCompilerVersionString);
    c.Function(u"StringToDelphiCompilerVersion", &OrdinalOf<TCompilerVersion>);
    c.Function(u"StringToDelphiPlatform", &OrdinalOf<TPlatform>);
  }
};

// "cvDelphi10_1" is what CompilerVersion of the action has for Delphi 10.1.
static void RegisterVersionConstants() {
  for (int32_t i = 0; i <= int32_t(Delphi13); i++) {
    const auto version = TCompilerVersion(i);
    const Text name = version == Delphi10Seattle ? u"10" : ReplaceAll(ShortName(version), u".", u"_");
    CoreScriptingService().RegisterConstant(Concat({IsCBuilder(version) ? u"cv" : u"cvDelphi", name}),
                                            ScriptNumberOf(version));
  }
}

void RegisterScriptNames() {
  TCoreScriptingService& scripts = CoreScriptingService();
  for (auto& [name, value] : std::initializer_list<std::pair<TextView, int32_t>>{
           {u"mfNone", mfNone},
           {u"mfSegments", mfSegments},
           {u"mfPublics", mfPublics},
           {u"mfDetailed", mfDetailed},
           {u"fa1", int32_t(TFieldAlign::fa1)},
           {u"fa2", int32_t(TFieldAlign::fa2)},
           {u"fa4", int32_t(TFieldAlign::fa4)},
           {u"fa8", int32_t(TFieldAlign::fa8)},
           {u"loGenerateDCU", loGenerateDCU},
           {u"loGenerateCOBJ", loGenerateCOBJ},
           {u"loGenerateCPlusObj", loGenerateCPlusObj}})
    scripts.RegisterConstant(name, value);
  RegisterVersionConstants();
  scripts.RegisterEnumConstants<TCompilerVersion>();
  scripts.RegisterEnumConstants<TPlatform>();
  scripts.RegisterSetConstants<TPMUseProjectSetting>();
  scripts.RegisterGlobalWrapper<TDelphiGlobalWrapper>();
}

}  // namespace Orvane::Delphi
