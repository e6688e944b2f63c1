#include "Core/BuildContext/HalyardContextChangeSet.h"

namespace Orvane {

void TPMHalyardContextFile::Describe(ClassBuilder<TPMHalyardContextFile>& c) {
  c.Public(u"ChangeSetID", &TPMHalyardContextFile::GetChangeSetID);
  c.Public(u"Filename", &TPMHalyardContextFile::GetFilename);
  c.Public(u"RelativePath", &TPMHalyardContextFile::GetRelativePath);
  c.Public(u"RelativePathToFile", &TPMHalyardContextFile::GetRelativePathToFile);
  c.Public(u"RepositoryPath", &TPMHalyardContextFile::GetRepositoryPath);
  c.Public(u"Action", &TPMHalyardContextFile::GetAction);
  c.Public(u"ActionName", &TPMHalyardContextFile::GetActionName);
  c.Public(u"Version", &TPMHalyardContextFile::GetVersion);
  c.Public(u"Date", &TPMHalyardContextFile::GetDate);
}

void TPMHalyardContextIssue::Describe(ClassBuilder<TPMHalyardContextIssue>& c) {
  c.Public(u"URL", &TPMHalyardContextIssue::GetURL);
  c.Public(u"Name", &TPMHalyardContextIssue::GetName);
  c.Public(u"UserName", &TPMHalyardContextIssue::GetUserName);
  c.Public(u"UserFullname", &TPMHalyardContextIssue::GetUserFullname);
  c.Public(u"Params", &TPMHalyardContextIssue::GetParams);
}

void TPMHalyardContextBranch::Describe(ClassBuilder<TPMHalyardContextBranch>& c) {
  c.Public(u"BranchName", &TPMHalyardContextBranch::GetBranchName);
  c.Public(u"DisplayName", &TPMHalyardContextBranch::GetDisplayName);
}

void TPMHalyardContextRepository::Describe(ClassBuilder<TPMHalyardContextRepository>& c) {
  c.Public(u"Name", &TPMHalyardContextRepository::GetName);
}

void TPMHalyardContextUser::Describe(ClassBuilder<TPMHalyardContextUser>& c) {
  c.Public(u"Name", &TPMHalyardContextUser::GetName);
  c.Public(u"FirstName", &TPMHalyardContextUser::GetFirstName);
  c.Public(u"Surname", &TPMHalyardContextUser::GetSurname);
  c.Public(u"Fullname", &TPMHalyardContextUser::GetFullname);
}

void TPMHalyardContextChangeSet::Describe(ClassBuilder<TPMHalyardContextChangeSet>& c) {
  c.Public(u"RepoChangeSetID", &TPMHalyardContextChangeSet::GetRepoChangeSetID);
  c.Public(u"Comment", &TPMHalyardContextChangeSet::GetComment);
  c.Public(u"Created", &TPMHalyardContextChangeSet::GetCreated);
  c.Public(u"Repository", &TPMHalyardContextChangeSet::GetRepository);
  c.Public(u"Branch", &TPMHalyardContextChangeSet::GetBranch);
  c.Public(u"Files", &TPMHalyardContextChangeSet::GetFiles);
  c.Public(u"Issues", &TPMHalyardContextChangeSet::GetIssues);
  c.Public(u"TriggeredBuild", &TPMHalyardContextChangeSet::GetTriggeredBuild);
}

Text TPMHalyardContextChangeSet::GetComment() const {
  Text comment = TextOf(u"comment");
  return comment.empty() ? TextOf(u"commment") : comment;  // as some servers write it
}

}  // namespace Orvane
