#pragma once

#include "Core/Project/ProjectFormats.h"

namespace Orvane {

// Project files in the XML format:
//
//   <pellmar>
//     <project>                                 an object, under the name that its class is stored as
//       <name>Build</name>                      a property
//       <custom.zip>                            a child
//         <as.level>6</as.level>                a property that no class declares
//       </custom.zip>
//     </project>
//   </pellmar>
//
// Names that nobody knows are passed over.

class TXMLProjectReader : public IProjectReader {
public:
  using IProjectReader::IProjectReader;
  Ref<TStoredProject> LoadFromStream(TStream& stream) override;
};

class TXMLProjectWriter : public IProjectWriter {
public:
  // Whatever extension the name has, that of the file is ".pmx8".
  bool WriteToFile(const Ref<TStoredProject>& project, TextView fileName, const TEncoding& encoding) override;
  bool WriteToStream(const Ref<TStoredProject>& project, TStream& stream, const TEncoding& encoding,
                     bool prettyFormat) override;
};

}  // namespace Orvane
