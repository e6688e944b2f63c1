#include "Core/Project/DSLProject.h"

#include "Core/Project/DSLParser.h"
#include "Core/Project/DSLWriter.h"
#include "Runtime/Exceptions.h"
#include "Runtime/Numbers.h"
#include "Runtime/Streams.h"

namespace Orvane {

Ref<TStoredProject> TDSLProjectReader::LoadFromStream(TStream& stream) {
  TTextReader reader(stream);
  auto warn = [this](int line, const Text& text) { Warn(line, text); };
  TDSLParser::ParseResult result = TDSLParser(warn).Parse(reader);
  if (!result.HasErrors()) return result.AST->GetProject();

  Text message = u"Error parsing project. Errors Reported: ";
  for (int number = 1; auto& error : result.Errors) {
    const TTextPosition& start = error.TextPositionRange.Start;
    message += Concat({u"Error ", IntToText(number++), u" [", IntToText(start.Line), u"],[",
                       IntToText(start.Character), u"] ", error.ErrorDescription, CrLf});
  }
  throw Exception(std::move(message));
}

bool TDSLProjectWriter::WriteToStream(const Ref<TStoredProject>& project, TStream& stream,
                                      const TEncoding& encoding, bool) {
  Bytes text = encoding.GetBytes(TDSLWriter::Write(project));
  stream.WriteAll(encoding.Preamble());
  stream.WriteAll(text);
  return true;
}

}  // namespace Orvane
