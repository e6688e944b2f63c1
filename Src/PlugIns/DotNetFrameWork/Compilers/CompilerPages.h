#pragma once

#include "Forms/PropertyPage.h"
#include "PlugIns/DotNetFrameWork/Compilers/Language.h"

namespace Orvane::DotNet {

// The pages of the three compilers have most in common.
void AddSourcesPage(PageBuilder& p, const TManagedLanguage& language);
void AddOptionsPage(PageBuilder& p, const TManagedLanguage& language);
void AddDebuggingPage(PageBuilder& p, const TManagedLanguage& language);
void AddAssembliesPage(PageBuilder& p, const TManagedLanguage& language);
void AddResourcesPage(PageBuilder& p, const TManagedLanguage& language);

template <const TManagedLanguage& Language, void (*Add)(PageBuilder&, const TManagedLanguage&)>
void CompilerPage(PageBuilder& p) {
  Add(p, Language);
}
template <const TManagedLanguage& Language>
std::vector<TPropertyPageFactory> PagesOfCompiler() {
  return {Page<CompilerPage<Language, AddSourcesPage>>, Page<CompilerPage<Language, AddOptionsPage>>,
          Page<CompilerPage<Language, AddDebuggingPage>>, Page<CompilerPage<Language, AddAssembliesPage>>,
          Page<CompilerPage<Language, AddResourcesPage>>};
}

void CSharpProjectPage(PageBuilder& p);
void VisualBasicProjectPage(PageBuilder& p);
void JSharpProjectPage(PageBuilder& p);
void CSharpBuilderProjectPage(PageBuilder& p);

}  // namespace Orvane::DotNet
