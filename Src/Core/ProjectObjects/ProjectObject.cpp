#include "Core/ProjectObjects/ProjectObject.h"

namespace Orvane {

void TProjectObject::Describe(ClassBuilder<TProjectObject>& c) {
  c.Base<TSerializableObject>();
  c.Published(u"Name", &TProjectObject::FName);
}

}  // namespace Orvane
