#pragma once

#include "Runtime/Xml.h"

namespace Orvane {

// Files of version 1 hold lists of actions and variables, and no project around them.

// The same as the objects of a project, as version 2 would have written it. Raises where the text is no XML
// or has no actions.
Ref<TXmlDocument> ConvertPM1Document(TextView xml);

// For hosts that meet such a text: the XML of the project, or an empty text where there is none in it. Raises
// for a text that isn't of version 1.
Text ConvertPM1Project(TextView xml);

}  // namespace Orvane
