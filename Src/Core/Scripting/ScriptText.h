#pragma once

#include "Core/Actions/Forward.h"
#include "Runtime/Text.h"

namespace Orvane {

struct TScriptLanguage;

// The text that an interpreter is given. It is made of parts whose authors know each by its name, and by lines
// that count from 1.
class TScriptText {
public:
  void AddFrame(TextView line);            // that nobody has written
  void Add(TextView part, TextView text);  // the main part has no name
  // What the lines "//USEUNIT file.js" of the parts ask for. The action expands them; relative files lie beside
  // its project. Raises for a file that is missing.
  void AddUnits(const TScriptLanguage& language, TPMAction* action);

  const Text& Get() const { return FText; }
  std::vector<TextView> Beginnings() const;  // each up to the end of a part
  // "In Project Global Script, Line: 2"
  Text DescribePosition(int32_t line, int32_t character) const;

private:
  struct TPart {
    Text Name;
    int32_t Before;  // lines of the whole text
    int32_t Count;
    size_t End;  // with what frames it
  };
  void AddLines(TextView text);

  Text FText;
  int32_t FCount = 0;  // of lines
  std::vector<TPart> FParts;
};

}  // namespace Orvane
