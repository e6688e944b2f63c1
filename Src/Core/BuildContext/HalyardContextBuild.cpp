#include "Core/BuildContext/HalyardContextBuild.h"

namespace Orvane {

void TPMHalyardContextProject::Describe(ClassBuilder<TPMHalyardContextProject>& c) {
  c.Public(u"ID", &TPMHalyardContextProject::GetID);
  c.Public(u"Name", &TPMHalyardContextProject::GetName);
  c.Public(u"Slug", &TPMHalyardContextProject::GetSlug);
}

void TPMHalyardContextVersionDotNet::Describe(ClassBuilder<TPMHalyardContextVersionDotNet>& c) {
  c.Public(u"Major", &TPMHalyardContextVersionDotNet::GetMajor);
  c.Public(u"Minor", &TPMHalyardContextVersionDotNet::GetMinor);
  c.Public(u"Build", &TPMHalyardContextVersionDotNet::GetBuild);
  c.Public(u"Revision", &TPMHalyardContextVersionDotNet::GetRevision);
}

void TPMHalyardContextVersionWindows::Describe(ClassBuilder<TPMHalyardContextVersionWindows>& c) {
  c.Public(u"Major", &TPMHalyardContextVersionWindows::GetMajor);
  c.Public(u"Minor", &TPMHalyardContextVersionWindows::GetMinor);
  c.Public(u"Release", &TPMHalyardContextVersionWindows::GetRelease);
  c.Public(u"Build", &TPMHalyardContextVersionWindows::GetBuild);
}

void TPMHalyardContextVersion::Describe(ClassBuilder<TPMHalyardContextVersion>& c) {
  c.Public(u"DotNet", &TPMHalyardContextVersion::GetDotNet);
  c.Public(u"Windows", &TPMHalyardContextVersion::GetWindows);
}

TPMHalyardContextVersion::TPMHalyardContextVersion(TextView version) {
  const std::vector<Text> parts = Split(version, u'.');
  THalyardVersionNumbers numbers{};
  if (parts.size() <= numbers.size())
    for (size_t i = 0; i < parts.size(); i++) numbers[i] = int32_t(TryInt(parts[i]).value_or(0));
  FDotNet = Make<TPMHalyardContextVersionDotNet>(numbers);
  FWindows = Make<TPMHalyardContextVersionWindows>(numbers);
}

// Scripts know three of the names by their misspellings.
void TPMHalyardContextBuild::Describe(ClassBuilder<TPMHalyardContextBuild>& c) {
  c.Public(u"ID", &TPMHalyardContextBuild::GetID);
  c.Public(u"BuildNumber", &TPMHalyardContextBuild::GetBuildNumber);
  c.Public(u"Elasped", &TPMHalyardContextBuild::GetElasped);
  c.Public(u"HasNewChnages", &TPMHalyardContextBuild::GetHasNewChanges);
  c.Public(u"Priority", &TPMHalyardContextBuild::GetPriority);
  c.Public(u"StartedAt", &TPMHalyardContextBuild::GetStartedAt);
  c.Public(u"TimeOnQueue", &TPMHalyardContextBuild::GetTimeOnQueue);
  c.Public(u"StartedBy", &TPMHalyardContextBuild::GetStartedBy);
  c.Public(u"WorlspacePath", &TPMHalyardContextBuild::GetWorkspacePath);
  c.Public(u"ChangeSets", &TPMHalyardContextBuild::GetChangesSet);
  c.Public(u"Project", &TPMHalyardContextBuild::GetProject);
  c.Public(u"Version", &TPMHalyardContextBuild::GetVersion);
}

}  // namespace Orvane
