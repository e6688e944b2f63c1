#include "Core/Process/EnvironmentBlock.h"

namespace Orvane {

void TEnvBlock::ApplyValues(const TStrings& values) {
  for (auto& [line, object] : values) {
    size_t sign = line.find(u'=');
    if (sign != Text::npos && sign > 0) AddOrSet(line.substr(0, sign), line.substr(sign + 1));
  }
}

Text TEnvBlock::GetEnvironmentBlockText() const {
  Text text;
  for (auto& [name, value] : FEntries) text += Concat({name, u"=", value, CrLf});
  return text;
}

}  // namespace Orvane
