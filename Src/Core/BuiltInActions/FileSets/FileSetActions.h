#pragma once

#include "Core/BuiltInActions/Objects/ObjectActions.h"
#include "Core/ProjectObjects/FileSets/FileSet.h"

namespace Orvane {

// Brings a file set along, and finds its files when it runs.
class TPMFileSetDefineAction : public TObjectDefineAction {
public:
  static void Describe(ClassBuilder<TPMFileSetDefineAction>& c);
  TPMFileSetDefineAction();
  void TerminateAction() override;

protected:
  void Define() override;
  Ref<TProjectObject> NewObject() const override { return Make<TPMFileSetObject>(); }
  bool ShowInCodeCompleteEx(const Text& typeName, const Text& propertyName) const override;

private:
  Ref<TPMFileSetObject> GetFileSet() const { return Cast<TPMFileSetObject>(GetObject()); }
  Text GetBaseDirectory() const { return GetFileSet() ? GetFileSet()->GetBaseDirectory() : Text(); }
  void SetBaseDirectory(const Text& value) {
    if (auto files = Cast<TPMFileSetObject>(GetObjectToEdit())) files->SetBaseDirectory(value);
  }
  void LogFiles(TPMFileSetObject& files);
  void LogOrder(const TPMFileSetObject& files);

  bool FFailIfNoFiles = false, FIncludeDateSizeInLog = true;
};

// The base of actions that work with the files of a set.
class TFileSetBaseAction : public TObjectUseAction {
public:
  static void Describe(ClassBuilder<TFileSetBaseAction>& c);
  TFileSetBaseAction() : TObjectUseAction(cFileSets) {}

protected:
  virtual bool DoFileSetOperation(TPMFileSetObject& files) = 0;
  bool DoOperation(TProjectObject& object) override;
  Text GetComplaint() const override { return u"File set operation failed:"; }
};

class TPMFileSetToVariableAction : public TFileSetBaseAction {
public:
  static void Describe(ClassBuilder<TPMFileSetToVariableAction>& c);
  Text GetFormattedDescription() const override;

protected:
  bool DoFileSetOperation(TPMFileSetObject& files) override;

private:
  Text GetFiles(const TPMFileSetObject& files) const;

  TVariableName FPMVariable;
  TFileSetQuoteType FQuoteType = TFileSetQuoteType::qtDouble;
  TFileSetSepType FSeparatorType = TFileSetSepType::spCRLF;
  Text FSeparatorChar;
  bool FUseDefaultQuote = false, FUseDefaultSeparator = false;
};

class TPMFileSetLogFilesAction : public TFileSetBaseAction {
public:
  static void Describe(ClassBuilder<TPMFileSetLogFilesAction>& c);

protected:
  bool DoFileSetOperation(TPMFileSetObject& files) override;
};

class TPMFileSetRefreshAction : public TFileSetBaseAction {
public:
  static void Describe(ClassBuilder<TPMFileSetRefreshAction>& c);

protected:
  bool DoFileSetOperation(TPMFileSetObject& files) override;
};

class TPMFileSetDeleteAction : public TFileSetBaseAction {
public:
  static void Describe(ClassBuilder<TPMFileSetDeleteAction>& c);

protected:
  bool DoFileSetOperation(TPMFileSetObject& files) override;

private:
  int32_t Delete(const Text& path, const Text& base);  // how many files that were

  bool FIgnoreDeleteFailures = false, FLogEachFileDelete = false, FPurgeFolders = false;
};

}  // namespace Orvane
