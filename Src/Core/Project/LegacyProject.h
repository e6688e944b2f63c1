#pragma once

#include "Core/Project/ProjectFormats.h"

namespace Orvane {

// Project files of versions 1 to 7, which hold the XML of objects (see OVXML.h). The project that comes of
// one is as the present version would have it.
class TOVXMLProjectReader : public IProjectReader {
public:
  using IProjectReader::IProjectReader;
  Ref<TStoredProject> LoadFromStream(TStream& stream) override;
};

}  // namespace Orvane
