#pragma once

#include "Runtime/Xml.h"

struct _xsltStylesheet;

namespace Orvane {

// An XSLT 1.0 style sheet, ready to transform any number of documents. It may include and read local files;
// it writes none, and nothing comes from the network.
class TXmlStylesheet : public TObject {
public:
  explicit TXmlStylesheet(const TXmlDocument& source);  // raises for one that is wrong
  ~TXmlStylesheet() override;
  TXmlStylesheet(const TXmlStylesheet&) = delete;

  // The result as its bytes, in the form and encoding that the style sheet states.
  Bytes Transform(const TXmlDocument& document) const;

private:
  _xsltStylesheet* FStylesheet;
};

}  // namespace Orvane
