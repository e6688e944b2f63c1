#include "Core/BuiltInActions/Misc/TriggerFilesIterator.h"

#include "Core/Scripting/TriggerFiles.h"
#include "Runtime/Numbers.h"

namespace Orvane {

void TTrigerFilesIteratorAction::Describe(ClassBuilder<TTrigerFilesIteratorAction>& c) {
  using T = TTrigerFilesIteratorAction;
  c.Base<TPMBaseIterator>().StoredAs(u"action.pmserver.triggerfiles.iterate").Title(u"Trigger Files Iterator");
  c.HelpPage(0);
  c.Published(u"FileNameVariable", &T::GetFileNameVariable, &T::SetFileNameVariable);
  c.Published(u"VersionVariable", &T::FVersionVariable);
  c.Published(u"UserNameVariable", &T::FUserNameVariable);
  c.Published(u"CommentVariable", &T::FCommentVariable);
  c.Published(u"ActionVariable", &T::FActionVariable);
  c.Inherited(u"PMVariable").NotStored();  // it is that of the file name
  c.Hide({u"PMVariable"});
  c.Help({u"FileNameVariable=Gets the name of the file",
          u"VersionVariable=Gets its version",
          u"UserNameVariable=Gets who has changed it",
          u"CommentVariable=Gets what they say of it",
          u"ActionVariable=Gets what was done with it"});
}

void TTrigerFilesIteratorAction::SetFileNameVariable(const TVariableName& value) {
  FFileNameVariable = value;
  SetPMVariable(value);
}

bool TTrigerFilesIteratorAction::BeforeFirstIteration() {
  const int count = TriggerFiles()->GetCount();
  SetIterationCount(count);
  LogInfo(IntToText(count), u" items in Trigger Files");
  return true;
}

Variant TTrigerFilesIteratorAction::GetCurrentValue() {
  auto file = TriggerFiles()->GetItem(GetCurrentIteration() - 1);
  if (!file) throw EIteratorException(u"Error Setting Variable: the list of trigger files has changed");
  const std::pair<const TVariableName&, const Text&> values[] = {{FVersionVariable, file->GetVersion()},
                                                                 {FUserNameVariable, file->GetUserName()},
                                                                 {FCommentVariable, file->GetComment()},
                                                                 {FActionVariable, file->GetAction()}};
  for (auto& [variable, value] : values)
    if (!variable.empty()) SetVariable(variable, value, GetValueTraits());
  return file->GetFileName();
}

}  // namespace Orvane
