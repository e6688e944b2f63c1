#include "Core/Variables/GlobalNamespaceManager.h"
#include "Markdown.h"
#include "Pages.h"

namespace Orvane {

Text VariablesPage() {
  Text page = TextBesideTool(u"variables.md") + u"\n| Variable | Meaning |\n|---|---|\n";
  for (auto& variable : GlobalNamespaceManager()->GetSystemVariableNamespace()->Variables())
    page += Concat({u"| ", Code(variable->GetName()), u" | ", Prose(variable->GetComment()), u" |\n"});
  return page;
}

}  // namespace Orvane
