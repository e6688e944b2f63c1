#include "Core/Actions/OutputMonitor.h"

namespace Orvane {

void TPMActionOutputMonitor::Describe(ClassBuilder<TPMActionOutputMonitor>& c) {
  c.Base<TSerializableObject>().StoredAs(u"tpmactionoutputmonitor");
  c.Published(u"MatchMode", &TPMActionOutputMonitor::FMatchMode);
  c.Published(u"Behaviour", &TPMActionOutputMonitor::FBehaviour);
  c.Published(u"MatchString", &TPMActionOutputMonitor::FMatchString);
  c.Published(u"CaseSensitive", &TPMActionOutputMonitor::FCaseSensitive);
  c.Published(u"WholeWords", &TPMActionOutputMonitor::FWholeWords);
  c.Published(u"VariableName", &TPMActionOutputMonitor::FVariableName);
}

}  // namespace Orvane
