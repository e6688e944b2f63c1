#pragma once

#include "Runtime/Xml.h"

struct _xmlDoc;
struct _xsltStylesheet;

namespace Orvane {

// An XSLT 1.0 style sheet, ready to transform any number of documents. It may include and read local files;
// it writes none, and nothing comes from the network.
class TXmlStylesheet : public TObject {
public:
  explicit TXmlStylesheet(const TXmlDocument& source);  // raises for one that is wrong
  ~TXmlStylesheet() override;
  TXmlStylesheet(const TXmlStylesheet&) = delete;

  // The result as its bytes, in the form and encoding that the style sheet states. Parameters are texts, never
  // expressions.
  using Parameters = std::vector<std::pair<Text, Text>>;
  Bytes Transform(const TXmlDocument& document, const Parameters& parameters = {}) const;
  // For long documents: what of them is in memory, is there once. White space between elements doesn't count.
  Bytes TransformFile(TextView fileName, const Parameters& parameters = {}) const;

private:
  Bytes Apply(_xmlDoc* source, const Parameters& parameters) const;

  _xsltStylesheet* FStylesheet;
};

}  // namespace Orvane
