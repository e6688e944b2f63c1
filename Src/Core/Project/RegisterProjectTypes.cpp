/*
 * Makes the two project classes known to the serialization registry and ties the file type ovxml
 * to functions that create its reader and its writer.
 */
#include "Core/Project/RegisterProjectTypes.h"

#include "Core/Project/LegacyProject.h"
#include "Core/Project/OVXML.h"
#include "Core/Project/Project.h"
#include "Core/Serialization/SerializationRegistry.h"

namespace Orvane {

void RegisterProjectTypes() {
  TSerializationRegistry::RegisterClasses<TPMProject, TPMProjectGlobalScript>();
  RegisterProjectFormat(TProjectFileType::ovxml,
                        {NewProjectReader<TOVXMLProjectReader>, NewProjectWriter<TOVXMLProjectWriter>});
}

}  // namespace Orvane
