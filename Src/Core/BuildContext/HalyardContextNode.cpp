#include "Core/BuildContext/HalyardContextNode.h"

#include "Runtime/Numbers.h"

namespace Orvane {

int32_t THalyardContextNode::IntegerOf(TextView name, int32_t otherwise) const {
  auto number = TryInt(TextOf(name));
  return number && *number == int32_t(*number) ? int32_t(*number) : otherwise;
}

bool THalyardContextNode::BooleanOf(TextView name) const { return TryBool(TextOf(name)).value_or(false); }

TDateTime THalyardContextNode::DateOf(TextView name) const {
  return FElement ? TextToDateTime(TextOf(name)) : TDateTime();
}

}  // namespace Orvane
