#pragma once

#include "Runtime/Encoding.h"

namespace Orvane {

// Writes an XML document as text, from its first element to its last: for large ones that is several times
// quicker than to build a tree. Indented, it looks as PrettyFormatXML would make it.
class XmlTextWriter {
public:
  using Attributes = std::vector<std::pair<TextView, TextView>>;

  XmlTextWriter(const TEncoding& encoding, bool isIndented);  // every encoding but UTF-8 is UTF-16

  void Open(TextView element, const Attributes& attributes = {});
  void Close(TextView element);
  // An element with nothing but text. Readers that keep white space get back just that text.
  void AddText(TextView element, TextView text, const Attributes& attributes = {});
  // The same as a CDATA section, in which white space always counts, but every line break is read as an LF.
  // The text is one that EscapeForXML has made.
  void AddCData(TextView element, TextView text, const Attributes& attributes = {});

  Bytes ToBytes() const { return FEncoding.GetBytes(FText); }

private:
  void StartLine();

  const TEncoding& FEncoding;
  const bool FIsIndented;
  Text FText;
  size_t FDepth = 0;
  bool FIsTagOpen = false;  // its ">" is still to come
};

}  // namespace Orvane
