#include "Core/ProjectObjects/ProjectObject.h"

#include "Runtime/Exceptions.h"
#include "Runtime/Numbers.h"

namespace Orvane {

void TProjectObject::Describe(ClassBuilder<TProjectObject>& c) {
  c.Base<TSerializableObject>();
  c.Published(u"Name", &TProjectObject::FName);
}

void RaiseNoSuchObject(int index) {
  throw EListError(Concat({u"There is no project object ", IntToText(index)}));
}

}  // namespace Orvane
