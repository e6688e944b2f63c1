#pragma once

#include "Runtime/Xml.h"

struct _xmlDoc;

namespace Orvane {

// An XSLT 1.0 style sheet, ready to transform any number of documents. It may include and read local files;
// it writes none, and nothing comes from the network.
class TXmlStylesheet : public TObject {
public:
  static Ref<TXmlStylesheet> Read(const TXmlDocument& source);  // raises for one that is wrong

  // The result as its bytes, in the form and encoding that the style sheet states. Parameters are texts, never
  // expressions.
  using Parameters = std::vector<std::pair<Text, Text>>;
  Bytes Transform(const TXmlDocument& document, const Parameters& parameters = {}) const;
  // For long documents: their content is in memory only once. White space between elements doesn't count.
  virtual Bytes TransformFile(TextView fileName, const Parameters& parameters = {}) const = 0;

private:
  virtual Bytes TransformTree(const _xmlDoc* document, const Parameters& parameters) const = 0;
};

// The module `Orvane.Stylesheets` gives this. It is loaded only when something is transformed.
struct StylesheetFunctions {
  Ref<TXmlStylesheet> (*Read)(const _xmlDoc* source);
};

}  // namespace Orvane
