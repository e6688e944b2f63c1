#pragma once

#include "Core/Utils/Values/PropertyStore.h"

#include <span>

namespace Orvane {

// How an action that a package defines is implemented, and what kind of action it is.
enum class TPMUserActionImplType { atScript, atComObject, atDotNet, atRuntimeScript };
enum class TPMUserActionBaseType { StandardAction, ExecuteProgramAction, IteratorAction, DecisionAction };
inline void Describe(EnumBuilder<TPMUserActionBaseType>& e) {
  e.Members(u"StandardAction ExecuteProgramAction IteratorAction DecisionAction");
}

enum class TPMStringPropertySubtype {
  stDefault,
  stFilePath,
  stFolderPath,
  stPMVariable
};  // how it is edited
enum class TPMEventParamType { ptIn, ptInOut };
enum class TPMScriptType { stFunction, stProcedure, stStandalone };
enum class TPMOptionsSaveLocation { olMachine, olUser };

// What package files call the members of an enumeration, in their order.
struct TFileWords {
  TextView Enumeration;  // for the message about a word that is none of them
  std::span<const TextView> Words;
};
TFileWords FileWordsOf(TPMUserActionImplType);
TFileWords FileWordsOf(TPMUserActionBaseType);
TFileWords FileWordsOf(TPMUserActionPropertyType);
TFileWords FileWordsOf(TPMEventParamType);
size_t FindFileWord(const TFileWords& words, TextView word);  // ignoring case; raises for an unknown one

template <class E>
TextView ToFileWord(E value) {
  return FileWordsOf(value).Words[size_t(value)];
}
template <class E>
E FromFileWord(TextView word) {
  return E(FindFileWord(FileWordsOf(E()), word));
}

}  // namespace Orvane
