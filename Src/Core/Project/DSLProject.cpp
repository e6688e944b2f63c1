#include "Core/Project/DSLProject.h"

#include "Core/Project/DSLParser.h"
#include "Core/Project/DSLWriter.h"
#include "Runtime/Exceptions.h"
#include "Runtime/Numbers.h"
#include "Runtime/Streams.h"

namespace Orvane {

Ref<TStoredProject> TDSLProjectReader::LoadFromStream(TStream& stream) {
  TTextReader reader(stream);
  // What keeps a project from loading, such as a missing "end", makes much of what follows look wrong too. So
  // warnings are told only of a text that has been read to its end.
  std::vector<std::pair<int, Text>> warnings;
  auto warn = [&](int line, const Text& text) { warnings.emplace_back(line, text); };
  TDSLParser::ParseResult result = TDSLParser(warn).Parse(reader);
  if (!result.HasErrors()) {
    for (auto& [line, text] : warnings) Warn(line, text);
    return result.AST->GetProject();
  }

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
