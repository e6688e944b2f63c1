#pragma once

namespace Orvane {
class PageBuilder;
}

namespace Orvane::Discs {

void BurnCDPage(PageBuilder& p);
void CreateISOPage(PageBuilder& p);
void DiscFilesPage(PageBuilder& p);  // for both of them
void BurnISOPage(PageBuilder& p);
void CheckDiscPage(PageBuilder& p);
void EraseDiscPage(PageBuilder& p);

}  // namespace Orvane::Discs
