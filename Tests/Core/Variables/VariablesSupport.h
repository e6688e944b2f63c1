#pragma once

#include "Core/Variables/RegisterVariableTypes.h"
#include "Core/Variables/VariableErrors.h"
#include "Core/Variables/VariableNamespace.h"

#include "Support.h"

#include <gmock/gmock.h>

namespace Orvane {

// Knows %Name% and %!Name% alone, where the engine has a language.
inline Text ExpandNames(bool useDefaults, const Ref<TVariableNamespace>& variables,
                        TVariableAntiRecursion& antiRecursion, const Text& value, bool raiseExceptions) {
  Text out;
  // For a%X%b the first round finds start 1 and end 3, adds a and the value of X, and goes on at
  // 4. The second finds no percent sign, adds b and stops.
  for (size_t at = 0; at < value.size();) {
    size_t start = std::min(value.find(u'%', at), value.size());
    size_t end = value.find(u'%', start + 1);
    out += value.substr(at, start - at);
    if (start == value.size()) break;
    if (value[start + 1] == u'!') start++;
    const Text name = value.substr(start + 1, end - start - 1);
    Ref<IVariable> variable = end == Text::npos ? nullptr : variables->ResolveVariable(name);
    if (variable)
      out +=
          useDefaults ? variable->GetDefaultValue() : variable->GetAsString({antiRecursion, raiseExceptions});
    else if (raiseExceptions)
      throw Exception(u"Unknown variable " + name);
    // Without a closing percent sign the rest of the value is dropped, or reported as unknown if
    // raiseExceptions is set.
    at = end == Text::npos ? value.size() : end + 1;
  }
  return out;
}

struct VariablesTest : testing::Test {
  static void SetUpTestSuite() {
    // The static makes the registration run once per process, however many suites derive from this
    // fixture.
    static const bool once = (RegisterVariableTypes(), VariableExpander = ExpandNames, true);
    (void)once;
  }

  static Ref<TVariableNamespace> MakeNamespace(TextView name, TVariableScope scope,
                                               const Ref<TVariableNamespace>& parent = nullptr) {
    auto made = Make<TVariableNamespace>();
    made->SetName(Text(name));
    made->SetNameSpaceScope(scope);
    made->SetParentNamespace(parent);
    return made;
  }
  static void Reset(const Ref<TVariableNamespace>& variables, TVariableScopes filter = {}) {
    TVariableAntiRecursion antiRecursion;
    variables->ResetVariables({antiRecursion}, filter);
  }

  // Must stay declared before Local, whose initializer reads it.
  Ref<TVariableNamespace> Project = MakeNamespace(u"Project", TVariableScope::vtProject);
  Ref<TVariableNamespace> Local = MakeNamespace(u"Local", TVariableScope::vtLocal, Project);
};

}  // namespace Orvane
