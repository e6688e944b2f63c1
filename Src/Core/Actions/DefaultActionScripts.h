#pragma once

#include "Runtime/Xml.h"

namespace Orvane {

// What new scripts of actions begin with, from a file of the host.
class TPMDefaultActionScriptProvider {
public:
  explicit TPMDefaultActionScriptProvider(TextView fileName);  // raises when it can't be read

  // Empty when the file has none. Letter case counts.
  Text GetDefaultScript(TextView language, TextView actionType, TextView scriptName) const;

private:
  Ref<TXmlDocument> FDocument;
};

// The scripts for the process, from "DefaultActionScripts.xml" beside the host. Raises as long as the file
// can't be read.
const TPMDefaultActionScriptProvider& PMDefaultActionScriptProvider();

}  // namespace Orvane
