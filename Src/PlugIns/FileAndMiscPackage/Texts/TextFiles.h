#pragma once

#include "Core/Actions/Action.h"
#include "Core/Utils/Files/FileReader.h"
#include "Forms/PropertyPage.h"

namespace Orvane::Files {

// The encodings that users choose from.
enum class TEncodingType { ANSI, UTF8, UTF16, UFT16BE };
inline void Describe(EnumBuilder<TEncodingType>& e) { e.Members(u"ANSI UTF8 UTF16 UFT16BE"); }

class TPMCreateTextFileAction : public TPMAction {
public:
  static void Describe(ClassBuilder<TPMCreateTextFileAction>& c);
  Text GetFormattedDescription() const override;
  bool Execute() override;

private:
  void CreateFolderOf(const TExpanded& file);

  Text FNewFileName, FFileContents;
  bool FOverwriteExisting = false, FCreateDirectory = true, FWriteBOM = false;
  TEncodingType FEncoding = TEncodingType::UTF8;
};
void CreateTextFilePage(PageBuilder& p);

enum class TPMWriteToPos { toStart, toEnd, toOverwrite };
inline void Describe(EnumBuilder<TPMWriteToPos>& e) { e.Members(u"toStart toEnd toOverwrite"); }

// Adds a text to a file, at its start or its end, or puts it in the place of all that is there.
class TPMWriteToTextFileAction : public TPMAction {
public:
  static void Describe(ClassBuilder<TPMWriteToTextFileAction>& c);
  Text GetFormattedDescription() const override { return Concat({GetActionName(), u" [", FFileName, u"]"}); }
  bool Execute() override;

private:
  void Write(const TExpanded& file, bool exists, const Text& content) const;
  void Append(const Text& file, const Text& content) const;
  void Prepend(const TExpanded& file, const Text& content) const;

  Text FFileName, FNewContent;
  bool FCreateIfNotExists = false, FIgnoreNoContent = true, FExpandVariables = true, FWriteBOM = true;
  TPMWriteToPos FWriteToPosition = TPMWriteToPos::toEnd;
  TEncodingType FEncoding = TEncodingType::ANSI;
};
void WriteToTextFilePage(PageBuilder& p);

// Puts the text of a file into a variable, and calls a script for each of its lines.
class TPMReadTextFileAction : public TPMAction {
public:
  static void Describe(ClassBuilder<TPMReadTextFileAction>& c);
  Text GetFormattedDescription() const override;
  bool Execute() override;

protected:

private:
  void CheckVariable();
  Text Load(const Text& file) const;
  void PutIntoVariable(Text& text);
  void CallOnReadLine(const Text& text);

  Text FFileName;
  TVariableName FPMVariable;
  bool FPutContentsInVar = false, FEscapeVariables = true, FAllowSharedReading = false;
};
void ReadTextFilePage(PageBuilder& p);

}  // namespace Orvane::Files
