#pragma once

#include "Runtime/Text.h"

namespace Orvane {

// What definitions check of their parts.

// One message for each later part of the same name. Letter case counts, though it doesn't where parts are
// looked up.
template <class Part>
void CheckNameIsUnique(const std::vector<Part>& list, const Part& part, TextView kind,
                       std::vector<Text>& messages) {
  for (const Part* later = &part + 1; later != list.data() + list.size(); later++)
    if (later->Name == part.Name) messages.push_back(Concat({u"Duplicate ", kind, u" name: ", part.Name}));
}

// All parts of a list, with the arguments that their own checks take.
template <class Part, class... Arguments>
void ValidateParts(const std::vector<Part>& list, TextView kind, std::vector<Text>& messages,
                   const Arguments&... arguments) {
  for (const Part& part : list) {
    CheckNameIsUnique(list, part, kind, messages);
    part.Validate(arguments..., messages);
  }
}

// A name that scripts use.
inline void CheckScriptName(TextView name, TextView kind, std::vector<Text>& messages) {
  if (name.empty()) messages.push_back(Concat({kind, u" name is blank"}));
  if (name.find(u' ') != TextView::npos) messages.push_back(Concat({kind, u" names cannot contain spaces"}));
}

}  // namespace Orvane
