#include "PlugIns/DotNetFrameWork/Compilers/Language.h"

#include <algorithm>

namespace Orvane::DotNet {

bool IsOn(TextView value) { return SameText(value, u"true") || SameText(value, u"on"); }

void ReadOptionTable(TCompilerOptions& options, std::span<const TOptionSource> table,
                     const TProjectSettings& settings) {
  for (const TOptionSource& source : table) {
    if (source.Value)
      options.*source.Value = settings(source.Name);
    else
      options.*source.IsOn = IsOn(settings(source.Name));
  }
}

TDotNetDebugOptions DebugOptionOf(TextView value) {
  return IsOn(value) ? TDotNetDebugOptions::DebugFull : TDotNetDebugOptions::DebugOff;
}

TDotNetWarningLevels WarningLevelOf(TextView value) {
  const bool isLevel = value.size() == 1 && value[0] >= u'1' && value[0] <= u'4';
  return isLevel ? TDotNetWarningLevels(value[0] - u'0') : TDotNetWarningLevels::WarnOff;
}

void ReadTarget(TCompilerOptions& options, TextView value, std::span<const TextView> names) {
  const auto found = std::ranges::find(names, value);
  if (found != names.end()) options.Target = TDotNetTarget(found - names.begin());
}

void ReadVisualStudioTarget(TCompilerOptions& options, const TProjectSettings& settings) {
  constexpr TextView names[] = {u"Exe", u"Library", u"Module", u"WinExe"};
  ReadTarget(options, settings(u"OutputType"), names);
}

}  // namespace Orvane::DotNet
