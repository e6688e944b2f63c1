#include "Core/Utils/OrvaneStringList.h"

#include "Core/Utils/FileReader.h"
#include "Core/Utils/FileWriter.h"
#include "Runtime/FileStream.h"

namespace Orvane {

Text TOrvaneStringList::GetText() const {
  Text text = TStrings::GetText();
  if (!IsEmpty()) text.resize(text.size() - GetLineBreak().size());
  return text;
}

void TOrvaneStringList::SetText(TextView text) {
  Clear();
  if (text.empty()) return;
  if (GetLineBreak() == CrLf) {
    for (TextView line : SplitLines(text)) Add(Text(line));
    if (text.ends_with(u'\r') || text.ends_with(u'\n')) Add({});
    return;
  }
  while (size_t end = Pos(GetLineBreak(), text)) {
    Add(Text(text.substr(0, end - 1)));
    text.remove_prefix(end - 1 + GetLineBreak().size());
  }
  Add(Text(text));
}

void TOrvaneStringList::LoadFromFile(TextView fileName, const TEncoding* encoding) {
  TFileStream stream(Text(fileName), FileMode::Read);
  LoadFromStream(stream, encoding);
}

void TOrvaneStringList::LoadFromStream(TStream& stream, const TEncoding* encoding) {
  Text text;
  if (encoding) {
    Bytes bytes = stream.ReadToEnd();
    BytesView mark = encoding->Preamble();
    FHasBOM = !mark.empty() && bytes.starts_with(mark);
    text = encoding->GetString(BytesView(bytes).substr(FHasBOM ? mark.size() : 0));
  } else {
    text = TFileReader::LoadFromStream(stream, encoding, FHasBOM);  // which tells the encoding
  }
  FEncoding = encoding;
  // A file of Linux, such as a script, must not come back with the line breaks of Windows.
  bool isUnix = text.find(u'\n') != Text::npos && text.find(u'\r') == Text::npos;
  if (GetLineBreak() == CrLf || GetLineBreak() == u"\n") SetLineBreak(Text(isUnix ? u"\n" : CrLf));
  SetText(text);
}

void TOrvaneStringList::SaveToFile(TextView fileName) const {
  TFileWriter::SaveToFile(fileName, GetText(), FHasBOM, FEncoding);
}

void TOrvaneStringList::SaveToStream(TStream& stream) const {
  stream.WriteAll(TFileWriter::Encode(GetText(), FHasBOM, FEncoding));
}

void TOrvaneStringList::SaveToFile(TextView fileName, const TEncoding& encoding) {
  if (&encoding != FEncoding) FHasBOM = !encoding.Preamble().empty();
  FEncoding = &encoding;
  SaveToFile(fileName);
}

Ref<TStrings> CreateSorted() {
  Ref<TStrings> list = Make<TStrings>();
  list->SetSorted(true);
  return list;
}

}  // namespace Orvane
