#pragma once

#include "Core/Actions/Forward.h"
#include "Runtime/Enumeration.h"

#include <span>

namespace Orvane {

enum class TPMSetVariableModifier {
  smNone, smTrim, smTrimLeft, smTrimRight, smIncludeTrailingBackSlash, smExcludeTrailingBackSlash,
  smExtractFileName, smExtractFilePath, smExtractFileDrive, smExtractFileExt, smShortFileName, smAddQuotes,
  smAddDoubleQuotes, smStripQuotes, smIncrement, smDeincrement, smLowerCase, smUpperCase, smEncrypt,
  smDecrypt, smRemoveFileExt
};
inline void Describe(EnumBuilder<TPMSetVariableModifier>& e) {
  e.Members(
      u"smNone smTrim smTrimLeft smTrimRight smIncludeTrailingBackSlash smExcludeTrailingBackSlash "
      u"smExtractFileName "
      u"smExtractFilePath smExtractFileDrive smExtractFileExt smShortFileName smAddQuotes smAddDoubleQuotes "
      u"smStripQuotes smIncrement smDeincrement smLowerCase smUpperCase smEncrypt smDecrypt smRemoveFileExt");
}

// Something that can be done to the text of a variable.
struct TVariableModifier {
  TextView Name, Explanation;  // for editors
  TextView Message;            // what the log says of it
  // Nothing for a text that can't be changed so; the log then says `Refusal`.
  std::optional<Text> (*Apply)(const TPMAction& action, const Text& value);
  TextView Refusal = {};
};
std::span<const TVariableModifier> GetVariableModifiers();  // by their number

}  // namespace Orvane
