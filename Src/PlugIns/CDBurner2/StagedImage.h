#pragma once

#include "Modules/DiscImages/DiscImageModule.h"
#include "PlugIns/CDBurner2/Recorder.h"

namespace Orvane::Discs {

// One with the file system UDF and, for older readers, ISO 9660 with the same files.
std::unique_ptr<IDiscImage> NewUdfImage(const DiscImageSettings& settings, std::shared_ptr<StopSignal> stop);

// A session that is added to the disc in the drive. It has the files of the earlier ones too: those that it
// brings anew take their places.
std::unique_ptr<IDiscImage> NewSessionImage(const DiscImageSettings& settings, const TRecorder& burner,
                                            const TSessions& earlier);

}  // namespace Orvane::Discs
