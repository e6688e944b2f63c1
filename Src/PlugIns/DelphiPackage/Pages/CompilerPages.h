#pragma once

#include "Forms/PropertyPage.h"

// The pages of the compiler action, in the order in which a designer shows them.
namespace Orvane::Delphi {

void ProjectPage(PageBuilder& p);
void CompilerPage(PageBuilder& p);
void LinkerPage(PageBuilder& p);
void DirectoriesPage(PageBuilder& p);
void VersionInfoPage(PageBuilder& p);
void ResourcesPage(PageBuilder& p);
void PlatformSDKPage(PageBuilder& p);
void CBuilderOutputPage(PageBuilder& p);

}  // namespace Orvane::Delphi
