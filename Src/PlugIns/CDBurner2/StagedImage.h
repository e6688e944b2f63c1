#pragma once

#include "Modules/DiscImages/DiscImageModule.h"
#include "PlugIns/CDBurner2/Recorder.h"

namespace Orvane::Discs {

// An image with the file system UDF and, for older readers, ISO 9660 with the same files.
std::unique_ptr<IDiscImage> NewUdfImage(const DiscImageSettings& settings, std::shared_ptr<StopSignal> stop);

// A session that is added to the disc in the drive. It shows the files of earlier sessions, too, except those
// that it replaces.
std::unique_ptr<IDiscImage> NewSessionImage(const DiscImageSettings& settings, const TRecorder& burner,
                                            const TSessions& earlier);

}  // namespace Orvane::Discs
