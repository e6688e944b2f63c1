#include "Core/Utils/Strings/OrvaneStringList.h"

#include "Core/Utils/Files/FileReader.h"
#include "Core/Utils/Files/FileWriter.h"
#include "Runtime/FileStream.h"

namespace Orvane {
namespace {

// Only the mark of the given encoding counts.
TTextFile ReadIn(const TEncoding& encoding, BytesView bytes) {
  bool hasMark = !encoding.Preamble().empty() && bytes.starts_with(encoding.Preamble());
  return {encoding.GetString(bytes.substr(hasMark ? encoding.Preamble().size() : 0)), &encoding, hasMark};
}

}  // namespace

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
  TTextFile file = encoding ? ReadIn(*encoding, stream.ReadToEnd()) : TFileReader::ReadStream(stream);
  FEncoding = file.Encoding;
  FHasBOM = file.HasByteOrderMark;
  const Text& text = file.Content;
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
