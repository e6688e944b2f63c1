#pragma once

#include "Core/BuildContext/HalyardContextChangeSet.h"

namespace Orvane {

class TPMHalyardContextProject : public THalyardContextNode {
public:
  static void Describe(ClassBuilder<TPMHalyardContextProject>& c);
  explicit TPMHalyardContextProject(const TXmlNode& project) : THalyardContextNode(project) {}
  Text GetID() const { return TextOf(u"id"); }
  Text GetName() const { return TextOf(u"name"); }
  Text GetSlug() const { return TextOf(u"slug"); }
};
using TPMHalyardContextConfiguration = TPMHalyardContextProject;

// Up to four numbers. What they are called depends on who reads them.
using THalyardVersionNumbers = std::array<int32_t, 4>;

class TPMHalyardContextVersionDotNet : public TPMInterfacedDispatchWrapper {
public:
  static void Describe(ClassBuilder<TPMHalyardContextVersionDotNet>& c);
  explicit TPMHalyardContextVersionDotNet(const THalyardVersionNumbers& numbers) : FNumbers(numbers) {}
  int32_t GetMajor() const { return FNumbers[0]; }
  int32_t GetMinor() const { return FNumbers[1]; }
  int32_t GetBuild() const { return FNumbers[2]; }
  int32_t GetRevision() const { return FNumbers[3]; }

private:
  const THalyardVersionNumbers FNumbers;
};

class TPMHalyardContextVersionWindows : public TPMInterfacedDispatchWrapper {
public:
  static void Describe(ClassBuilder<TPMHalyardContextVersionWindows>& c);
  explicit TPMHalyardContextVersionWindows(const THalyardVersionNumbers& numbers) : FNumbers(numbers) {}
  int32_t GetMajor() const { return FNumbers[0]; }
  int32_t GetMinor() const { return FNumbers[1]; }
  int32_t GetRelease() const { return FNumbers[2]; }
  int32_t GetBuild() const { return FNumbers[3]; }

private:
  const THalyardVersionNumbers FNumbers;
};

class TPMHalyardContextVersion : public TPMInterfacedDispatchWrapper {
public:
  static void Describe(ClassBuilder<TPMHalyardContextVersion>& c);
  explicit TPMHalyardContextVersion(TextView version);
  Ref<TPMHalyardContextVersionDotNet> GetDotNet() const { return FDotNet; }
  Ref<TPMHalyardContextVersionWindows> GetWindows() const { return FWindows; }

private:
  Ref<TPMHalyardContextVersionDotNet> FDotNet;
  Ref<TPMHalyardContextVersionWindows> FWindows;
};

class TPMHalyardContextBuild : public THalyardContextNode {
public:
  static void Describe(ClassBuilder<TPMHalyardContextBuild>& c);
  explicit TPMHalyardContextBuild(const TXmlNode& build) : THalyardContextNode(build) {}

  int32_t GetID() const { return IntegerOf(u"id", NoNumber()); }
  int32_t GetBuildNumber() const { return IntegerOf(u"build-number", NoNumber()); }
  int32_t GetElasped() const { return IntegerOf(u"elapsed", 0); }
  bool GetHasNewChanges() const { return BooleanOf(u"has-new-changes"); }
  Text GetPriority() const { return TextOf(u"priority"); }
  TDateTime GetStartedAt() const { return FStartedAt; }
  int32_t GetTimeOnQueue() const { return IntegerOf(u"time-on-queue", 0); }
  Text GetStartedBy() const { return TextOf(u"started-by"); }
  Text GetWorkspacePath() const { return TextOf(u"workspace-path"); }
  Ref<TPMHalyardContextProject> GetProject() const { return FProject; }
  Ref<TPMHalyardContextConfiguration> GetConfiguration() const { return FConfiguration; }
  Ref<TPMHalyardContextVersion> GetVersion() const { return FVersion; }
  Ref<TPMHalyardContextChangeSets> GetChangesSet() const { return FChangeSets; }

private:
  int32_t NoNumber() const { return Element() ? -1 : 0; }

  const TDateTime FStartedAt = DateOf(u"started-at");
  const Ref<TPMHalyardContextProject> FProject = Make<TPMHalyardContextProject>(Child(u"project"));
  const Ref<TPMHalyardContextConfiguration> FConfiguration =
      Make<TPMHalyardContextConfiguration>(Child(u"configuration"));
  const Ref<TPMHalyardContextVersion> FVersion = Make<TPMHalyardContextVersion>(TextOf(u"version"));
  const Ref<TPMHalyardContextChangeSets> FChangeSets =
      Make<TPMHalyardContextChangeSets>(Child(u"changesets"), u"changeset");
};

}  // namespace Orvane
