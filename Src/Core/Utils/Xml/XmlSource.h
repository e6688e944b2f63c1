#pragma once

#include "Runtime/Encoding.h"
#include "Runtime/Xml.h"

namespace Orvane {

// An XML file that belongs to somebody else, such as a project that people keep under version control. A change
// touches nothing but its own place: line breaks, indentation, quotes and encoding stay as they are.
class TXmlSource {
public:
  explicit TXmlSource(Text fileName);  // raises the parser's reason when it can't be read

  TXmlNode Root() const { return FDocument->Root(); }
  TXmlNode SelectSingleNode(TextView xpath) const { return FDocument->Node().SelectSingleNode(xpath); }

  // Sets the text of an element that has no elements within it.
  void SetText(const TXmlNode& element, TextView text);
  void SetAttribute(const TXmlNode& element, TextView name, TextView value);
  // At the end of the parent, on a line of its own.
  TXmlNode Append(const TXmlNode& parent, TextView name, TextView text);
  TXmlNode AppendWithAttribute(const TXmlNode& parent, TextView name, TextView attribute, TextView value);

  void Save();  // a file without changes isn't written

private:
  struct TPlace {
    size_t Start, TagEnd;       // its start tag
    size_t ContentEnd, End;     // its end tag; nothing lies between them in "<a/>"
    bool IsClosed(BytesView source) const { return source[TagEnd - 2] == '/'; }
  };
  static std::vector<TPlace> FindElements(BytesView source);
  TPlace PlaceOf(const TXmlNode& element) const;
  Bytes LeadOf(const TXmlNode& element) const;
  Bytes Encode(TextView text) const;
  void SetContent(const TPlace& place, TextView name, const Bytes& content);
  void InsertAtEnd(const TXmlNode& parent, const Bytes& markup);

  Text FFileName;
  Ref<TXmlDocument> FDocument = Make<TXmlDocument>();
  const TEncoding* FMarked = nullptr;  // the encoding that a byte-order mark names
  Bytes FSource;                       // in UTF-8, or in a declared encoding that writes markup as ASCII does
  bool FIsUtf8 = true, FIsChanged = false;
};

}  // namespace Orvane
