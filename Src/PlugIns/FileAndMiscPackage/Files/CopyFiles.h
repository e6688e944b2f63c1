#pragma once

#include "Core/Actions/FolderTree.h"
#include "Core/Actions/MessageGroup.h"
#include "Forms/PropertyPage.h"

namespace Orvane::Files {

enum class TTransfer { Copies, Moves };
// Copies or moves one file. Raises when the action is to end: then the target stays as it was. False when the target
// must be new, but others have made one meanwhile.
bool TransferFile(const TPMAction& action, TTransfer kind, const Text& source, const Text& target, bool mustBeNew,
                  const TCopyProgress& progress);
int32_t PercentOf(int64_t done, int64_t size);

// Makes a read-only target writable while this lives. It gets its attributes back, unless it was replaced.
class TYieldingTarget {
public:
  TYieldingTarget(TTransfer kind, const Text& source, const Text& target);
  TYieldingTarget(const TYieldingTarget&) = delete;
  ~TYieldingTarget();
  void TellReplaced() {
    if (!FIsSource) FAttributes.reset();
  }

private:
  const Text FPath;
  std::optional<TFileAttributes> FAttributes;  // those to give back
  bool FIsSource = false;
};

// What copying and moving have in common, which is nearly all.
class TCustomCopyFilesAction : public TPMAction {
public:
  static void Describe(ClassBuilder<TCustomCopyFilesAction>& c);
  Text GetFormattedDescription() const override;
  bool Execute() override;

protected:
  struct TVerb {
    TTransfer Kind;
    TextView Present, Progressive, Past;
  };
  explicit TCustomCopyFilesAction(const TVerb& verb) : FVerb(verb) { SetCanTerminate(true); }
  template <class T>
  static void DescribeVerb(ClassBuilder<T>& c, const TVerb& verb);
  void SetRecurse(bool value);

  bool FRecurse = false;

private:
  void SetFileSpec(const Text& value);
  void SetTargetIsDir(bool value);
  int32_t GetFilesAffected() const { return FFilesAffected; }

  void ProcessAll(const TFileSpec& source, const TExpanded& target);
  void Process(const TExpanded& source, const TExpanded& target);
  Text GetAdvice(const TExpanded& target) const;  // on what to set when a file can't get there
  // False when there was no such file, none may be replaced, and others have made one meanwhile.
  bool Transfer(const Text& source, const Text& target, bool isFree, const Text& progress);
  void MakeFolderOf(const TExpanded& target);
  bool MayReplace(const TExpanded& source, const TExpanded& target);
  [[noreturn]] void Refuse(const TExpanded& source, const TExpanded& target, const Text& reason);

  const TVerb& FVerb;
  Text FFileSpec, FTarget;
  bool FForce = false, FTargetIsDir = false, FFailIfExists = false, FOverwrite = true,
       FOverwriteReadOnly = false;
  bool FClearAttributes = false, FFailIfZeroFiles = true, FLogFilesAffected = true;
  int32_t FFilesAffected = 0;
  Text FLatestFolder;                   // that was made
  std::optional<TMessageGroup> FGroup;  // errors stand outside of it
};

class TCopyFilesAction : public TCustomCopyFilesAction {
public:
  static void Describe(ClassBuilder<TCopyFilesAction>& c);
  TCopyFilesAction() : TCustomCopyFilesAction(Verb) {}

private:
  static constexpr TVerb Verb{TTransfer::Copies, u"Copy", u"Copying", u"Copied"};
};
void CopyFilesPage(PageBuilder& p);

class TMoveFilesAction : public TCustomCopyFilesAction {
public:
  static void Describe(ClassBuilder<TMoveFilesAction>& c);
  TMoveFilesAction() : TCustomCopyFilesAction(Verb) {}

private:
  static constexpr TVerb Verb{TTransfer::Moves, u"Move", u"Moving", u"Moved"};
};
void MoveFilesPage(PageBuilder& p);

}  // namespace Orvane::Files
