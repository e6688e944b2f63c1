#pragma once

#include "Core/BuildContext/HalyardContextList.h"

namespace Orvane {

class TPMHalyardContextFile : public THalyardContextNode {
public:
  static void Describe(ClassBuilder<TPMHalyardContextFile>& c);
  explicit TPMHalyardContextFile(const TXmlNode& file) : THalyardContextNode(file) {}
  Text GetChangeSetID() const { return TextOf(u"changeset-id"); }
  Text GetFilename() const { return TextOf(u"name"); }
  Text GetRelativePath() const { return TextOf(u"relative-path"); }
  Text GetRelativePathToFile() const { return TextOf(u"relative-path-to-file"); }
  Text GetRepositoryPath() const { return TextOf(u"repository-path"); }
  Text GetAction() const { return TextOf(u"action"); }
  Text GetActionName() const { return TextOf(u"action-name"); }
  Text GetVersion() const { return TextOf(u"version"); }
  TDateTime GetDate() const { return FDate; }

private:
  const TDateTime FDate = DateOf(u"date");
};

class TPMHalyardContextIssue : public THalyardContextNode {
public:
  static void Describe(ClassBuilder<TPMHalyardContextIssue>& c);
  explicit TPMHalyardContextIssue(const TXmlNode& issue) : THalyardContextNode(issue) {}
  Text GetURL() const { return TextOf(u"url"); }
  Text GetName() const { return TextOf(u"name"); }
  Text GetUserName() const { return TextOf(u"user-name"); }
  Text GetUserFullname() const { return TextOf(u"user-fullname"); }
  Text GetParams() const { return TextOf(u"params"); }
};

class TPMHalyardContextBranch : public THalyardContextNode {
public:
  static void Describe(ClassBuilder<TPMHalyardContextBranch>& c);
  explicit TPMHalyardContextBranch(const TXmlNode& branch) : THalyardContextNode(branch) {}
  Text GetBranchName() const { return TextOf(u"name"); }
  Text GetDisplayName() const { return TextOf(u"display-name"); }
};

class TPMHalyardContextRepository : public THalyardContextNode {
public:
  static void Describe(ClassBuilder<TPMHalyardContextRepository>& c);
  explicit TPMHalyardContextRepository(const TXmlNode& repository) : THalyardContextNode(repository) {}
  Text GetName() const { return TextOf(u"name"); }
};

class TPMHalyardContextUser : public THalyardContextNode {
public:
  static void Describe(ClassBuilder<TPMHalyardContextUser>& c);
  explicit TPMHalyardContextUser(const TXmlNode& user) : THalyardContextNode(user) {}
  Text GetName() const { return TextOf(u"name"); }
  Text GetFullname() const { return TextOf(u"fullname"); }
  Text GetFirstName() const { return TextOf(u"first-name"); }
  Text GetSurname() const { return TextOf(u"last-name"); }
};

using TPMHalyardContextFiles = THalyardContextList<TPMHalyardContextFile>;
using TPMHalyardContextIssues = THalyardContextList<TPMHalyardContextIssue>;

class TPMHalyardContextChangeSet : public THalyardContextNode {
public:
  static void Describe(ClassBuilder<TPMHalyardContextChangeSet>& c);
  explicit TPMHalyardContextChangeSet(const TXmlNode& changeSet) : THalyardContextNode(changeSet) {}

  Text GetRepoChangeSetID() const { return TextOf(u"repo-changeset-id"); }
  Text GetComment() const;
  TDateTime GetCreated() const { return FCreated; }
  bool GetTriggeredBuild() const { return BooleanOf(u"triggered-build"); }
  Ref<TPMHalyardContextFiles> GetFiles() const { return FFiles; }
  Ref<TPMHalyardContextIssues> GetIssues() const { return FIssues; }
  Ref<TPMHalyardContextBranch> GetBranch() const { return FBranch; }
  Ref<TPMHalyardContextRepository> GetRepository() const { return FRepository; }
  Ref<TPMHalyardContextUser> GetUser() const { return FUser; }

private:
  const TDateTime FCreated = DateOf(u"created");
  const Ref<TPMHalyardContextFiles> FFiles = Make<TPMHalyardContextFiles>(Child(u"files"), u"file");
  const Ref<TPMHalyardContextIssues> FIssues = Make<TPMHalyardContextIssues>(Child(u"issues"), u"issue");
  const Ref<TPMHalyardContextBranch> FBranch = Make<TPMHalyardContextBranch>(Child(u"branch"));
  const Ref<TPMHalyardContextRepository> FRepository =
      Make<TPMHalyardContextRepository>(Child(u"repository"));
  const Ref<TPMHalyardContextUser> FUser = Make<TPMHalyardContextUser>(Child(u"changeset-user"));
};

using TPMHalyardContextChangeSets = THalyardContextList<TPMHalyardContextChangeSet>;

}  // namespace Orvane
