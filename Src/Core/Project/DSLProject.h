#pragma once

#include "Core/Project/ProjectFormats.h"

namespace Orvane {

// Project files in the text format.

class TDSLProjectReader : public IProjectReader {
public:
  using IProjectReader::IProjectReader;
  // A text with errors raises one exception that lists them all.
  Ref<TStoredProject> LoadFromStream(TStream& stream) override;
};

class TDSLProjectWriter : public IProjectWriter {
public:
  bool WriteToStream(const Ref<TStoredProject>& project, TStream& stream, const TEncoding& encoding,
                     bool prettyFormat) override;
};

}  // namespace Orvane
