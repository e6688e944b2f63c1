#pragma once

#include "Runtime/ClassInfo.h"
#include "Runtime/DispatchWrapper.h"
#include "Runtime/Xml.h"

namespace Orvane {

// An element of the context file, as native code and scripts read it. It may be missing: then all in it is
// empty.
class THalyardContextNode : public TPMInterfacedDispatchWrapper {
protected:
  explicit THalyardContextNode(const TXmlNode& element) : FElement(element) {}

  const TXmlNode& Element() const { return FElement; }
  TXmlNode Child(TextView name) const { return FElement.Child(name); }
  Text TextOf(TextView name) const { return FElement.ChildText(name); }
  int32_t IntegerOf(TextView name, int32_t otherwise) const;
  bool BooleanOf(TextView name) const;
  TDateTime DateOf(TextView name) const;  // raises EConvertError for what is no date

private:
  const TXmlNode FElement;
};

}  // namespace Orvane
